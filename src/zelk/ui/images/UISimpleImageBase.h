#pragma once

#include "engine/ui/Graphic.h"
#include "zelk/ui/images/ColorPalette.h"

namespace Zelk {

/// Base of the library's images. They are coloured from the game's palette, show by themselves when their
/// button is pressed, and all that share a texture are one draw.
///
/// What the shaders are told with each vertex stands in content/shaders/simple.glsl. While it is enabled, an
/// image has a panel: a number by which UISelectionStateManager tells the shaders of it. There are 511; an
/// image beyond them has the number 0 and looks the same, but does not show that it is pressed.
class UISimpleImageBase : public Graphic {
public:
    static const Type<UISimpleImageBase> type;

    /// The name of a colour set; white when there is no such set. The colour glides from the one before.
    const std::string& Palette() const { return palette.key; }
    void SetPalette(const std::string& key);
    /// Greater than 0 when it has one.
    int PanelIndex() const { return panelIndex; }

    const Ref<Sprite>& GetSprite() const { return sprite; }
    void SetSprite(const Ref<Sprite>& newSprite);
    /// Shows a picture that is no sprite, in the shape of the sprite: set `_ImageTex` of this material, which
    /// the image then has for itself.
    Ref<Material> RequireImageMaterial();

    /// Gives the vertices of its mesh plain texture coordinates and the palette's colour, for other shaders.
    void Unpack(MeshBuffer& mesh) const;

    Ref<Material> GetMaterial() const override;
    Ref<Texture> MainTexture() const override;

protected:
    void OnEnable() override;
    void OnDisable() override;

    /// As vertices have them: the place in the sprite's texture, and the place on the image, from 0 to 1.
    static Vector2 UV0(Vector2 coordinates, Vector2 local);
    Vector2 UV1(const RectTransform& rect) const;

    // For derived classes.

    /// Where the sprite lies on the image, by the corners of both, without the margins that were cut off it.
    struct Shape {
        Rect area;
        Rect coordinates;
        Rect local;
    };
    Shape ShapeOfSprite() const;
    void PopulateFlat(MeshBuffer& mesh) const;
    /// Each corner shows a quarter of the sprite, and what lies between them its middle.
    void PopulateSliced(MeshBuffer& mesh, float cornerSize, bool fillCenter) const;

private:
    // Saved.
    ColorPaletteSelector palette;
    Ref<Sprite> sprite;

    int panelIndex = 0;
};

}  // namespace Zelk
