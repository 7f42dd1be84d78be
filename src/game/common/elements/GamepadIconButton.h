#pragma once

#include "engine/ui/Fwd.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"

/// Below a button: a key of the gamepad presses it, too. Players with a gamepad see which one on the child
/// "GamepadIcon". With a text, it also stands among the hints along the lower edge. Every click is seen and
/// heard.
class GamepadIconButton final : public Engine::Component {
public:
    static const Engine::Type<GamepadIconButton> type;

    /// As with a click: the button jumps a little, and there is its sound.
    void CallButtonAction();

private:
    void OnStart() override;
    void OnUpdate() override;
    void FindButton();

    // Saved.
    std::string ButtonKey;  // See InputActionWithHelp.
    /// What the key does, for the hint: an id that content/texts has with "keymap/" before it. Empty means no
    /// hint.
    std::string Text;
    /// Has the text in place of the one above. May be null.
    Engine::Ref<Engine::SceneObject> textObject;
    Zelk::InputMonitor::ActiveType activeType = Zelk::InputMonitor::ActiveType::Default;
    /// Clicks again and again while the key is held, without a sound.
    bool repeat = false;
    /// Empty means the usual one, "__mute__" none.
    std::string se;

    // This run only.
    Engine::Ref<Engine::SceneObject> icon;
    Engine::Ref<Zelk::InputActionWithHelp> action;
    Engine::Ref<Engine::Button> button;
};
