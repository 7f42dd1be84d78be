/*
 * Ties a UI object and a place in the world together through the camera, in either direction.
 * UIFollowTarget projects the target to the screen and moves its own object there;
 * UIInverseFollowTarget sends a ray through its object into the world and moves the target. Both
 * work when CameraBrain reports a move, and skip the step when target, camera or canvas is
 * missing.
 */
#include "zelk/ui/effects/UIFollowTarget.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"
#include "zelk/input/cameras/CameraHolder.h"

namespace Zelk {

const Type<UIFollowTarget> UIFollowTarget::type{
    "Zelk::UIFollowTarget",
    UiComponent::type,
    {{"target", &UIFollowTarget::target}, {"targetCamera", &UIFollowTarget::targetCamera}}};
const Type<UIInverseFollowTarget> UIInverseFollowTarget::type{
    "Zelk::UIInverseFollowTarget",
    UiComponent::type,
    {{"plane", &UIInverseFollowTarget::plane},
     {"planeNormal", &UIInverseFollowTarget::planeNormal},
     {"planePoint", &UIInverseFollowTarget::planePoint},
     {"distance", &UIInverseFollowTarget::distance},
     {"target", &UIInverseFollowTarget::target},
     {"targetCamera", &UIInverseFollowTarget::targetCamera}}};

void UIFollowTarget::OnStart() {
    // After the camera's move, so that the projection does not use a place which the camera has
    // just left.
    CameraBrain::OnMoved().Subscribe(this, [this] {
        if (IsActiveAndEnabled()) Follow();
    });
}

void UIFollowTarget::Follow() {
    Ref<Camera> camera = targetCamera ? targetCamera : CameraHolder::Main();
    Ref<Canvas> canvas = GetCanvas();
    if (!target || !camera || !canvas || canvas->Root().Mode() == CanvasMode::World) return;
    Vector2 point = camera->WorldToScreen(target->Position()).Xy();
    Vector3 place;
    // If the point cannot be put on the canvas, the object stays where it is.
    if (TryScreenToWorld(canvas->Root().GetRect(), point, canvas->EventCamera(), place))
        GetTransform()->SetPosition(place);
}

void UIInverseFollowTarget::OnStart() {
    CameraBrain::OnMoved().Subscribe(this, [this] {
        if (IsActiveAndEnabled()) Carry();
    });
}

void UIInverseFollowTarget::Carry() {
    Ref<Camera> camera = targetCamera ? targetCamera : CameraHolder::Main();
    Ref<Canvas> canvas = GetCanvas();
    if (!target || !camera || !canvas || canvas->Root().Mode() != CanvasMode::Overlay) return;
    // On an overlay canvas, positions are already pixels.
    Ray ray = camera->ScreenToRay(GetTransform()->Position().Xy());
    float along = distance;
    // Raycast() replaces the distance by that of the plane; when the ray misses it, the target
    // stays.
    if (!plane || Plane::Through(planePoint, planeNormal).Raycast(ray, along))
        target->SetPosition(ray.At(along));
}

}  // namespace Zelk
