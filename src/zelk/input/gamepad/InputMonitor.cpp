#include "zelk/input/gamepad/InputMonitor.h"

#include <limits>
#include <ranges>

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/VirtualMouse.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/gamepad/CursorToSelectable.h"
#include "zelk/input/gamepad/GamePadIconButtonManager.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/input/gamepad/NextSelectable.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/back/BackButtonManager.h"

namespace Zelk {
namespace {

constexpr Vector2 parkingPlace{10000, 10000};

bool IsScreenUsed() {
    return !Input::Touches().empty() || Input::IsHeld(MouseButton::Right) || Input::Wheel().y != 0;
}

bool CanBeUsed(const Ref<Selectable>& selectable) {
    return selectable && selectable->IsActiveAndEnabled() && selectable->IsInteractable() &&
           selectable->GetNavigation().mode != Navigation::Mode::None &&
           ClickableUtil::IsClickable(selectable);
}

/// Not what leads away: there is a key for that, and nobody wants to leave with the first press.
bool IsGoodChoice(const Ref<Selectable>& selectable) {
    return CanBeUsed(selectable) && !selectable->GetSceneObject()->TryGetComponent<BackButton>();
}

}  // namespace

const Type<InputMonitor> InputMonitor::type{"Zelk::InputMonitor", Component::type};

const Ref<InputMonitor>& InputMonitor::Instance() { return SingletonUtil::Require<InputMonitor>(); }

static Ref<SceneObject> MakeForGood(std::string_view name) {
    Ref<SceneObject> original = Assets::TryLoad<SceneObject>(name);
    if (!original) return nullptr;
    Ref<SceneObject> made = Instantiate(original);
    made->Persist();
    return made;
}

void InputMonitor::OnCreate() {
    cursorCanvas = MakeForGood("CursorCanvas");
    virtualMouseCanvas = MakeForGood("VirtualMouseCanvas");
    if (virtualMouseCanvas) virtualMouse = Find<VirtualMouse>(virtualMouseCanvas, "%VirtualMouse");
    dialogs.OnEnabled().Subscribe(this, [this](bool areThere) {
        currentActiveType.Set(areThere ? ActiveType::Dialog : ActiveType::Default);
        Log::Information(std::string("Change CurrentActiveType ") + (areThere ? "Dialog" : "Default"));
    });
    auto addHint = [this](std::string_view key, std::string_view text, ActiveType active) {
        return GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(key, text, active);
    };
    for (ActiveType active : {ActiveType::Default, ActiveType::Dialog}) {
        submitHints.push_back(addHint("Submit", "決定", active));
        stickHints.push_back(addHint("CameraTranslate", "カーソル移動", active));
    }
    crossHint = addHint("Directions", "カーソル移動", ActiveType::Default);
    const Ref<GamePadIconButtonManager>& actions = GamePadIconButtonManager::Instance();
    actions->OnDetectedAnyGamepadOperation().Subscribe(this, [this] { detectedAnyGamepadOperation = true; });
    actions->OnDetectedAnyMouseOperation().Subscribe(this, [this] { detectedAnyMouseOperation = true; });
}

InputMonitor::ActiveType InputMonitor::CurrentActiveType() const {
    Ref<SceneTransitionManager> scenes = SingletonUtil::TryGet<SceneTransitionManager>();
    bool isDisabled = !IsGamePadMode() || currentActiveTypeCount > 0 || (scenes && scenes->IsTransitionNow());
    return isDisabled ? ActiveType::Disable : CurrentActiveTypeRaw();
}

bool InputMonitor::IsTouchable() const {
    // A touch that ends the use of the gamepad already means something.
    return (!IsGamePadMode() || IsScreenUsed()) && CurrentActiveTypeRaw() == ActiveType::Default;
}

std::shared_ptr<IControlToken> InputMonitor::RegisterPrioritySelectable(bool enable,
                                                                        const Ref<SceneObject>& object,
                                                                        double priority) {
    return prioritySelectable.Register({priority, object}, enable)->BindTo(object);
}

Ref<SceneObject> InputMonitor::MostHighPrioritySelectable() {
    for (const auto& token : prioritySelectable.OrderByPriorityDescendingEnabledTokens())
        if (token->Params().object->IsActiveInHierarchy()) return token->Params().object;
    return nullptr;
}

void InputMonitor::ClearSelectable() {
    if (Ref<EventSystem> events = EventSystem::Current()) events->SetSelected(nullptr);
}

void InputMonitor::OnLateUpdate() {
    Ref<EventSystem> events = EventSystem::Current();
    if (!events) return;
    bool hadGamepad = IsGamePadMode();
    ChooseMode();
    MoveVirtualMouse();
    const Ref<SceneObject>& selected = events->Selected();
    if (!IsScreenUsed() && IsGuess(selected)) SelectInsteadOfGuess();
    if (!IsGamePadMode()) {
        // Keys may have moved the selection, and a text may be being written.
        bool isWriting = selected && selected->TryGetComponent<TextField>();
        bool isUnplugged = hadGamepad && !Input::CurrentGamepad();
        if ((IsScreenUsed() || isUnplugged) && !isWriting) ClearSelectable();
    } else if (IsVirtualMouseMode() || IsDummyTargetMode()) {
        ClearSelectable();
    } else {
        KeepSelection(selected);
    }
    hadSelection = events->Selected() != nullptr;
    MoveCursor();
}

bool InputMonitor::IsGuess(const Ref<SceneObject>& selected) const {
    return selected && !hadSelection &&
           (EventSystem::Current()->IsGuess() || selected->TryGetComponent<BackButton>());
}

void InputMonitor::SelectInsteadOfGuess() {
    bool leadsAway = bool(EventSystem::Current()->Selected()->TryGetComponent<BackButton>());
    Ref<Selectable> found = FindPreferred();
    if (!found && leadsAway) found = FindInMiddle();
    if (found)
        found->Select();
    else if (leadsAway && IsGamePadMode())
        ClearSelectable();  // There is a key for that.
}

void InputMonitor::ChooseMode() {
    // A finger that touches the screen while the other hand holds the gamepad makes no flicker.
    constexpr int pause = 15;
    if (IsScreenUsed() || detectedAnyMouseOperation)
        isScreenPreferred = true;
    else if (detectedAnyGamepadOperation && changedModeCount > pause)
        isScreenPreferred = false;
    detectedAnyGamepadOperation = detectedAnyMouseOperation = false;

    const std::shared_ptr<Gamepad>& pad = Input::CurrentGamepad();
    bool wasGamePad = IsGamePadMode();
    gamePadMode.Set(pad && !isScreenPreferred);
    changedModeCount = IsGamePadMode() == wasGamePad ? changedModeCount + 1 : 1;
    // Each screen has an event system of its own.
    Ref<EventSystem> present = EventSystem::Current();
    bool isNewScreen = std::exchange(screen, present) != present;
    if (isNewScreen || changedModeCount == 1) searchCount = 0;
    if (!pad || pad->Kind() == gamepadType.Get()) return;
    Log::Information(pad->Name());
    gamepadType.Set(pad->Kind());
}

void InputMonitor::KeepSelection(const Ref<SceneObject>& selected) {
    Ref<Selectable> control = selected ? selected->TryGetComponent<Selectable>() : nullptr;
    if (selected && selected->IsActiveInHierarchy() && (!control || control->IsInteractable())) {
        searchCount = -1;
        Remember(selected);
        for (const Ref<InputActionWithHelp>& hint : submitHints) hint->Action();
        if (EventSystem::Current()->HasStick())
            for (const Ref<InputActionWithHelp>& hint : stickHints) hint->Action();
        else
            crossHint->Action();
    } else if (Ref<Selectable> found = FindSelectable()) {
        found->Select();
        NextSelectable::Refresh();
    } else if (selected || isVirtualMouseMode) {
        ClearSelectable();
    }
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
    // From the end of a row, the one beside it comes before what only lies roughly that way, like a tab
    // above.
    auto isInRow = [&](const Ref<Selectable>& neighbour) {
        return neighbour && neighbour->GetTransform()->Parent() == selectable->GetTransform()->Parent();
    };
    if (!isInRow(neighbours[0]) && isInRow(neighbours[1])) std::swap(neighbours[0], neighbours[1]);
}

Ref<Selectable> InputMonitor::FindSelectable() {
    if (currentActiveTypeCount > 0) return nullptr;
    // Behind the dialog, which may be going already, the player points at things with the pin.
    if (isVirtualMouseMode) return FindPreferred();
    if (IsGoodChoice(lastSelected)) return lastSelected;
    for (const Ref<Selectable>& neighbour : neighbours)
        if (IsGoodChoice(neighbour)) return neighbour;
    // Back from a dialog, this is what has led there.
    for (const Ref<SceneObject>& former : EventSystem::Current()->FormerlySelected() | std::views::reverse)
        if (Ref<Selectable> found = former ? former->TryGetComponent<Selectable>() : nullptr;
            IsGoodChoice(found))
            return found;
    if (Ref<Selectable> preferred = FindPreferred()) return preferred;
    // The screen may still be coming, or be about to say what it prefers.
    constexpr int patience = 30;
    return searchCount >= 0 && ++searchCount > patience ? FindInMiddle() : nullptr;
}

Ref<Selectable> InputMonitor::FindPreferred() {
    for (const auto& token : prioritySelectable.OrderByPriorityDescendingEnabledTokens())
        for (const Ref<Selectable>& below : token->Params().object->GetComponentsInChildren<Selectable>())
            if (CanBeUsed(below)) return below;
    return nullptr;
}

Ref<Selectable> InputMonitor::FindInMiddle() {
    PixelSize screen = Device::Current().ScreenSize();
    Vector2 middle{float(screen.width) / 2, float(screen.height) / 2};
    Ref<Selectable> best;
    float least = std::numeric_limits<float>::infinity();
    for (Selectable* control : Selectable::Enabled()) {
        float distance = Distance(control->ScreenArea().Center(), middle);
        if (distance >= least || !IsGoodChoice(control)) continue;
        least = distance;
        best = control;
    }
    return best;
}

// The cursor.

void InputMonitor::SetCursor(std::string_view look) {
    if (Ref<CursorToSelectable> cursor = CursorToSelectable::Instance()) cursor->SetCursor(look);
}

void InputMonitor::SetCursorAnim(bool hops) { cursorAnim = hops; }

void InputMonitor::SetCursorSelectPivot(Vector2 pivot) {
    if (Ref<CursorToSelectable> cursor = CursorToSelectable::Instance()) cursor->SetCursorSelectPivot(pivot);
}

bool InputMonitor::IsDummyTargetMode() const {
    return dummyTarget && dummyTarget->IsActive() && !IsBelowDialog();
}

void InputMonitor::MoveCursor() {
    Ref<CursorToSelectable> cursor = CursorToSelectable::Instance();
    if (!cursor) return;
    cursor->SetCursorAnim(cursorAnim && !IsVirtualMouseMode());
    const Ref<SceneObject>& selected = EventSystem::Current()->Selected();
    if (IsGamePadMode() && IsVirtualMouseMode())
        cursor->Move(GetVirtualCameraPointer(), true);
    else if (IsGamePadMode() && IsDummyTargetMode())
        cursor->Move(dummyTarget, true);
    else if (IsGamePadMode() && selected)
        cursor->Move(selected, false);
    else
        cursor->Hide();
}

void InputMonitor::BeginVirtualMouseMode(const Ref<SceneObject>& object, bool isFixed) {
    fixedCursorTarget = isFixed ? object : nullptr;
    isVirtualMouseMode = true;
    if (virtualMouse && IsGamePadMode())
        virtualMouse->SetPosition(CursorToSelectable::GetScreenCoordinatesCenter(object));
}

void InputMonitor::MoveVirtualMouse() {
    if (!virtualMouse) return;
    // On the screen, it would keep the UI from hearing of the player's own mouse.
    if (!IsGamePadMode() || !IsVirtualMouseMode())
        virtualMouse->SetPosition(parkingPlace);
    else if (fixedCursorTarget || !virtualMouse->IsOnScreen())
        virtualMouse->SetPosition(GetVirtualCameraPointer());
}

Vector2 InputMonitor::GetVirtualCameraPointer() const {
    if (fixedCursorTarget) return CursorToSelectable::GetScreenCoordinatesCenter(fixedCursorTarget);
    if (virtualMouse && virtualMouse->IsOnScreen()) return virtualMouse->Position();
    PixelSize screen = Device::Current().ScreenSize();
    return {float(screen.width) / 2, float(screen.height) / 2};
}

}  // namespace Zelk
