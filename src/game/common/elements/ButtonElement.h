#pragma once

#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Engine {
struct StateColors;
}

/// What screens and dialogs hold of a button. The button itself stands on the same object, and is added if
/// there is none.
class ButtonElement : public Engine::Component {
public:
    static const Engine::Type<ButtonElement> type;

    /// See UISimpleButtonExt::OnClick.
    Engine::Observable<> OnClick();
    const Engine::StateColors& Colors();
    void SetColors(const Engine::StateColors& colors);
    bool IsInteractable();
    void SetInteractable(bool interactable);
};

/// One that leads back: the back key presses it, too, and it has the sound for that.
class CancelButtonElement final : public ButtonElement {
public:
    static const Engine::Type<CancelButtonElement> type;

private:
    void OnCreate() override;
};
