#pragma once

#include "engine/audio/Fwd.h"
#include "engine/base/Tween.h"
#include "engine/ui/Fwd.h"
#include "game/railway/Fwd.h"
#include "zelk/scene_objects/StateQuorvel.h"

/// A sample: the level crossing of the diorama, whose keeper is the player. Shows how a scene is written with
/// states. Each state is a class that says what is seen, what the buttons do and what goes on meanwhile; the
/// controller has what they share.
///
/// Open lets cars pass until the player, or a train, wants it closed. Closing rings, waits for the last car
/// and lowers the barriers. Closed lets trains pass until the player opens again.
class LevelCrossing final : public Zelk::StateQuorvel<LevelCrossing> {
public:
    static const Engine::Type<LevelCrossing> type;

private:
    class Open;
    class Closing;
    class Closed;

    void OnStart() override;
    void OnUpdate() override;
    Engine::Task<> Begin();

    /// Bell and lamps, until the state that asks for it is left.
    Engine::Task<> Ring();

    // Bound.
    Engine::Ref<Engine::Text> sign;
    Engine::Ref<Engine::Button> closeButton;
    Engine::Ref<Engine::Button> openButton;
    Engine::Ref<Engine::AudioSource> bell;
    Engine::Ref<RoadCrossing> crossing;

    // This run only.
    Engine::Tween passingCars;
    Engine::ObservableValue<bool> isTrackFree{true};
};
