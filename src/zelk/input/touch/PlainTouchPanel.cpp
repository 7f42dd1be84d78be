/*
 * Updates the touch state before calling the optional callback, so that the callback already reads
 * the new values; a release leaves DragValue to the late update.
 */
#include "zelk/input/touch/PlainTouchPanel.h"

#include "engine/ui/events/PointerEvent.h"

using namespace Engine;

const Type<TouchPanel> TouchPanel::type{"TouchPanel", Component::type};

void TouchPanel::OnPointerDown(PointerEvent& event) {
    IsTouching = true;
    DragValue = {};
    if (down) down(event);
}

void TouchPanel::OnPointerUp(PointerEvent& event) {
    IsTouching = false;
    if (up) up(event);
}

void TouchPanel::OnDrag(PointerEvent& event) {
    IsTouching = true;
    DragValue = event.delta;
    if (drag) drag(event);
}
