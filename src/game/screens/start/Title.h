#pragma once

#include <optional>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "game/common/Fwd.h"
#include "zelk/core/Fwd.h"

/// The game's title over an evening on the layout, and the button that begins.
class Title final : public Engine::Component {
public:
    static const Engine::Type<Title> type;

private:
    void OnCreate() override;
    void OnStart() override;
    Engine::Task<> Prepare();
    Engine::Task<> Run();
    /// Home wants models at once, so what is loaded ahead ends first.
    Engine::Task<> Begin();

    // Bound.
    Engine::Ref<ButtonElement> StartButton;

    // Saved. May be null.
    Engine::Ref<Engine::SceneObject> BlackCover;

    // This run only.
    std::optional<Engine::StartedTask<>> loading;
};
