#pragma once

#include "core/Fwd.h"
#include "engine/base/Task.h"
#include "engine/scene/Component.h"

/// Shows who made the game while everything is brought up, then goes on to the title.
class LogoScreen final : public Engine::Component {
public:
    static const Engine::Type<LogoScreen> type;

private:
    void OnStart() override;
    Engine::Task<> Run();
};
