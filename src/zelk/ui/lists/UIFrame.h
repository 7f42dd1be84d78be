#pragma once

#include <optional>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/scene_objects/BoundsExt.h"

namespace Zelk {

/// A rectangle around things of the world or of the UI, as they are seen on the screen. It has one kind of
/// target at a time, and follows when it is told to and when the screen changes:
///
///     frame->SetPadding({8, 8, 8, 8}, ScreenUnit::Pixel);
///     frame->SetTargetByMeshBounds(house);
class UIFrame final : public UiComponent {
public:
    static const Type<UIFrame> type;

    /// The places of the objects, and as far around them as the offset says, in metres.
    void SetTarget(std::vector<Ref<SceneObject>> objects, Vector3 offset = {});
    void SetTarget(const Ref<SceneObject>& object, Vector3 offset = {});
    /// Everything that is drawn at the object and below it. The scale only counts for what is in the world.
    void SetTargetByRenderer(const Ref<SceneObject>& object, float scale = 1);
    /// Follows shapes more closely than SetTargetByRenderer.
    void SetTargetByMeshBounds(const Ref<SceneObject>& object);
    /// While the target of SetTargetByMeshBounds is turned from now on, the frame stays as it is.
    void IgnoreTurns();
    const std::vector<Ref<SceneObject>>& GetTargetList() const { return targets.points; }

    // Without a unit, lengths are in units of the canvas: they stay right when the size of the screen
    // changes.

    /// On the left, at the bottom, on the right and at the top.
    void SetPadding(Vector4 padding, std::optional<ScreenUnit> unit = {});
    void SetLowerSize(Vector2 size, std::optional<ScreenUnit> unit = {});
    /// It ends so far from the edges of the screen: on the left, at the bottom, on the right and at the top.
    /// Where too little would be left of it there, it comes in. Without a margin it goes where its target
    /// goes. Its ring does in any case.
    void KeepOnScreen(std::optional<Vector4> margin, std::optional<ScreenUnit> unit = {});

    /// Now, and again when this frame's movements are over, those of the cameras included.
    void MakeLateUpdateRetarget();

private:
    struct Targets {
        std::vector<Ref<SceneObject>> points = {};
        Vector3 offset = {};
        std::vector<Ref<Graphic>> graphics = {};
        std::vector<Ref<Renderer>> renderers = {};
        float scale = 1;
        Ref<SceneObject> meshes = {};
        /// How those were turned.
        std::optional<Quaternion> turn = {};
    };

    void OnStart() override;
    void Follow(Targets newTargets);
    void Retarget();
    float ToPixels(float length, std::optional<ScreenUnit> unit) const;
    /// In pixels.
    ListPool<Vector2>::Handle SeenPoints() const;
    MinMax HeldOnScreen(MinMax box) const;

    Ref<RectTransform> ring;  // Saved. A child that fills the frame, or null.

    Targets targets;
    MinMax seen;  // The last that there was to be seen.
    bool isRetargetingLater = false;
    Vector4 screenPadding;
    std::optional<ScreenUnit> screenPaddingUnit;
    Vector2 lowerSize;
    std::optional<ScreenUnit> lowerSizeUnit;
    std::optional<Vector4> screenMargin;
    std::optional<ScreenUnit> screenMarginUnit;
};

}  // namespace Zelk
