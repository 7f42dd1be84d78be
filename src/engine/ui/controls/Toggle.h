#pragma once

#include "engine/base/Stream.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/MethodCalls.h"

namespace Engine {

/// A switch that stays as it was put. In a group, one that goes on puts the others off.
class Toggle final : public Selectable, public ClickHandler, public SubmitHandler {
public:
    static const Type<Toggle> type;

    bool IsOn() const { return isOn; }
    /// Subscribers are told when that is a change.
    void SetOn(bool on) { Set(on, true); }
    void SetOnQuietly(bool on) { Set(on, false); }
    Observable<bool> OnChanged() const { return changed; }

    const Ref<ToggleGroup>& Group() const { return group; }
    void SetGroup(const Ref<ToggleGroup>& newGroup);

    void OnPointerClick(PointerEvent& event) override;
    void OnSubmit() override;

private:
    friend class ToggleGroup;
    void OnEnable() override;
    void OnDisable() override;
    void Set(bool on, bool tells);
    void Show(float seconds);
    void ShowAmount(float amount);
    void Turn();

    // Saved.
    bool isOn = false;
    Ref<ToggleGroup> group;
    /// Seen while it is on.
    Ref<Graphic> mark;
    /// Slides from the left to the right end of its parent.
    Ref<RectTransform> knob;
    MethodCalls onChanged;

    // This run only.
    Subject<bool> changed;
    float shownAmount = 0;
    Tween slide;
};

/// Toggles of which one at most is on.
class ToggleGroup final : public Component {
public:
    static const Type<ToggleGroup> type;

    /// Whether the one that is on can be put off by hand.
    bool AllowsNone() const { return allowsNone; }
    /// Null when all are off.
    Ref<Toggle> Active() const;

private:
    friend class Toggle;
    void PutOthersOff(Toggle& chosen, bool tells);

    bool allowsNone = false;  // Saved.
    std::vector<Toggle*> toggles;
};

}  // namespace Engine
