#pragma once

#include "engine/scene/Component.h"

/// Marks the place in a scene where a train begins, for those who arrange scenes by hand.
class TrainStartPoint final : public Engine::Component {
public:
    static const Engine::Type<TrainStartPoint> type;

    float length = 10;  // Saved. In metres.

private:
    void DrawGizmos();
};
