#include "game/layout/building/CarryingHand.h"

#include <limits>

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

void CarryingHand::Take(const Ref<PlacedModel>& newToy) {
    toy = newToy;
    foot = Zelk::GetMeshLocalBounds(toy).Min().y;
    isHidden = isSliding = false;
    hasPlace = true;
    // What he takes from below a bridge stays below it.
    wayBelow = -std::numeric_limits<float>::infinity();
    slides = VirtualCameraManager::Instance()->gamepadMapCameraAssist->OnTranslation().Subscribe(
        [this](Vector2) { isSliding = true; });
}

Vector3 CarryingHand::Stand() const { return toy->GetTransform()->Position() + Vector3{0, foot, 0}; }

bool CarryingHand::MoveTo(Ray ray) {
    const Ref<SceneObject>& object = toy->GetSceneObject();
    std::optional<CastHit> place = LayoutPlacing::FindPlace(ray, object);
    if (isHidden) {
        constexpr float tolerance = 0.5f;  // In metres along the ray.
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
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    if (std::exchange(isSliding, false)) {
        constexpr float longest = 6;  // The depth of a small house.
        Vector3 before = Stand();
        isHidden = wayBelow < longest;
        MoveTo(manager.GetWorldRay());
        if (!isHidden)
            wayBelow = 0;
        else if (IsBelowSomething())
            wayBelow += Distance(before, Stand());
    }
    if (hasPlace) manager.KeepInMapView(Stand());
    return hasPlace;
}

bool CarryingHand::IsBelowSomething() const {
    constexpr float sky = 100, least = 1;
    Ray down{Stand() + Vector3{0, sky, 0}, -Vector3::Up()};
    std::optional<CastHit> top = LayoutPlacing::FindPlace(down, toy->GetSceneObject());
    return top && top->distance < sky - least;
}
