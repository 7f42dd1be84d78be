/*
 * Moves a car over a crossing in the space of its parent, with the tracks around z = 0. The
 * direction is not stored: it is read from the local rotation, and lane, start and end follow from
 * its sign. TurnRound therefore only has to turn the car for the next Drive to lead back.
 */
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

float CrossingCar::Direction() const {
    return (GetTransform()->LocalRotation() * Vector3::Forward()).z < 0 ? -1 : 1;
}

bool CrossingCar::IsWayFree() const {
    static const Zelk::CachedLayerMask toys{"Parts"};
    const Transform& road = *GetTransform()->Parent();
    auto isFree = [&road](Vector3 center, Vector3 halfSize) {
        return !Physics::OverlapAny(Solid::Box(road.LocalToWorld().Point(center), halfSize, road.Rotation()),
                                    {.layers = toys.Mask()});
    };
    constexpr float halfWidth = 1, halfLength = 2, aboveRoad = 1.1f, halfHeight = 1;
    // For a car waiting at z = -11 with direction 1, rear is -13 and end is 13, so the first box
    // reaches from its back over the whole road.
    float way = Direction(), rear = GetTransform()->LocalPosition().z - halfLength * way,
          end = (fromTracks + halfLength) * way;
    // The second box covers both lanes at the far end, because TurnRound hops across.
    return isFree({-fromMiddle * way, aboveRoad, (rear + end) / 2},
                  {halfWidth, halfHeight, std::abs(end - rear) / 2}) &&
           isFree({0, aboveRoad, fromTracks * way}, {2 * halfWidth, halfHeight, halfLength});
}

void CrossingCar::Drive(float share) {
    float way = Direction(), z = Mix(-fromTracks, fromTracks, share) * way;
    // Heights one unit behind and ahead give both the mean height and the slope. The sign of 2 *
    // way keeps Direction the same on the next call.
    float rear = RoadHeight(z - way), front = RoadHeight(z + way);
    GetTransform()->SetLocalPose({-fromMiddle * way, (rear + front) / 2, z},
                                 Quaternion::LookRotation({0, front - rear, 2 * way}));
}

Tween CrossingCar::TurnRound() {
    const Ref<Transform>& car = GetTransform();
    float end = fromTracks * Direction();
    // Exactly where Drive(0) puts the car once it is turned: from direction 1 it lands at x = 1.3
    // and z = 11, which direction -1 gives too.
    Vector3 place{fromMiddle * Direction(), RoadHeight(end), end};
    TweenSequence hop;
    hop.Append(
           Tween::Jump(car, &Transform::LocalPosition, &Transform::SetLocalPosition, place, 1.6f, 1, 0.5f))
        .Join(Tween::Turn([car] { return car->LocalRotation(); },
                          [car](Quaternion rotation) { car->SetLocalRotation(rotation); }, {0, 180, 0},
                          0.5f));
    return hop.EndWith(this);
}
