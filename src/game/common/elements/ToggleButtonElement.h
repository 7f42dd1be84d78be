#pragma once

#include "engine/base/Stream.h"
#include "game/common/elements/DefaultButtonElement.h"

/// A button that is on or off, and looks like its "On" or "Off" then; the latter may be missing.
class ToggleButtonElement final : public FadingButton {
public:
    static const Engine::Type<ToggleButtonElement> type;

    ToggleButtonElement() { changed.Push(false); }

    /// Subscribers hear the last state that was told at once.
    Engine::Observable<bool> OnChanged() const { return changed; }
    bool IsOn() const { return onFlag; }
    /// Tells the subscribers only when asked to.
    void SetOn(bool on, bool notify);

private:
    void OnStart() override { Initialize(); }
    void Initialize();
    /// Called once, when the fields are bound.
    void InitializeBinded();
    Engine::Ref<Engine::SceneObject> Look() const override { return onFlag ? On : Off; }

    Engine::Ref<Engine::SceneObject> On;
    Engine::Ref<Engine::SceneObject> Off;
    bool onFlag = false;
    Engine::ReplaySubject<bool> changed;
};
