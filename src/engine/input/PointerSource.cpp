/*
 * Puts the virtual mouse in among the pointers that Input knows, so that a UI reads them through
 * one object. Current() gives the usual source until Replace() sets another.
 */
#include "engine/input/PointerSource.h"

#include "engine/input/Input.h"
#include "engine/input/VirtualMouse.h"

namespace Engine {
namespace {

PointerSource usual;
PointerSource* current = &usual;

}  // namespace

PointerSource& PointerSource::Current() { return *current; }
void PointerSource::Replace(PointerSource* source) { current = source ? source : &usual; }

std::span<const Touch> PointerSource::Touches() const {
    const Touch* another = VirtualMouse::TryGetTouch();
    if (!another) return Input::Touches();
    static std::vector<Touch> all;
    // The returned span points into this static list, so the next call that finds a virtual touch
    // overwrites it.
    all.assign(Input::Touches().begin(), Input::Touches().end());
    all.push_back(*another);
    return all;
}

Vector2 PointerSource::MousePosition() const {
    Ref<VirtualMouse> mouse = VirtualMouse::Current();
    return mouse && mouse->IsOnScreen() ? mouse->Position() : Input::MousePosition();
}

bool PointerSource::IsHeld(MouseButton button) const {
    // The virtual mouse has a left button only. In the last frame of its touch it counts as
    // released and no longer as held.
    const Touch* touch = button == MouseButton::Left ? VirtualMouse::TryGetTouch() : nullptr;
    return Input::IsHeld(button) || (touch && !touch->IsOver());
}

bool PointerSource::WasPressed(MouseButton button) const {
    const Touch* touch = button == MouseButton::Left ? VirtualMouse::TryGetTouch() : nullptr;
    return Input::WasPressed(button) || (touch && touch->phase == TouchPhase::Began);
}

bool PointerSource::WasReleased(MouseButton button) const {
    const Touch* touch = button == MouseButton::Left ? VirtualMouse::TryGetTouch() : nullptr;
    return Input::WasReleased(button) || (touch && touch->IsOver());
}

Vector2 PointerSource::Wheel() const { return Input::Wheel(); }

}  // namespace Engine
