#include "game/layout/building/CarryingHand.h"

#include <limits>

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
static constexpr float endless = std::numeric_limits<float>::infinity();

void CarryingHand::Take(const Ref<PlacedModel>& newToy) {
    toy = newToy;
    foot = Zelk::GetMeshLocalBounds(toy).Min().y;
    isHidden = hasPlace = isSliding = false;
    toward = {};
    seen.reset();
    patience = endless;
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

void CarryingHand::SlideTo(Ray middle, const std::optional<CastHit>& next) {
    constexpr float leap = 1.5f, trifle = 0.1f;
    // The depth of a small house, and that of a trunk.
    constexpr float longWay = 6, shortWay = 1.5f;
    if (next && !isHidden) {
        Vector3 met = middle.At(next->distance);
        bool comesBehind = seen && Dot(*seen - met, middle.direction) > leap;
        // Such as the trunk of a tree, before which there has to be room for all of the toy.
        bool meetsWall = Distance(next->point, met) > trifle && Distance(next->point, Stand()) > leap;
        isHidden = comesBehind || meetsWall;
        if (isHidden) patience = comesBehind ? longWay : shortWay;
    }
    if (patience <= 0) isHidden = false;
    Vector3 before = Stand();
    MoveTo(middle);
    if (isHidden && IsBelowSomething()) patience -= Distance(before, Stand());
}

bool CarryingHand::IsBelowSomething() const {
    constexpr float sky = 100, least = 1;
    Ray down{Stand() + Vector3{0, sky, 0}, -Vector3::Up()};
    std::optional<CastHit> top = LayoutPlacing::FindPlace(down, toy->GetSceneObject());
    return top && top->distance < sky - least;
}

bool CarryingHand::MoveWithView() {
    const Ref<VirtualCamera>& camera = VirtualCameraManager::Instance()->ActiveVC();
    if (!camera) return hasPlace;
    const Ref<Transform>& eye = camera->GetTransform();
    bool slides = std::exchange(isSliding, false);
    Ray middle{eye->Position(), eye->Forward()};
    std::optional<CastHit> next = LayoutPlacing::FindPlace(middle, toy->GetSceneObject());
    if (slides) SlideTo(middle, next);
    if (next) seen = middle.At(next->distance);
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
    if (!isHidden) patience = endless;
    isHidden = IsHidden({eye->Position(), Normalized(way)});
    return hasPlace;
}
