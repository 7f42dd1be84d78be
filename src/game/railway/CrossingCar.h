#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"

/// A toy car that waits at a level crossing: see RoadCrossing. The crossing's object is its parent.
class CrossingCar final : public Engine::Component {
public:
    static const Engine::Type<CrossingCar> type;

    /// Nothing stands where it is, on the rest of its way to the other side, or where it turns round there.
    bool IsWayFree() const;
    /// From where it waits, 0, to the other side, 1.
    void Drive(float share);
    /// Hops round on the other side, so that it can come back the next time.
    Engine::Tween TurnRound();

private:
    /// 1 is along the road, -1 the other way.
    float Direction() const;
};
