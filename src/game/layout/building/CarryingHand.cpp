#include "game/layout/building/CarryingHand.h"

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
    isHidden = hasPlace = false;
    isSliding = true;
    slides = VirtualCameraManager::Instance()->gamepadMapCameraAssist->OnTranslation().Subscribe(
        [this](Vector2) { isSliding = true; });
}

void CarryingHand::Hold() {
    isHidden = hasPlace = true;
    isSliding = false;
}

Vector3 CarryingHand::Stand() const { return toy->GetTransform()->Position() + Vector3{0, foot, 0}; }

bool CarryingHand::MoveTo(Ray ray) {
    const Ref<SceneObject>& object = toy->GetSceneObject();
    std::optional<CastHit> place = LayoutPlacing::FindPlace(ray, object);
    if (isHidden) {
        std::optional<CastHit> behind = LayoutPlacing::FindPlaceNear(Stand(), ray, object);
        isHidden = place && behind && behind->distance > place->distance;
        place = behind;
    }
    if (!place) return hasPlace = false;
    // A wall leaves it where it is: each chimney that passes would throw it to its foot.
    constexpr float step = 1;
    if (std::exchange(hasPlace, true) && Distance(ray.At(place->distance), place->point) > step) return true;
    const Ref<Transform>& pose = toy->GetTransform();
    toy->normal = toy->structure->IsStandStraight ? Vector3::Up() : place->normal;
    LayoutPlacing::AdjustRotation(pose, toy->rotation, toy->normal);
    pose->SetPosition(place->point - Vector3{0, foot, 0});
    if (auto below = place->collider->GetSceneObject()->TryGetComponentInParents<PlacedModel>())
        toy->onUniqueId = below->uniqueId;
    return true;
}

Ray CarryingHand::KeepFromRim(Ray view) {
    constexpr float step = 0.1f, sky = 100;
    // It may look past the board.
    float toTable = 0;
    Plane{}.Raycast(view, toTable);
    Vector3 place = VirtualCameraManager::FindPointIn(view).value_or(view.At(toTable));
    Vector3 inward = Normalized(Vector3{-place.x, 0, -place.z}) * step;
    Ray aim = view;
    while (Dot(place, inward) < 0 && !LayoutPlacing::FindPlace(aim, toy->GetSceneObject())) {
        aim = {place + Vector3::Up() * sky, -Vector3::Up()};
        place += inward;
        isHidden = hasPlace;  // It goes on below what stands there.
    }
    return aim;
}

bool CarryingHand::MoveWithView() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    if (std::exchange(isSliding, false)) MoveTo(KeepFromRim(manager.GetWorldRay()));
    manager.KeepInMapView(Stand());
    return hasPlace;
}
