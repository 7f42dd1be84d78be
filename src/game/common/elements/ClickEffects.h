#pragma once

#include <string>

#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

/// The little jump with which a button answers a click, in real time.
Engine::Tween JumpALittle(const Engine::Ref<Engine::Transform>& button);

// What may stand beside a button to be seen and heard with each click.

/// The object jumps a little, with the usual sound.
class ButtonClickedAction final : public Engine::Component {
public:
    static const Engine::Type<ButtonClickedAction> type;

private:
    void OnCreate() override;
    void OnDestroy() override { tween.Complete(); }
    void Jump();

    Engine::Tween tween;
};

/// A sound of its own, also for toggles.
class AudioPlayButton final : public Engine::Component {
public:
    static const Engine::Type<AudioPlayButton> type;

private:
    void OnCreate() override;
    std::string key;  // Saved.
};
