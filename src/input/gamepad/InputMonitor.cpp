#include "input/gamepad/InputMonitor.h"

#include "app/scenes/SceneTransitionManager.h"
#include "core/objects/SingletonUtil.h"
#include "engine/base/Log.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/events/EventSystem.h"
#include "input/touch/ClickableUtil.h"

namespace Zelk {
namespace {

bool IsGamepadUsed() {
    const std::shared_ptr<Gamepad>& pad = Input::CurrentGamepad();
    if (!pad) return false;
    for (int button = 0; button <= int(GamepadButton::Right); button++)
        if (pad->WasPressed(GamepadButton(button))) return true;
    constexpr float half = 0.5f;
    return Length(pad->LeftStick()) > half || Length(pad->RightStick()) > half || pad->LeftTrigger() > half ||
           pad->RightTrigger() > half;
}

bool IsScreenUsed() {
    return !Input::Touches().empty() || Input::IsHeld(MouseButton::Right) || Input::Wheel().y != 0;
}

bool CanBeUsed(const Ref<Selectable>& selectable) {
    return selectable && selectable->IsActiveAndEnabled() && selectable->IsInteractable() &&
           ClickableUtil::IsClickableInMiddle(selectable);
}

}  // namespace

const Type<InputMonitor> InputMonitor::type{"Zelk::InputMonitor", Component::type};

const Ref<InputMonitor>& InputMonitor::Instance() { return SingletonUtil::Require<InputMonitor>(); }

InputMonitor::ActiveType InputMonitor::CurrentActiveType() const {
    Ref<SceneTransitionManager> scenes = SingletonUtil::TryGet<SceneTransitionManager>();
    bool isDisabled = !IsGamePadMode() || currentActiveTypeCount > 0 || (scenes && scenes->IsTransitionNow());
    return isDisabled ? ActiveType::Disable : CurrentActiveTypeRaw();
}

void InputMonitor::SetCurrentActiveType(ActiveType active) { currentActiveType.Set(active); }

bool InputMonitor::IsTouchable() const {
    return !IsGamePadMode() && CurrentActiveTypeRaw() == ActiveType::Default;
}

std::shared_ptr<IControlToken> InputMonitor::RegisterPrioritySelectable(bool enable,
                                                                        const Ref<SceneObject>& object,
                                                                        double priority) {
    return prioritySelectable.Register({priority, object}, enable)->BindTo(object);
}

void InputMonitor::ClearSelectable() {
    if (Ref<EventSystem> events = EventSystem::Current()) events->SetSelected(nullptr);
}

void InputMonitor::OnLateUpdate() {
    Ref<EventSystem> events = EventSystem::Current();
    if (!events) return;
    ChooseMode();
    const Ref<SceneObject>& selected = events->Selected();
    if (!IsGamePadMode()) {
        // Keys may have moved the selection, and a text may be being written.
        bool isWriting = selected && selected->TryGetComponent<TextField>();
        if (IsScreenUsed() && !isWriting) ClearSelectable();
        return;
    }
    bool isSelected = selected && selected->IsActiveInHierarchy();
    if (isSelected) Remember(selected);
    // What has just appeared lies over the rest from the next frame on.
    else if (!wasSelected)
        if (Ref<Selectable> found = FindSelectable()) found->Select();
    wasSelected = isSelected;
}

void InputMonitor::ChooseMode() {
    // A finger that touches the screen while the other hand holds the gamepad makes no flicker.
    constexpr int pause = 15;
    bool wasGamePad = IsGamePadMode();
    if (IsScreenUsed())
        gamePadMode.Set(false);
    else if (IsGamepadUsed() && changedModeCount > pause)
        gamePadMode.Set(true);
    changedModeCount = IsGamePadMode() == wasGamePad ? changedModeCount + 1 : 1;
}

void InputMonitor::Remember(const Ref<SceneObject>& selected) {
    Ref<Selectable> selectable = selected->TryGetComponent<Selectable>();
    if (!selectable || (!formerlySelected.empty() && formerlySelected.front() == selectable)) return;
    neighbours[0] = selectable->FindNeighbour(MoveDirection::Left);
    neighbours[1] = selectable->FindNeighbour(MoveDirection::Right);
    std::erase_if(formerlySelected, [&](const auto& each) { return !each || each == selectable; });
    formerlySelected.insert(formerlySelected.begin(), selectable);
    constexpr std::size_t enough = 8;
    if (formerlySelected.size() > enough) formerlySelected.pop_back();
}

Ref<Selectable> InputMonitor::FindSelectable() {
    if (currentActiveTypeCount > 0) return nullptr;
    if (!formerlySelected.empty() && CanBeUsed(formerlySelected.front())) return formerlySelected.front();
    for (const Ref<Selectable>& neighbour : neighbours)
        if (CanBeUsed(neighbour)) return neighbour;
    // Back from a dialog, this is what has led there.
    for (const Ref<Selectable>& former : formerlySelected)
        if (CanBeUsed(former)) return former;
    for (const auto& token : prioritySelectable.OrderByPriorityDescendingEnabledTokens())
        for (const Ref<Selectable>& below : token->Params().object->GetComponentsInChildren<Selectable>())
            if (CanBeUsed(below)) return below;
    return nullptr;
}

}  // namespace Zelk
