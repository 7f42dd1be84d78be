#include "game/layout/building/CarryingHand.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Transform.h"
#include "game/layout/LayoutPlacing.h"
#include "game/layout/PlacedModel.h"
#include "game/railway/Structure.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;
using Zelk::VirtualCameraManager;

/// In metres along the ray: so much nearer is what hides a toy.
static constexpr float tolerance = 0.5f;

void CarryingHand::Take(const Ref<PlacedModel>& newToy) {
    toy = newToy;
    foot = Zelk::GetMeshLocalBounds(toy).Min().y;
    isHidden = hasPlace = isSliding = false;
    toward = {};
    slides = VirtualCameraManager::Instance()->gamepadMapCameraAssist->OnTranslation().Subscribe(
        [this](Vector2) { isSliding = true; });
}

Vector3 CarryingHand::Stand() const { return toy->GetTransform()->Position() + Vector3{0, foot, 0}; }

void CarryingHand::Hold(Ray ray) {
    isHidden = IsHidden(ray);
    hasPlace = true;
    toward = {};
}

bool CarryingHand::IsHidden(Ray ray) const {
    std::optional<CastHit> seen = LayoutPlacing::FindPlace(ray, toy->GetSceneObject());
    return seen && seen->distance < Distance(ray.origin, Stand()) - tolerance;
}

bool CarryingHand::MoveTo(Ray ray) {
    const Ref<SceneObject>& object = toy->GetSceneObject();
    std::optional<CastHit> place = LayoutPlacing::FindPlace(ray, object);
    if (isHidden) {
        std::optional<CastHit> behind = LayoutPlacing::FindPlaceNear(Stand(), ray, object);
        isHidden = place && behind && behind->distance > place->distance + tolerance;
        place = behind;
    }
    hasPlace = bool(place);
    if (!place) return false;
    const Ref<Transform>& pose = toy->GetTransform();
    toy->normal = toy->structure->IsStandStraight ? Vector3::Up() : place->normal;
    LayoutPlacing::AdjustRotation(pose, toy->rotation, toy->normal);
    pose->SetPosition(place->point - Vector3{0, foot, 0});
    if (auto below = place->collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>())
        toy->onUniqueId = below->uniqueId;
    return true;
}

bool CarryingHand::MoveWithView() {
    const Ref<VirtualCamera>& camera = VirtualCameraManager::Instance()->ActiveVC();
    if (!camera) return hasPlace;
    const Ref<Transform>& eye = camera->GetTransform();
    bool slides = std::exchange(isSliding, false);
    if (slides) MoveTo({eye->Position(), eye->Forward()});
    Vector3 way = Stand() - eye->Position();
    if (slides || toward == Vector3()) {
        toward = eye->Rotation().Inverse() * Normalized(way);
        return hasPlace;
    }
    constexpr float least = 1e-3f;
    if (Vector3 before = eye->Rotation() * toward; Distance(Normalized(way), before) > least) {
        // The view has turned about something else, such as a roof that hides it.
        way = before * (Dot(way, eye->Forward()) / Dot(before, eye->Forward()));
        eye->SetPosition(Stand() - way);
    }
    isHidden = IsHidden({eye->Position(), Normalized(way)});
    return hasPlace;
}
