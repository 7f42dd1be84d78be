#pragma once

#include <string>
#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"

/// A sample: a photo in which trains run, one after the other. Shows how any screen films a train live, and
/// how a new series looks on the rails.
class TestTrainViewer final : public Engine::Component {
public:
    static const Engine::Type<TestTrainViewer> type;

private:
    void OnStart() override;
    Engine::Task<> ShowTrains();

    // Saved.
    Engine::Ref<TrainViewer> trainViewer;
    Engine::Ref<Engine::Text> sign;
    /// As the viewer takes them: "Layout01_bBsBpB:8,9". An empty one puts the train away for a while.
    std::vector<std::string> trains;
};
