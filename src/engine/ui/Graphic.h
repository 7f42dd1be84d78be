#pragma once

#include <memory>

#include "engine/graphics/Fwd.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

struct Bounds;
struct Matrix4x4;

namespace Detail {
class CanvasPicture;
class GraphicMesh;
}  // namespace Detail

/// What of a graphic must be worked out again before it is drawn.
enum class GraphicPart : unsigned char { Layout = 1, Vertices = 2, Material = 4, All = 7 };

/// Base of what can be seen or touched on a canvas. Derived classes fill a mesh, in units of the object's
/// rectangle with the pivot at the origin; it is kept until it is marked dirty. Modifiers on the same object
/// may change mesh and material further.
///
/// Drawn by the canvas above, as long as the graphic is active and enabled. Takes touches even when it is
/// wholly transparent.
class Graphic : public UiComponent {
public:
    static const Type<Graphic> type;

    ~Graphic() override;

    Color GetColor() const { return color; }
    void SetColor(Color newColor);
    /// Null means the UI's own material.
    virtual Ref<Material> GetMaterial() const { return material; }
    virtual void SetMaterial(const Ref<Material>& newMaterial);
    /// What the material shows as `_MainTex`; null lets the graphic share a draw with any other.
    virtual Ref<Texture> MainTexture() const;

    bool IsRaycastTarget() const { return isRaycastTarget; }
    void SetRaycastTarget(bool isTarget) { isRaycastTarget = isTarget; }
    /// Neither drawn nor touched, without the cost of switching it off.
    bool IsCulled() const { return isCulled; }
    void SetCulled(bool culled);
    /// Multiplies the colour's alpha, for effects that leave the colour alone.
    float FadeAlpha() const { return fadeAlpha; }
    void SetFadeAlpha(float alpha);
    /// Multiplies the colour, for states that leave the colour itself alone.
    Color Tint() const { return tint; }
    void SetTint(Color newTint);

    /// May be called at any time, also while the canvas is at work: then it counts for the next frame.
    void MarkDirty(GraphicPart part = GraphicPart::All);

    /// Whether a touch there reaches the graphic, should nothing lie above it: it is within the rectangle,
    /// and no mask, filter or group lets it through.
    bool Contains(Vector2 screenPoint) const;

    /// As it was drawn last, with all modifiers.
    const MeshBuffer& DrawnMesh() const;

protected:
    Graphic();

    virtual void Populate(MeshBuffer& mesh) = 0;
    /// When the graphic may have moved on its canvas, or what can be seen there has changed. `seen` is a box
    /// around that, in units of the canvas, each of which takes so many pixels.
    virtual void OnPlaced(const Matrix4x4& toCanvas, const Bounds& seen, float pixelsPerUnit);
    /// Before the material is used, when it was marked.
    virtual void UpdateMaterial() {}
    /// The letters that the mesh refers to, as `_Glyphs`.
    virtual Ref<Texture> GlyphPicture() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnRectChanged() override;
    void OnParentChanged() override;

private:
    friend class Detail::CanvasPicture;

    // Saved.
    Color color;
    Ref<Material> material;
    bool isRaycastTarget = true;

    // This run only.
    bool isCulled = false;
    float fadeAlpha = 1;
    Color tint;
    std::unique_ptr<Detail::GraphicMesh> drawn;
};

}  // namespace Engine
