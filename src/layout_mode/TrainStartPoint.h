#pragma once

#include "engine/scene/Component.h"

/// Marks the place in a scene where a train begins, for whoever arranges scenes.
class TrainStartPoint final : public Engine::Component {
public:
    static const Engine::Type<TrainStartPoint> type;

    float length = 10;  // Saved. In metres.
};
