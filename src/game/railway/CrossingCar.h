#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"

/// A toy car that waits at a level crossing: see RoadCrossing. The crossing's object is its parent.
class CrossingCar final : public Engine::Component {
public:
    static const Engine::Type<CrossingCar> type;

    /// Nothing stands on its way to the other side.
    bool IsWayFree() const;
    /// Drives to the other side and hops round there, so that it can come back the next time.
    Engine::Tween Pass();

private:
    void PlaceOnRoad(float z);

    float direction = 1;  // 1 is along the road, -1 the other way.
};
