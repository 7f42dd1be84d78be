/*
 * Keeps a rectangle around what its targets cover on the screen. Each new target replaces the
 * former one whole and is framed at once, then again after the cameras have moved, since their
 * positions may be old at the first time. Framing collects screen points, takes their range, adds
 * padding, enforces a lower size and optionally holds the box on the screen, all in pixels. Only
 * the end result is converted to the space of the parent. The optional ring keeps to the box as it
 * was before it was held.
 */
#include "zelk/ui/lists/UIFrame.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScreenPoint.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/scene_objects/RectTransformExt.h"

namespace Zelk {

const Type<UIFrame> UIFrame::type{"Zelk::UIFrame", UiComponent::type, {{"ring", &UIFrame::ring}}};

void UIFrame::SetTarget(std::vector<Ref<SceneObject>> objects, Vector3 offset) {
    Follow({.points = std::move(objects), .offset = offset});
}

void UIFrame::SetTarget(const Ref<SceneObject>& object, Vector3 offset) {
    SetTarget(std::vector{object}, offset);
}

// The scale applies only to the world bounds of renderers, not to graphics. A null object leaves
// no targets, and the frame then stays around the range last seen.
void UIFrame::SetTargetByRenderer(const Ref<SceneObject>& object, float scale) {
    Targets found{.scale = scale};
    if (object && object->TryGetComponent<RectTransform>())
        found.graphics = object->GetComponentsInChildren<Graphic>();
    else if (object)
        found.renderers = object->GetComponentsInChildren<Renderer>();
    Follow(std::move(found));
}

void UIFrame::SetTargetByMeshBounds(const Ref<SceneObject>& object) { Follow({.meshes = object}); }

// Call this after SetTargetByMeshBounds, because a new target replaces the remembered rotation as
// well.
void UIFrame::IgnoreTurns() {
    if (targets.meshes) targets.turn = targets.meshes->GetTransform()->Rotation();
}

// The first two components widen the low ends of x and y, the last two the high ends. Nothing
// moves until the next Retarget.
void UIFrame::SetPadding(Vector4 padding, std::optional<ScreenUnit> unit) {
    screenPadding = padding;
    screenPaddingUnit = unit;
}

void UIFrame::SetLowerSize(Vector2 size, std::optional<ScreenUnit> unit) {
    lowerSize = size;
    lowerSizeUnit = unit;
}

void UIFrame::KeepOnScreen(std::optional<Vector4> margin, std::optional<ScreenUnit> unit) {
    screenMargin = margin;
    screenMarginUnit = unit;
}

void UIFrame::MakeLateUpdateRetarget() {
    isRetargetingLater = true;
    Retarget();
}

void UIFrame::OnStart() {
    ScreenResolutionManager::Instance()->ScreenResolution().Subscribe(this, [this](Size2D) { Retarget(); });
    CameraBrain::OnMoved().Subscribe(this, [this] {
        // The flag is tested last, so a request made while the frame is inactive is kept until it
        // is active again.
        if (IsActiveAndEnabled() && std::exchange(isRetargetingLater, false)) Retarget();
    });
}

void UIFrame::Follow(Targets newTargets) {
    targets = std::move(newTargets);
    MakeLateUpdateRetarget();
}

// Without a unit the length is in units of the canvas and grows with its scale factor; without a
// canvas it counts as 0.
float UIFrame::ToPixels(float length, std::optional<ScreenUnit> unit) const {
    if (unit) return ScreenUnitExt::Convert(length, *unit, ScreenUnit::Pixel);
    Ref<Canvas> canvas = GetCanvas();
    return canvas ? length * canvas->Root().ScaleFactor() : 0;
}

ListPool<Vector2>::Handle UIFrame::SeenPoints() const {
    auto points = ListPool<Vector2>::Rent();
    Ref<Canvas> canvas = GetCanvas();
    if (!canvas || canvas->Root().Mode() == CanvasMode::World) return points;
    Ref<Camera> camera = canvas->EventCamera();
    if (!camera) camera = CameraHolder::Main();
    auto add = [&](Vector3 place) {
        if (!camera) return;
        Vector3 point = camera->WorldToScreen(place);
        // What is behind the camera would be seen upside down.
        if (point.z > 0) points->push_back(point.Xy());
    };
    for (const Ref<SceneObject>& object : targets.points) {
        if (!object) continue;
        // Two opposite points make the offset half the size of the framed box around the position.
        add(object->GetTransform()->Position() - targets.offset);
        add(object->GetTransform()->Position() + targets.offset);
    }
    for (const Ref<Graphic>& graphic : targets.graphics) {
        if (!graphic) continue;
        // Graphics give screen points directly, so they need neither the camera nor the test for
        // what is behind it.
        MinMax range = GetScreenRange(Ref<RectTransform>(&graphic->GetRect()));
        points->push_back(range.min);
        points->push_back(range.max);
    }
    for (const Ref<Renderer>& renderer : targets.renderers) {
        if (!renderer) continue;
        Bounds bounds = renderer->WorldBounds();
        bounds.extents = bounds.extents * targets.scale;
        for (Vector3 corner : CalcBoundsPositions(bounds)) add(corner);
    }
    if (targets.meshes) {
        const Transform& place = *targets.meshes->GetTransform();
        // This undoes the turning since IgnoreTurns: remembered at 30 degrees and now at 50 about
        // the same axis, the points go back by 20 around the object's position.
        Quaternion back = targets.turn ? *targets.turn * place.Rotation().Inverse() : Quaternion();
        for (Vector3 point : GetMeshBoundsWorldPointsNonAlloc(targets.meshes))
            add(place.Position() + back * (point - place.Position()));
    }
    return points;
}

MinMax UIFrame::HeldOnScreen(MinMax box) const {
    Size2D screen = ScreenResolutionManager::RawSize();
    for (int axis : {0, 1}) {
        auto margin = [&](int side) { return ToPixels((*screenMargin)[side], screenMarginUnit); };
        float low = margin(axis), high = float(axis == 0 ? screen.width : screen.height) - margin(axis + 2);
        constexpr float most = 0.7f;  // Of its lower size.
        // Some of the frame stays visible even when the target is far outside. On a width of 1000
        // with margins of 50 and a lower size of 200, least is 140, and a box from 980 to 1200
        // becomes 810 to 950. The limit of high - low keeps the bounds of both clamps in order.
        float least = std::min(most * ToPixels(lowerSize[axis], lowerSizeUnit), high - low);
        box.min[axis] = std::clamp(box.min[axis], low, high - least);
        box.max[axis] = std::clamp(box.max[axis], box.min[axis] + least, high);
    }
    return box;
}

void UIFrame::Retarget() {
    // Without points, as when all targets are behind the camera, the last range is kept and only
    // padding, sizes and screen are applied anew.
    if (auto points = SeenPoints(); !points->empty())
        seen = RangeOf(points, [](Vector2 point) { return point; });

    auto padding = [this](int side) { return ToPixels(screenPadding[side], screenPaddingUnit); };
    MinMax box{seen.min - Vector2{padding(0), padding(1)}, seen.max + Vector2{padding(2), padding(3)}};
    for (int axis : {0, 1}) {
        float missing = ToPixels(lowerSize[axis], lowerSizeUnit) - (box.max[axis] - box.min[axis]);
        if (!(missing > 0)) continue;
        // Growing by half on both sides keeps the middle: a width of 40 with a lower size of 100
        // gets 30 on each.
        box.min[axis] -= missing / 2;
        box.max[axis] += missing / 2;
    }
    MinMax held = screenMargin ? HeldOnScreen(box) : box;

    Ref<Canvas> canvas = GetCanvas();
    auto* parent = dynamic_cast<const RectTransform*>(GetTransform()->Parent().Get());
    auto toLocal = [&](Vector2 pixel, Vector2& local) {
        return canvas && parent && TryScreenToLocal(*parent, pixel, canvas->EventCamera(), local);
    };
    Vector2 min, max, ringMin, ringMax;
    // All four corners are converted before anything is set, so a failure leaves the frame and its
    // ring as they were.
    if (!toLocal(held.min, min) || !toLocal(held.max, max) || !toLocal(box.min, ringMin) ||
        !toLocal(box.max, ringMax))
        return;
    GetRect().SetSize(max - min);
    // The pivot is placed by its share of the size: from 100 to 300 with a pivot of 0.5 it goes to
    // 200.
    SetPositionOfPivot(Ref<RectTransform>(&GetRect()), min + (max - min) * GetRect().Pivot());
    if (!ring) return;
    // Both offsets are zero unless the box was held; otherwise they are how far its corners lie
    // from those of the frame.
    ring->SetOffsetMin(ringMin - min);
    ring->SetOffsetMax(ringMax - max);
}

}  // namespace Zelk
