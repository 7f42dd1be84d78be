#pragma once

#include "engine/rendering/Renderer.h"
#include "engine/ui/Fwd.h"

namespace Engine {

/// A sprite that stands in the world, like a figure cut out of paper: its pivot is the object's place, and it
/// faces a viewer who looks along z. Both sides show it. Without materials of its own it is lit like a toy
/// and has a shadow.
class SpriteRenderer final : public Renderer {
public:
    static const Type<SpriteRenderer> type;

    const Ref<Sprite>& GetSprite() const { return sprite; }
    /// As many metres large as the sprite has units.
    void SetSprite(const Ref<Sprite>& newSprite);
    Color GetColor() const { return color; }
    void SetColor(Color newColor);

    Ref<Mesh> DrawnMesh() const override { return mesh; }
    Bounds WorldBounds() const override;

private:
    void OnCreate() override;

    // Saved.
    Ref<Sprite> sprite;
    Color color = Color::White();

    // This run only.
    Ref<Mesh> mesh;
};

}  // namespace Engine
