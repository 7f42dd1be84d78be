#include "zelk/input/cameras/VirtualCameraManager.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Scene.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/cameras/KinomaShaker.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

Tween Slide(Tween tween) { return tween.SetEase(Ease::OutCubic).SetUnscaled(); }

}  // namespace

// What it looks at.

VirtualCameraManager::LookAtDummy& VirtualCameraManager::TakeLookAtDummy(bool advances) {
    LookAtDummy& dummy = lookAtDummyTargets[useLookAtDummyTargetsIndex];
    if (!dummy.object) dummy.object = SceneObject::Create(lookAtDummyName);
    dummy.slide.Kill();
    if (advances) {
        LetGo(dummy.object->GetTransform());
        useLookAtDummyTargetsIndex = (useLookAtDummyTargetsIndex + 1) % int(std::size(lookAtDummyTargets));
    }
    return dummy;
}

void VirtualCameraManager::LetGo(const Ref<Transform>& target) {
    for (const Ref<VirtualCamera>& camera : Scenes::FindAll<VirtualCamera>(true))
        if (camera->lookAt == target) camera->lookAt = nullptr;
}

Ref<Transform> VirtualCameraManager::GetLookAtDummyTarget(bool advances) {
    return TakeLookAtDummy(advances).object->GetTransform();
}

const Ref<Transform>& VirtualCameraManager::FreeRotateLookAtDummyTarget() {
    if (!freeRotateLookAtDummyTarget) {
        Ref<SceneObject> pivot = SceneObject::Create("VCam Free Rotate LookAt Parent");
        freeRotateLookAtDummyTarget =
            SceneObject::Create("VCam Free Rotate LookAt", pivot->GetTransform())->GetTransform();
        freeRotateLookAtDummyTarget->SetLocalPosition(Vector3::Forward());
    }
    return freeRotateLookAtDummyTarget;
}

Vector3 VirtualCameraManager::PresentAim(Vector3 end) {
    if (ActiveVC()->lookAt) return GetLookAtPosition();
    Ray view = GetWorldRay();
    return view.At(Distance(view.origin, end));
}

void VirtualCameraManager::ChangeLookAt(const Ref<Transform>& target, float seconds) {
    StartNormalCamera();
    Ref<VirtualCamera> camera = ActiveVC();
    if (!camera) return;
    Vector3 from = seconds > 0 ? PresentAim(target->Position()) : target->Position();
    LookAtDummy& dummy = TakeLookAtDummy(true);
    Ref<Transform> aim = dummy.object->GetTransform();
    aim->SetParent(target);
    aim->SetPosition(from);
    camera->lookAt = aim;
    if (seconds > 0)
        dummy.slide = Slide(
            Tween::To(aim, &Transform::LocalPosition, &Transform::SetLocalPosition, Vector3(), seconds));
    else
        ForceUpdate100();
}

void VirtualCameraManager::ChangeLookAt(Vector3 point, float seconds) {
    StartNormalCamera();
    Ref<VirtualCamera> camera = ActiveVC();
    if (!camera) return;
    Vector3 from = point;
    if (seconds > 0) {
        std::optional<Vector3> seen = FindPointInView();
        from = seen ? *seen : PresentAim(point);
    }
    LookAtDummy& dummy = TakeLookAtDummy(true);
    Ref<Transform> aim = dummy.object->GetTransform();
    aim->SetParent(nullptr);
    aim->SetPosition(from);
    camera->lookAt = aim;
    if (seconds > 0)
        dummy.slide = Slide(Tween::To(aim, &Transform::Position, &Transform::SetPosition, point, seconds));
    else
        ForceUpdate100();
}

void VirtualCameraManager::ChangeFollow(const Ref<Transform>& target) {
    StartNormalCamera();
    if (const Ref<VirtualCamera>& camera = ActiveVC()) camera->follow = target;
}

void VirtualCameraManager::EndMove(const Ref<VirtualCamera>& camera) {
    if (moving == camera) move.Kill();
}

void VirtualCameraManager::MoveCamera(Vector3 worldPosition, float seconds) {
    StartNormalCamera();
    if (!ActiveVC()) return;
    move.Kill();
    moving = ActiveVC();
    Ref<Transform> place = moving->GetTransform();
    if (seconds <= 0) return place->SetPosition(worldPosition);
    move = Slide(Tween::To(place, &Transform::Position, &Transform::SetPosition, worldPosition, seconds));
}

// How near it is.

Ref<KinomaFollowZoom2> VirtualCameraManager::RequireFollowZoom() {
    const Ref<VirtualCamera>& camera = ActiveVC();
    return camera ? RequireComponent<KinomaFollowZoom2>(camera) : nullptr;
}

Ref<KinomaFollowZoom2> VirtualCameraManager::TryGetFollowZoom() {
    const Ref<VirtualCamera>& camera = ActiveVC();
    return camera ? camera->GetSceneObject()->TryGetComponent<KinomaFollowZoom2>() : nullptr;
}

void VirtualCameraManager::SetFollowZoomSize(float width, float height) {
    Ref<KinomaFollowZoom2> zoom = RequireFollowZoom();
    if (!zoom) return;
    zoom->Width = width;
    zoom->Height = height;
    zoom->Scale = 1;
    zoom->EnableSize = true;
}

void VirtualCameraManager::SetUnfollowZoom() {
    if (Ref<KinomaFollowZoom2> zoom = TryGetFollowZoom()) zoom->EnableSize = false;
}

bool VirtualCameraManager::IsFollowZooming() {
    Ref<KinomaFollowZoom2> zoom = TryGetFollowZoom();
    return zoom && zoom->EnableSize;
}

void VirtualCameraManager::MultFollowZoomScale(float scale) {
    if (Ref<KinomaFollowZoom2> zoom = RequireFollowZoom()) zoom->MultScale(scale);
}

void VirtualCameraManager::SetFollowZoomScale(float scale) {
    if (Ref<KinomaFollowZoom2> zoom = RequireFollowZoom()) zoom->Scale = scale;
}

float VirtualCameraManager::GetFollowZoomScale() {
    Ref<KinomaFollowZoom2> zoom = RequireFollowZoom();
    return zoom ? zoom->Scale : 1;
}

void VirtualCameraManager::ResetFollowZoomScale() {
    Ref<KinomaFollowZoom2> zoom = RequireFollowZoom();
    if (!zoom) return;
    zoom->Scale = 1;
    zoom->ResetZoom();
}

bool VirtualCameraManager::IsPinchUpperLimit() {
    Ref<KinomaFollowZoom2> zoom = TryGetFollowZoom();
    return zoom && zoom->IsUpperLimit();
}

bool VirtualCameraManager::IsPinchLowerLimit() {
    Ref<KinomaFollowZoom2> zoom = TryGetFollowZoom();
    return zoom && zoom->IsLowerLimit();
}

void VirtualCameraManager::Shake(float duration, float magnitude, float frequency) {
    if (const Ref<VirtualCamera>& camera = ActiveVC())
        RequireComponent<KinomaShaker>(camera)->Shake(duration, magnitude, frequency);
}

}  // namespace Zelk
