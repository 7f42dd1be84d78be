#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/rendering/Fwd.h"

/// What a layout's scene can do for a screen that shows it behind its own UI. The screen loads the scene
/// beside its own and finds this on one of its root objects. Before the controller's first frame it calls one
/// of the two that begin with Init.
class ILayoutStage {
public:
    virtual ~ILayoutStage() = default;

    /// The player's layout, filmed by itself.
    virtual Engine::Task<> InitViewOnly(int layoutBaseId) = 0;
    /// Another view of it, now.
    virtual void Review() = 0;

    /// An empty layout, for one train.
    virtual Engine::Task<> InitTrainViwer(Engine::Ref<Engine::Camera> camera) = 0;
    /// The ids of cars, with commas between them. The train drives, and is filmed.
    virtual Engine::Task<> SetTrain(std::string coachs) = 0;
};
