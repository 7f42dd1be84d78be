#pragma once

#include "zelk/app/scenes/SceneLoader.h"

/// What the screens of the game begin with. A controller calls Awake when it is created, and may hand over a
/// set-up of its own; until that has ended the screen stays covered. Logo and title, which come first, wait
/// for Initialize themselves; the options are only reached from other screens.
///
///     void Gallary::OnCreate() {
///         MirokSceneInitializer::Awake([this](CancellationToken) { return SetUp(); });
///     }
class MirokSceneInitializer final : public Zelk::Object {
public:
    static const Engine::Type<MirokSceneInitializer> type;
    static const Engine::Ref<MirokSceneInitializer>& Instance();

    static void Awake(Zelk::SceneLoader::Step sceneSetup = nullptr);

    /// Brings up what the whole game needs, once. Those who ask meanwhile wait for the same. Fails when
    /// something is missing without which there is no game; the next call tries again.
    Engine::Task<> Initialize();
    bool IsInitialized() const { return state == State::Done; }

private:
    enum class State { Waiting, Running, Done };
    Engine::Task<> Run();
    /// What goes on beside the scenes from now on.
    void Accompany();
    State state = State::Waiting;
    Engine::Ref<Engine::SceneObject> dialog;  // Loaded before the player is asked for the first time.
    std::exception_ptr error;
};
