#include "game/railway/CrossingCar.h"

#include <cmath>

#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/scene/Transform.h"
#include "zelk/core/lookups/CachedLayerMask.h"

using namespace Engine;

const Type<CrossingCar> CrossingCar::type{"CrossingCar", Component::type};

namespace {

// Cars keep to the left.
constexpr float fromMiddle = 1.3f;
constexpr float fromTracks = 11;

/// It climbs to the height of the rails.
float RoadHeight(float z) { return Mix(0.88f, 0.1f, Clamp01((std::abs(z) - 3.6f) / 5)); }

}  // namespace

void CrossingCar::PlaceOnRoad(float z) {
    float rear = RoadHeight(z - direction), front = RoadHeight(z + direction);
    GetTransform()->SetLocalPose({-fromMiddle * direction, (rear + front) / 2, z},
                                 Quaternion::LookRotation({0, front - rear, 2 * direction}));
}

bool CrossingCar::IsWayFree() const {
    static const Zelk::CachedLayerMask toys{"Parts"};
    const Transform& road = *GetTransform()->Parent();
    auto isFree = [&road](Vector3 center, Vector3 halfSize) {
        return !Physics::OverlapAny(Solid::Box(road.LocalToWorld().Point(center), halfSize, road.Rotation()),
                                    {.layers = toys.Mask()});
    };
    constexpr float halfWidth = 1, halfLength = 2, aboveRoad = 1.1f, halfHeight = 1;
    float way = GetTransform()->LocalPosition().z < 0 ? 1 : -1;
    // Its lane, and where it turns round.
    return isFree({-fromMiddle * way, aboveRoad, 2 * way}, {halfWidth, halfHeight, fromTracks}) &&
           isFree({0, aboveRoad, fromTracks * way}, {2 * halfWidth, halfHeight, halfLength});
}

Tween CrossingCar::Pass() {
    const Ref<Transform>& car = GetTransform();
    direction = car->LocalPosition().z < 0 ? 1 : -1;
    float end = fromTracks * direction;
    Vector3 place{fromMiddle * direction, RoadHeight(end), end};

    TweenSequence way;
    way.Append(
           Tween::To([car] { return car->LocalPosition().z; }, [this](float z) { PlaceOnRoad(z); }, end, 2.2f)
               .SetEase(Ease::InOutSine))
        .Append(
            Tween::Jump(car, &Transform::LocalPosition, &Transform::SetLocalPosition, place, 1.6f, 1, 0.5f))
        .Join(Tween::Turn([car] { return car->LocalRotation(); },
                          [car](Quaternion rotation) { car->SetLocalRotation(rotation); }, {0, 180, 0},
                          0.5f));
    return way.EndWith(this);
}
