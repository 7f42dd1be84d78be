#pragma once

#include "engine/scene/SceneObject.h"
#include "game/common/Fwd.h"

/// The screen that says who made the game, while a train goes by.
class Staffroll final : public Engine::Component {
public:
    static const Engine::Type<Staffroll> type;

private:
    void OnCreate() override;
    void OnStart() override;

    // Bound.
    Engine::Ref<TrainViewer> trainViewer;
};
