#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Engine {
class SceneLoad;
}
class ILayoutStage;

/// The home screen: a signpost with the ways into the game, before the player's favourite layout, on which
/// trains run. The layout's own scene is loaded beside this one, and goes with it. Without it the ways can
/// be gone all the same.
class Home final : public Engine::Component {
public:
    static const Engine::Type<Home> type;

private:
    void OnCreate() override;
    void OnStart() override;
    void OnDisable() override;
    void OnDestroy() override;

    Engine::Task<> Open();
    void ConnectButtons();
    void PrepareGamepad();
    Engine::Task<> ShowLayout();
    Engine::Task<> LoadLayout();
    /// Null when the scene has no layout.
    Engine::Ref<ILayoutStage> TakeIn(const Engine::Ref<Engine::Scene>& scene);
    /// The signpost covers the right, so what a camera aims at is moved to the middle of what is left. Only
    /// what lies far behind that is out of focus.
    Engine::Task<> FitPictures();

    // Bound.
    Engine::Ref<Engine::SceneObject> GotoPuzzleButton;
    Engine::Ref<Engine::SceneObject> GotoLayoutButton;
    Engine::Ref<Engine::SceneObject> GotoGallaryButton;
    Engine::Ref<Engine::SceneObject> GotoOptionButton;

    // Saved.
    /// Shows something until the layout is there. May be null.
    Engine::Ref<Engine::SceneObject> trainCamera;

    // This run only.
    std::shared_ptr<Engine::SceneLoad> layoutLoad;
    Engine::Ref<ILayoutStage> layout;
};
