#pragma once

#include "engine/audio/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/json_datamap/maps/DataMapKey.h"

/// A sample: a village whose lamps the player lights, night after night. Shows flags and variables: the scene
/// file says which there are and what depends on them, and they are saved by themselves. Each night that is
/// over is kept as a record of its own, from which it comes back.
class Lamplighter final : public Engine::Component {
public:
    static const Engine::Type<Lamplighter> type;

private:
    void OnStart() override;
    void BeginNextNight();
    void GoBackOneNight();
    void WriteSign();

    // Saved.
    Zelk::DataMapKey night;
    Zelk::DataMapKey bright;
    Engine::Ref<Engine::AudioClip> fanfare;

    // Bound.
    Engine::Ref<Engine::Text> sign;
    Engine::Ref<Engine::Button> nextButton;
    Engine::Ref<Engine::Button> backButton;
};
