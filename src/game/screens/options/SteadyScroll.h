#pragma once

#include "engine/scene/Component.h"

/// Beside a ScrollView: its content goes by, up to the end, as long as no finger holds or throws it.
class SteadyScroll final : public Engine::Component {
public:
    static const Engine::Type<SteadyScroll> type;

private:
    void OnUpdate() override;

    float speed = 60;  // Saved. In units per second.
};
