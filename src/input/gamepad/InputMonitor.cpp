#include "input/gamepad/InputMonitor.h"

#include <ranges>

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
           ClickableUtil::IsClickable(selectable);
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

void InputMonitor::SelectIn(const Ref<SceneObject>& object) {
    ClearSelectable();
    if (!IsGamePadMode()) return;
    for (const Ref<Selectable>& control : object->GetComponentsInChildren<Selectable>())
        if (control->IsActiveAndEnabled() && control->IsInteractable()) return control->Select();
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
    if (selected && selected->IsActiveInHierarchy())
        Remember(selected);
    else if (Ref<Selectable> found = FindSelectable())
        found->Select();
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
    if (!selectable) return;
    if (std::exchange(lastSelected, selectable) != selectable) {
        selectedCount = 0;
        for (Ref<Selectable>& neighbour : neighbours) neighbour = nullptr;
    }
    // By then it is drawn, with what it covers.
    constexpr int settled = 3;
    if (++selectedCount != settled) return;
    for (int i : {0, 1}) {
        Ref<Selectable> found =
            selectable->FindNeighbour(i == 0 ? MoveDirection::Left : MoveDirection::Right);
        if (CanBeUsed(found)) neighbours[i] = found;
    }
}

Ref<Selectable> InputMonitor::FindSelectable() {
    if (currentActiveTypeCount > 0) return nullptr;
    if (CanBeUsed(lastSelected)) return lastSelected;
    for (const Ref<Selectable>& neighbour : neighbours)
        if (CanBeUsed(neighbour)) return neighbour;
    // Back from a dialog, this is what has led there.
    for (const Ref<SceneObject>& former : EventSystem::Current()->FormerlySelected() | std::views::reverse)
        if (Ref<Selectable> found = former ? former->TryGetComponent<Selectable>() : nullptr;
            CanBeUsed(found))
            return found;
    for (const auto& token : prioritySelectable.OrderByPriorityDescendingEnabledTokens())
        for (const Ref<Selectable>& below : token->Params().object->GetComponentsInChildren<Selectable>())
            if (CanBeUsed(below)) return below;
    return nullptr;
}

}  // namespace Zelk
