/*
 * Switches between on and off with a click or a submit, and lets one toggle of a group at most be
 * on. Changes go through Set, which shows the new state, has the group put the others off and
 * tells subscribers last. A group's list holds its enabled toggles, which enter and leave it in
 * OnEnable, OnDisable and SetGroup.
 */
#include "engine/ui/controls/Toggle.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/Graphic.h"

namespace Engine {

const Type<Toggle> Toggle::type{"Toggle",
                                Selectable::type,
                                {{"group", &Toggle::Group, &Toggle::SetGroup},
                                 {"isOn", &Toggle::IsOn, &Toggle::SetOnQuietly},
                                 {"mark", &Toggle::mark},
                                 {"knob", &Toggle::knob},
                                 {"onChanged", &Toggle::onChanged},
                                 {"Turn", &Toggle::Turn}}};
const Type<ToggleGroup> ToggleGroup::type{
    "ToggleGroup", Component::type, {{"allowsNone", &ToggleGroup::allowsNone}}};

void Toggle::SetGroup(const Ref<ToggleGroup>& newGroup) {
    // While the toggle is not active, OnEnable will enter it into the list later; entering it here
    // as well would list it twice.
    bool isHere = GetSceneObject() && IsActiveAndEnabled();
    if (group && isHere) std::erase(group->toggles, this);
    group = newGroup;
    if (!group || !isHere) return;
    group->toggles.push_back(this);
    if (isOn) group->PutOthersOff(*this, true);
}

void Toggle::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) Turn();
}

void Toggle::OnSubmit() {
    if (!IsInteractable()) return;
    Flash();
    Turn();
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    if (group) {
        group->toggles.push_back(this);
        if (isOn) group->PutOthersOff(*this, false);
    }
    Show(0);
}

void Toggle::OnDisable() {
    if (group) std::erase(group->toggles, this);
    Selectable::OnDisable();
}

void Toggle::Turn() {
    if (isOn && group && !group->AllowsNone()) return;
    SetOn(!isOn);
}

void Toggle::Set(bool on, bool tells) {
    if (on == isOn) return;
    isOn = on;
    Show(0.12f);
    // The others go off through Set with on false, so this does not run in circles. They tell
    // before this one does: "A off", then "B on".
    if (on && group && GetSceneObject() && IsActiveAndEnabled()) group->PutOthersOff(*this, tells);
    if (!tells) return;
    onChanged.Run();
    changed.Push(on);
}

void Toggle::Show(float seconds) {
    slide.Kill();
    float amount = isOn ? 1 : 0;
    if (seconds > 0 && GetSceneObject() && IsActiveAndEnabled())
        slide = Tween::To(this, &Toggle::shownAmount, &Toggle::ShowAmount, amount, seconds).SetUnscaled();
    else
        ShowAmount(amount);
}

void Toggle::ShowAmount(float amount) {
    shownAmount = amount;
    if (mark) mark->SetFadeAlpha(amount);
    if (!knob) return;
    // Anchors and pivot move together, which keeps the knob within its parent: at 0 the left edges
    // meet, at 1 the right ones.
    knob->SetAnchorMin({amount, 0.5f});
    knob->SetAnchorMax({amount, 0.5f});
    knob->SetPivot({amount, 0.5f});
}

Ref<Toggle> ToggleGroup::Active() const {
    auto found = std::ranges::find_if(toggles, &Toggle::IsOn);
    return found == toggles.end() ? nullptr : *found;
}

void ToggleGroup::PutOthersOff(Toggle& chosen, bool tells) {
    // Walks over a copy, since handlers that Set runs may enable or disable toggles and so change
    // the list.
    for (Toggle* toggle : std::vector(toggles))
        if (toggle != &chosen && toggle->IsOn()) toggle->Set(false, tells);
}

}  // namespace Engine
