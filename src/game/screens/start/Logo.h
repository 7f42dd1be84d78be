#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"
#include "zelk/core/Fwd.h"
#include "zelk/input/Fwd.h"

/// The first screen: who made the game, and then what one should know, while everything is brought up. A
/// touch or the gamepad goes on to the next moment. When something is missing, the player reads what it is
/// and can try again.
class Logo final : public Engine::Component {
public:
    static const Engine::Type<Logo> type;

private:
    using Panel = Engine::Ref<Engine::CanvasGroup>;

    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    Engine::Task<> Run();

    Engine::Task<> Initialize();
    Engine::Task<> AskToTryAgain(std::string reason);
    /// Models that layouts need come in the background from now on, also after this screen.
    static void BeginLoading();

    // In seconds of real time. A touch ends only the part that it falls into.
    Engine::Task<> Show(Panel panel, float seconds, Engine::Function<void()> whenSeen = nullptr);
    Engine::Task<> Fade(Panel panel, float alpha);

    // Bound.
    Engine::Ref<Engine::SceneObject> TouchArea;
    Panel LogoP;
    Panel Information;
    Engine::Ref<Engine::SceneObject> Failure;
    Engine::Ref<Engine::Text> Reason;
    Engine::Ref<Engine::Button> RetryButton;

    // This run only.
    bool touched = false;
    Engine::Ref<Zelk::InputActionWithHelp> next;
};
