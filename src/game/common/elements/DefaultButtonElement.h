#pragma once

#include "engine/base/Tween.h"
#include "engine/ui/controls/Button.h"

/// Base of buttons that fade as a whole, and do not change their colours.
class FadingButton : public Engine::Button {
public:
    static const Engine::Type<FadingButton> type;

protected:
    FadingButton() { SetTransition(Transition::Custom); }
    void ShowState(Engine::SelectionState state, bool isInstant) override;
    /// What fades. Null when there is nothing.
    virtual Engine::Ref<Engine::SceneObject> Look() const = 0;

private:
    Engine::Tween fade;
};

/// The usual one. Its child "Select", if it has one, is seen while a gamepad or keys have selected it.
class DefaultButtonElement final : public FadingButton {
public:
    static const Engine::Type<DefaultButtonElement> type;

private:
    void ShowState(Engine::SelectionState state, bool isInstant) override;
    Engine::Ref<Engine::SceneObject> Look() const override { return GetSceneObject(); }
};
