/*
 * Holds an orthographic camera to a rectangle that is fixed at the start. Adjust first limits the
 * size and then pushes the camera back, a little at a time, where the view overhangs. The late
 * update calls it, unless a flag shows that it has already run since the last one, so that the
 * camera is not pushed twice.
 */
#include "zelk/input/cameras/CameraRangeLimitter.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/GizmosUtil.h"
#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<CameraRangeLimitter> CameraRangeLimitter::type{
    "Zelk::CameraRangeLimitter",
    Component::type,
    {{"left", &CameraRangeLimitter::left},
     {"top", &CameraRangeLimitter::top},
     {"right", &CameraRangeLimitter::right},
     {"bottom", &CameraRangeLimitter::bottom},
     {"minSize", &CameraRangeLimitter::minSize},
     {"DrawGizmos", &CameraRangeLimitter::DrawGizmos, OnDrawGizmos{}}},
    {.needs = &Camera::type}};

void CameraRangeLimitter::OnStart() { rect = Rect::FromCorners({left, bottom}, {right, top}); }

void CameraRangeLimitter::DrawGizmos() {
    GizmosDraw gizmos{Color::Hex(0xFF0000)};
    gizmos.Begin();
    GizmosUtil::DrawRect(rect);
    Vector2 least{minSize, minSize}, place = GetTransform()->Position().Xy();
    GizmosUtil::DrawRect(Rect::FromCorners(place - least, place + least));
    gizmos.End();
}

void CameraRangeLimitter::OnLateUpdate() {
    if (!adjusted) Adjust();
    adjusted = false;
}

void CameraRangeLimitter::LimitSize(Camera& camera) const {
    // With a width of 20 and an aspect of 2 the size is at most 5, so the view is 20 wide; on
    // upright screens the factor stays 1.
    float most = rect.width / 2 * std::min(1 / camera.Aspect(), 1.f);
    // The lower limit is applied last and wins when the rectangle is too narrow for both.
    camera.orthographicSize = std::max(std::min(camera.orthographicSize, most), minSize);
}

void CameraRangeLimitter::Adjust() {
    Camera& camera = GetSceneObject()->GetComponent<Camera>();
    LimitSize(camera);
    // Read after LimitSize, since the corners move with the size.
    Vector2 low = camera.ViewportToWorld({0, 0, 0}).Xy(), high = camera.ViewportToWorld({1, 1, 0}).Xy();
    // Grows faster than the overshoot: 1 gives 0.05, and 4 gives 8 * 0.05 = 0.4.
    auto push = [](float overshoot) { return std::pow(overshoot, 1.5f) * 0.05f; };
    Vector3 place = GetTransform()->Position();
    for (int axis = 0; axis < 2; axis++) {
        float min = rect.Min()[axis], max = rect.Max()[axis], center = rect.Center()[axis];
        // Never past the middle.
        if (low[axis] < min) place[axis] = std::min(place[axis] + push(min - low[axis]), center);
        if (high[axis] > max) place[axis] = std::max(place[axis] - push(high[axis] - max), center);
    }
    GetTransform()->SetPosition(place);
    adjusted = true;
}

}  // namespace Zelk
