#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "zelk/scene_objects/Fwd.h"

/// The little jump with which a button answers a click, in real time. It always ends in the size that the
/// button has at rest, whoever lets it jump.
void JumpALittle(const Zelk::ObjectOrComponent& button);

// What may stand beside a button to be seen and heard with each click.

/// The object jumps a little, with the usual sound.
class ButtonClickedAction final : public Engine::Component {
public:
    static const Engine::Type<ButtonClickedAction> type;

private:
    void OnCreate() override;
};

/// A sound of its own, also for toggles.
class AudioPlayButton final : public Engine::Component {
public:
    static const Engine::Type<AudioPlayButton> type;

private:
    void OnCreate() override;
    std::string key;  // Saved.
};
