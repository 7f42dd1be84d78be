#pragma once

#include <vector>

#include "engine/audio/Fwd.h"
#include "engine/base/Task.h"
#include "engine/input/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

class MailBox;

/// A sample of physics, input and sound: a toy car that brings letters to all mailboxes of a village. Goes
/// where the action "Steer" points, or to where a finger or the mouse is held; houses and fences stop it.
class MailCar final : public Engine::Component {
public:
    static const Engine::Type<MailCar> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnTriggerEnter(const Engine::Ref<Engine::Component>& collider) override;
    /// Over the ground, as x and z, at most 1 long.
    Engine::Vector2 WantedDirection() const;
    void ShowLetters();
    /// Thanks the player, and begins anew.
    Engine::Task<> Celebrate();

    // Saved.
    float speed = 11;
    Engine::Ref<Engine::InputActions> actions;
    Engine::Ref<Engine::Text> sign;
    Engine::Ref<Engine::AudioClip> bump;
    Engine::Ref<Engine::AudioClip> fanfare;

    // This run only.
    Engine::Vector2 velocity;
    std::vector<Engine::Ref<MailBox>> boxes;
    int delivered = 0;
};
