#pragma once

#include <string>

#include "engine/base/Task.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "zelk/app/scenes/SceneSet.h"
#include "zelk/rendering/targets/RenderTarget.h"

class ILayoutStage;

/// Loads a layout beside the present screen, runs a train on it and films it into the picture of a
/// TrainViewer. There is one layout and one picture at a time, and one request follows the other. Whatever
/// goes wrong, the next one finds everything at rest.
///
/// What is registered beside the layout goes with it.
class TrainViewerManager final : public Engine::Component, public Zelk::SceneSet {
public:
    static const Engine::Type<TrainViewerManager> type;
    static const Engine::Ref<TrainViewerManager>& Instance();

    /// A layout that is there already gets the new train. Without a layout's name the picture goes.
    Engine::Task<> ShowTrain(Engine::Ref<TrainViewer> viewer, std::string layoutName,
                             std::string trainNumbers);
    /// Ends when the layout has gone. Does nothing for a viewer that has been followed by another one.
    Engine::Task<> Release(Engine::Ref<TrainViewer> viewer);
    /// Puts the layout away, whoever shows it, and ends when it has gone.
    Engine::Task<> UnloadAll();
    bool HasLoadedScene() const { return IsRegistered(); }

private:
    void OnUpdate() override;
    /// Waits for those before it; the next one begins when the result goes.
    Engine::Task<std::shared_ptr<void>> TakeTurn();
    Engine::Task<> Film(std::string layoutName, std::string trainNumbers);
    Engine::Task<> LoadLayoutBase(std::string layoutName);
    void PutAway();
    /// As large as the picture.
    void FitRenderTarget();

    /// Of the latest request.
    Engine::Ref<TrainViewer> current;
    bool isAtWork = false;
    // While there is a layout.
    Engine::Ref<Engine::Scene> scene;   // Its own.
    Engine::Ref<Engine::Scene> screen;  // The active scene before it.
    Engine::Ref<ILayoutStage> layout;
    Engine::Ref<Engine::Camera> mainCamera;
    /// While it is filled.
    Engine::Ref<Engine::RawImage> target;
    Zelk::RenderTarget renderTarget{"TrainViewer"};
};
