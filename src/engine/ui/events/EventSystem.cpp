#include "engine/ui/events/EventSystem.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/input/PointerSource.h"
#include "engine/input/VirtualMouse.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/detail/Guard.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/detail/Reach.h"
#include "engine/ui/events/SendEvent.h"

namespace Engine {
namespace {

std::vector<EventSystem*>& Enabled() {
    static std::vector<EventSystem*> enabled;
    return enabled;
}

bool IsBelow(const Ref<SceneObject>& object, const Ref<SceneObject>& ancestor) {
    return object && ancestor && object->GetTransform()->IsChildOf(*ancestor->GetTransform());
}

/// To the object and those above it. What the other one has above it, too, hears nothing.
void SendUpwards(const Ref<SceneObject>& object, const Ref<SceneObject>& other,
                 void (HoverHandler::*callback)(PointerEvent&), PointerEvent& event) {
    Ref<Transform> at = object ? object->GetTransform() : nullptr;
    while (at) {
        Ref<Transform> above = at->Parent();  // A handler may destroy its object.
        if (!IsBelow(other, at->GetSceneObject())) SendEvent(at->GetSceneObject(), callback, event);
        at = above;
    }
}

bool IsHeld(const std::vector<InputBinding>& bindings) {
    return std::ranges::any_of(bindings,
                               [](const InputBinding& each) { return Length(each.Read()) >= 0.5f; });
}

// Beside the directions.
constexpr int nextControl = 4, previousControl = 5;

/// The direction in which the one leads that is moved furthest, if further than `furthest`, what the Tab key
/// does, or -1.
int StepOf(std::span<const InputBinding> bindings, Vector2 furthest) {
    if (Input::IsHeld(Key::Tab) && Input::Composed().text.empty())
        return Input::IsHeld(Key::LeftShift) || Input::IsHeld(Key::RightShift) ? previousControl
                                                                               : nextControl;
    for (const InputBinding& each : bindings)
        if (Vector2 value = each.Read(); SquaredLength(value) > SquaredLength(furthest)) furthest = value;
    if (Length(furthest) < 0.6f) return -1;
    if (std::abs(furthest.x) > std::abs(furthest.y))
        return int(furthest.x > 0 ? MoveDirection::Right : MoveDirection::Left);
    return int(furthest.y > 0 ? MoveDirection::Up : MoveDirection::Down);
}

std::vector<InputBinding> Bindings(std::initializer_list<const char*> names) {
    return {names.begin(), names.end()};
}

}  // namespace

struct EventSystemStep {
    static void Run() {
        if (Ref<EventSystem> system = EventSystem::Current()) system->Run();
    }
};
static const FrameStep step(FrameMoment::Pointers, 0, EventSystemStep::Run);

const Type<EventSystem> EventSystem::type{"EventSystem",
                                          Component::type,
                                          {{"dragThreshold", &EventSystem::dragThreshold},
                                           {"firstSelected", &EventSystem::firstSelected},
                                           {"move", &EventSystem::move},
                                           {"stick", &EventSystem::stick},
                                           {"submit", &EventSystem::submit},
                                           {"cancel", &EventSystem::cancel}}};

void Detail::LogEventError(const Component& component) { LogCallbackError(component, "a UI event"); }

EventSystem::EventSystem()
    : move(Bindings({"Gamepad/Directions"})),
      stick("Gamepad/LeftStick"),
      submit(Bindings({"Gamepad/A", "Keyboard/Enter", "Keyboard/KeypadEnter"})),
      cancel(Bindings({"Gamepad/B"})) {
    move.push_back(InputBinding::FromData(
        ReadYaml("{up: Keyboard/Up, down: Keyboard/Down, left: Keyboard/Left, right: Keyboard/Right}", "")));
}

Ref<EventSystem> EventSystem::Current() { return Enabled().empty() ? nullptr : Enabled().front(); }

void EventSystem::OnEnable() { Enabled().push_back(this); }

void EventSystem::OnDisable() {
    std::erase(Enabled(), this);
    for (const auto& pointer : pointers) {
        Release(*pointer, true);
        Hover(*pointer, nullptr);
    }
    Choose(nullptr);
}

void EventSystem::SetSelected(const Ref<SceneObject>& object) {
    wasCleared = !object;
    Choose(object);
}

void EventSystem::Choose(const Ref<SceneObject>& object) {
    isGuess = false;
    if (object == selected) return;
    Ref<SceneObject> before = std::exchange(selected, object);
    std::erase_if(formerlySelected,
                  [&](const auto& each) { return !each || each == object || each == before; });
    if (before) formerlySelected.push_back(before);
    SendEvent(before, &SelectHandler::OnDeselect);
    // The one that was told may have chosen another.
    if (selected == object) SendEvent(object, &SelectHandler::OnSelect);
}

void EventSystem::Run() {
    PointerSource& source = PointerSource::Current();
    // Handlers may ask the source for them, too.
    std::span<const Touch> present = source.Touches();
    touches.assign(present.begin(), present.end());
    for (const Touch& touch : touches)
        if (IsActiveAndEnabled()) RunTouch(touch);  // A click may lead to another scene.
    if (IsActiveAndEnabled()) RunMouse(source.MousePosition(), source.Wheel());
    if (IsActiveAndEnabled()) Navigate();
}

void EventSystem::RunTouch(const Touch& touch) {
    Pointer& pointer = PointerOf(touch.finger);
    PointerEvent& event = pointer.event;
    bool hasBegun = touch.phase == TouchPhase::Began;
    event.pointer = touch.finger;
    event.delta = hasBegun ? Vector2() : touch.position - event.position;
    event.position = touch.position;
    // Below a finger that drags nothing there may be something new to drag.
    if (hasBegun || event.delta != Vector2() || touch.IsOver() || !event.dragged) Look(pointer);
    if (hasBegun) {
        isMouseThere = !touch.IsFinger();
        Press(pointer);
        return;
    }
    Drag(pointer);
    if (!touch.IsOver()) return;
    Release(pointer, touch.phase == TouchPhase::Cancelled);
    if (touch.IsFinger()) Hover(pointer, nullptr);
}

void EventSystem::RunMouse(Vector2 position, Vector2 wheel) {
    // A device without a mouse has none that lies in its corner.
    isMouseThere |= position != mousePosition;
    mousePosition = position;
    Pointer& mouse = PointerOf(Touch::mouse);
    if (!isMouseThere) {
        Hover(mouse, nullptr);
        return;
    }
    bool isPressing = std::ranges::any_of(touches, [](const Touch& touch) { return !touch.IsFinger(); });
    if (!isPressing) {
        mouse.event.delta = position - mouse.event.position;
        mouse.event.position = position;
        Look(mouse);
    }
    if (wheel == Vector2()) return;
    mouse.event.wheel = wheel;
    SendEvent(FindHandler<WheelHandler>(mouse.event.target), &WheelHandler::OnWheel, mouse.event);
}

EventSystem::Pointer& EventSystem::PointerOf(int finger) {
    // The virtual mouse stands in for the real one.
    std::size_t index = std::size_t(std::max(finger + 1, 0));
    while (pointers.size() <= index) pointers.push_back(std::make_unique<Pointer>());
    return *pointers[index];
}

void EventSystem::Look(Pointer& pointer) {
    PointerHit hit = Raycast(pointer.event.position);
    pointer.event.camera = hit.camera;
    Hover(pointer, hit.object);
}

void EventSystem::Hover(Pointer& pointer, const Ref<SceneObject>& target) {
    PointerEvent& event = pointer.event;
    if (target == event.target) return;
    Ref<SceneObject> before = event.target;
    event.target = target;
    SendUpwards(before, target, &HoverHandler::OnPointerExit, event);
    SendUpwards(target, before, &HoverHandler::OnPointerEnter, event);
}

void EventSystem::Press(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    event.pressPosition = event.position;
    event.pressCamera = event.camera;
    event.isDragging = false;
    if (selected && FindHandler<SelectHandler>(event.target) != selected) Choose(nullptr);
    event.pressed = FindHandler<PressHandler>(event.target);
    event.dragged = FindHandler<DragHandler>(event.target);
    pointer.clicked = FindHandler<ClickHandler>(event.target);
    // What takes no press only covers something.
    event.mayClick = !event.pressed || Input::TryPress(pointer.clicked ? pointer.clicked : event.pressed);
    SendEvent(event.pressed, &PressHandler::OnPointerDown, event);
    SendEvent(event.dragged, &DragHandler::OnDragPossible, event);
}

void EventSystem::Drag(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    if (!event.dragged || event.delta == Vector2()) return;
    if (!event.isDragging) {
        if (Distance(event.position, event.pressPosition) < dragThreshold) return;
        event.isDragging = true;
        Input::ForgetPress(event.pressPosition);
        if (event.dragged != event.pressed) {
            SendEvent(std::exchange(event.pressed, nullptr), &PressHandler::OnPointerUp, event);
            event.mayClick = false;
        } else {
            event.mayClick = true;  // Nobody drags by mistake.
        }
        SendEvent(event.dragged, &DragHandler::OnBeginDrag, event);
    }
    SendEvent(event.dragged, &DragHandler::OnDrag, event);
}

void EventSystem::Release(Pointer& pointer, bool isCancelled) {
    PointerEvent& event = pointer.event;
    event.mayClick &= !isCancelled;
    SendEvent(std::exchange(event.pressed, nullptr), &PressHandler::OnPointerUp, event);
    Ref<SceneObject> clicked = std::exchange(pointer.clicked, nullptr);
    if (clicked && event.mayClick && FindHandler<ClickHandler>(event.target) == clicked)
        SendEvent(clicked, &ClickHandler::OnPointerClick, event);
    Ref<SceneObject> dragged = std::exchange(event.dragged, nullptr);
    if (std::exchange(event.isDragging, false)) SendEvent(dragged, &DragHandler::OnEndDrag, event);
}

void EventSystem::Navigate() {
    // The virtual mouse is moved and pressed by the same controls.
    Ref<VirtualMouse> mouse = VirtualMouse::Current();
    bool isFree = !mouse || !mouse->IsOnScreen();

    constexpr double firstPause = 0.4, nextPause = 0.12;
    static const std::vector<InputBinding> cross = Bindings({"Gamepad/Directions"});
    bool readsStick = std::exchange(hasStick, true), readsArrowKeys = std::exchange(hasArrowKeys, true);
    int step = isFree ? StepOf(readsArrowKeys ? move : cross, readsStick ? stick.Read() : Vector2()) : -1;
    // The shift key may go up before the tab key does.
    if (step >= nextControl && heldStep >= nextControl) step = heldStep;
    bool submits = isFree && IsHeld(submit), cancels = isFree && IsHeld(cancel);
    if (std::exchange(wasTyping, Input::IsTyping()) && !wasTyping) {
        // The key that has ended a text is still held.
        heldStep = step;
        isSubmitHeld = submits;
        isCancelHeld = cancels;
        nextMove = Time::UnscaledNow() + firstPause;
    }
    bool isNew = step != std::exchange(heldStep, step);
    if (step >= 0 && (isNew || Time::UnscaledNow() >= nextMove)) {
        nextMove = Time::UnscaledNow() + (isNew ? firstPause : nextPause);
        Move(step);
    }
    // A press that brings the selection back does nothing else.
    if (!std::exchange(isSubmitHeld, submits) && submits && RequireSelection() && Input::TrySubmit(selected))
        SendEvent(selected, &SubmitHandler::OnSubmit);
    if (!std::exchange(isCancelHeld, cancels) && cancels) Cancel();
    wasCleared = false;
}

bool EventSystem::RequireSelection() {
    auto canBeUsed = [](const Ref<SceneObject>& object) {
        if (!object || !object->IsActiveInHierarchy()) return false;
        Ref<Selectable> control = object->TryGetComponent<Selectable>();
        return !control || Detail::ReachOf(*control) != Detail::Reach::Never;
    };
    if (canBeUsed(selected)) return true;
    if (wasCleared) return false;
    auto former = std::find_if(formerlySelected.rbegin(), formerlySelected.rend(), canBeUsed);
    if (former != formerlySelected.rend()) {
        Choose(Detail::NearestInView(*former));
    } else if (canBeUsed(firstSelected)) {
        Choose(firstSelected);
    } else {
        std::vector<Selectable*> all = Detail::ReachableInOrder();
        auto first = std::ranges::find(all, Detail::Reach::Direct,
                                       [](const Selectable* each) { return Detail::ReachOf(*each); });
        if (first == all.end()) first = all.begin();
        if (first == all.end()) return false;
        (*first)->SelectInView();
        isGuess = true;
    }
    return false;
}

void EventSystem::Move(int step) {
    Ref<SceneObject> before = selected;
    if (step == nextControl || step == previousControl) {
        std::vector<Selectable*> all = Detail::ReachableInOrder();
        auto at = std::ranges::find(all, selected, &Selectable::GetSceneObject);
        if (at != all.end()) {
            std::size_t count = all.size();
            std::size_t place = std::size_t(at - all.begin()) + (step == nextControl ? 1 : count - 1);
            all[place % count]->SelectInView();
        }
    } else {
        SendEvent(selected, &MoveHandler::OnMove, MoveDirection(step));
    }
    // Also from one that cannot be used any more a step may lead on.
    if (selected == before) RequireSelection();
}

void EventSystem::Cancel() {
    RequireSelection();
    Ref<Transform> at = selected ? selected->GetTransform() : nullptr;
    for (; at; at = at->Parent()) {
        bool isWanted = false;
        Detail::ForEachActive<CancelHandler>(
            *at->GetSceneObject(), [&](const CancelHandler& handler) { isWanted |= handler.WantsCancel(); });
        if (!isWanted) continue;
        SendEvent(at->GetSceneObject(), &CancelHandler::OnCancel);
        return;
    }
}

}  // namespace Engine
