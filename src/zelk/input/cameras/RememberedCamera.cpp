#include "zelk/input/cameras/RememberedCamera.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"

namespace Zelk {

RememberedCamera::RememberedCamera(const Ref<VirtualCamera>& camera)
    : camera(camera), place(TransformState::MakeFromLocal(camera->GetTransform())), lookAt(camera->lookAt) {
    if (auto zoom = camera->GetSceneObject()->TryGetComponent<KinomaFollowZoom2>()) zoomScale = zoom->Scale;
}

void RememberedCamera::GiveBack() const {
    if (!camera) return;
    camera->lookAt = lookAt;
    place.ToLocal(camera->GetTransform());
    auto zoom = camera->GetSceneObject()->TryGetComponent<KinomaFollowZoom2>();
    if (!zoom) return;
    zoom->Scale = zoomScale;
    zoom->ResetZoom();
}

}  // namespace Zelk
