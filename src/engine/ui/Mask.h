#pragma once

#include "engine/ui/Modifiers.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Shows everything below its object only where the object's own graphic is at least half opaque. Masks may
/// lie within each other, up to eight.
///
/// The shape stands in the stencil: `Bits(depth)` lie where all masks up to that depth are. A graphic that
/// clears them cuts a hole for all that comes later below the mask.
class Mask : public UiComponent, public RaycastFilter {
public:
    static const Type<Mask> type;

    static constexpr int maximumDepth = 8;
    static constexpr int Bits(int depth) { return (1 << depth) - 1; }
    /// How many masks lie above an object.
    static int DepthOf(const SceneObject& object);

    /// Whether the graphic can be seen itself.
    bool ShowsGraphic() const { return showsGraphic; }
    void SetShowsGraphic(bool shows);

    bool Takes(Vector2 screenPoint, const Ref<Camera>& camera) const override;

private:
    void OnEnable() override { Tell(); }
    void OnDisable() override { Tell(); }
    void OnRectChanged() override { Tell(); }
    void Tell();

    bool showsGraphic = true;  // Saved.
};

/// Shows everything below its object only within the object's rectangle.
class RectMask final : public Mask {
public:
    static const Type<RectMask> type;
};

}  // namespace Engine
