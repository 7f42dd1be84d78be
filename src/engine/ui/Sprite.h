#pragma once

#include "engine/graphics/Texture.h"
#include "engine/math/Shapes.h"
#include "engine/ui/Sides.h"

namespace Engine {

/// A part of a texture, as pictures on a canvas show it. An asset: each picture of `content/pictures` is one,
/// by its name. `Icons.sprite.yaml` beside `Icons.png` says more, or names several parts:
///
///     border: 24                 # what stays unstretched: all sides, or left, bottom, right, top
///     pivot: [0.5, 0]
///     pixelsPerUnit: 2           # a picture for finer screens
///     parts: {Star: {area: [0, 0, 64, 64]}, Moon: {area: [64, 0, 64, 64], border: 8}}   # "Icons@Star"
///
/// The build packs small pictures into few textures and writes such files for them; then there are `picture`,
/// the texture's name, and `area`.
class Sprite final : public Object {
public:
    static const Type<Sprite> type;

    /// All of the texture.
    explicit Sprite(const Ref<Texture>& texture);
    /// `area` is in pixels from the bottom left.
    Sprite(const Ref<Texture>& texture, const Rect& area, const Sides& border = {});

    const Ref<Texture>& GetTexture() const { return texture; }
    const Rect& Area() const { return area; }
    Vector2 Size() const { return area.Size(); }
    /// The area in texture coordinates.
    Rect Coordinates() const;
    const Sides& Border() const { return border; }
    void SetBorder(const Sides& newBorder) { border = newBorder; }
    /// Transparent pixels around the picture that were cut off the texture.
    const Sides& Padding() const { return padding; }
    void SetPadding(const Sides& newPadding) { padding = newPadding; }
    /// As shares of the size.
    Vector2 Pivot() const { return pivot; }
    void SetPivot(Vector2 newPivot) { pivot = newPivot; }
    float PixelsPerUnit() const { return pixelsPerUnit; }
    void SetPixelsPerUnit(float pixels) { pixelsPerUnit = pixels; }

private:
    Ref<Texture> texture;
    Rect area;
    Sides border;
    Sides padding;
    Vector2 pivot{0.5f, 0.5f};
    float pixelsPerUnit = 1;
};

}  // namespace Engine
