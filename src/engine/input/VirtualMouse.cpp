/*
 * Makes a single touch for PointerSource out of what a gamepad or code does with the virtual
 * mouse. BeginFrame() moves the mouse, compares its button with the frame before and leads the
 * touch from Began to Ended or Cancelled. The current mouse, the button's last state and the touch
 * belong to no single component, so they outlast a change of mouse.
 */
#include "engine/input/VirtualMouse.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/input/Touch.h"

namespace Engine {
namespace {

Ref<VirtualMouse> current;
bool wasHeld = false;
std::optional<Touch> touch;

}  // namespace

const Type<VirtualMouse> VirtualMouse::type{"VirtualMouse",
                                            Component::type,
                                            {
                                                {"move", &VirtualMouse::move},
                                                {"press", &VirtualMouse::press},
                                                {"pixelsPerSecond", &VirtualMouse::pixelsPerSecond},
                                            }};

Ref<VirtualMouse> VirtualMouse::Current() { return current; }

void VirtualMouse::OnEnable() { current = this; }

void VirtualMouse::OnDisable() {
    // One that has been replaced by a later one must not remove its successor.
    if (current == this) current = nullptr;
}

bool VirtualMouse::IsOnScreen() const {
    PixelSize size = Device::Current().ScreenSize();
    return Rect{0, 0, float(size.width), float(size.height)}.Contains(position);
}

void VirtualMouse::Move() {
    PixelSize size = Device::Current().ScreenSize();
    // With the stick at 1 and 800 pixels per second, a frame of 0.02 seconds moves it by 16
    // pixels.
    position += move.Read() * (pixelsPerSecond * Time::UnscaledDelta());
    // BeginFrame() calls this only for a mouse on the screen; the limits would pull a parked one
    // in.
    position = {std::clamp(position.x, 0.0f, float(size.width - 1)),
                std::clamp(position.y, 0.0f, float(size.height - 1))};
}

void VirtualMouse::BeginFrame() {
    Ref<VirtualMouse> mouse = current;
    bool isThere = mouse && mouse->IsOnScreen();
    if (isThere) mouse->Move();
    bool isHeld = mouse && (mouse->isHeldByCode || Length(mouse->press.Read()) >= 0.5f);
    // What was held before it came to the screen is no press.
    bool isPress = !std::exchange(wasHeld, isHeld) && isHeld;

    // A touch that is over has been visible for one frame by now, and a new press may follow at
    // once.
    if (touch && touch->IsOver()) touch.reset();
    if (!touch) {
        if (isThere && isPress)
            touch = {Touch::virtualMouse, TouchPhase::Began, mouse->position, {}, Time::UnscaledNow()};
    } else if (!isThere) {
        // The mouse was parked or disabled during the press, so the touch ends where it last was.
        touch->phase = TouchPhase::Cancelled;
        touch->delta = {};
    } else {
        touch->delta = mouse->position - touch->position;
        touch->position = mouse->position;
        touch->phase = !isHeld                     ? TouchPhase::Ended
                       : touch->delta == Vector2() ? TouchPhase::Stationary
                                                   : TouchPhase::Moved;
    }
}

void VirtualMouse::Reset() {
    wasHeld = false;
    touch.reset();
}

const Touch* VirtualMouse::TryGetTouch() { return touch ? &*touch : nullptr; }

}  // namespace Engine
