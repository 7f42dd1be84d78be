#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"

/// Beside a ScrollView: its content goes by, up to the end, as long as no finger holds or throws it.
class SteadyScroll final : public Engine::Component, public Engine::PressHandler {
public:
    static const Engine::Type<SteadyScroll> type;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;

private:
    void OnUpdate() override;
    void OnDisable() override { fingers = 0; }

    float speed = 60;  // Saved. In units per second.
    int fingers = 0;   // On it now.
};
