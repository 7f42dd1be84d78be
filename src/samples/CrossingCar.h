#pragma once

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"

/// A toy car that waits at the level crossing of the diorama. Part of the sample LevelCrossing.
class CrossingCar final : public Engine::Component {
public:
    static const Engine::Type<CrossingCar> type;

    /// Drives to the other side and hops round there, so that it can come back the next time.
    Engine::Tween Pass();

private:
    void PlaceOnRoad(float z);

    float direction = 1;  // 1 is north.
};
