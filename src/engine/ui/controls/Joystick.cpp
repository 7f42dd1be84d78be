/*
 * Turns the place of one finger into a direction and moves the knob along. The first finger that
 * presses owns the stick until Release, and events of others are ignored. Release also runs when
 * the component is disabled, so no direction stays behind.
 */
#include "engine/ui/controls/Joystick.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/PointerEvent.h"

namespace Engine {

const Type<Joystick> Joystick::type{"Joystick", UiComponent::type, {{"knob", &Joystick::knob}}};

void Joystick::OnPointerDown(PointerEvent& event) {
    if (finger) return;
    finger = event.pointer;
    Follow(event);
}

void Joystick::OnPointerUp(PointerEvent& event) {
    if (event.pointer == finger) Release();
}

void Joystick::OnDragPossible(PointerEvent& event) {
    // It follows the smallest movement.
    event.isDragging = true;
}

void Joystick::OnDrag(PointerEvent& event) {
    if (event.pointer == finger) Follow(event);
}

void Joystick::OnPointerEnter(PointerEvent& event) {
    Vector2 start;
    bool wasMeant = event.pressed && !event.dragged &&
                    TryScreenToLocal(GetRect(), event.pressPosition, event.camera, start) &&
                    GetRect().Rect().Contains(start);
    if (finger || !wasMeant) return;
    // Claims the drag for this object. The camera must be set before OnPointerDown, since Follow
    // converts with it.
    event.dragged = GetSceneObject();
    event.pressCamera = event.camera;
    event.isDragging = true;
    OnPointerDown(event);
}

void Joystick::Follow(const PointerEvent& event) {
    Vector2 point;
    if (!TryScreenToLocal(GetRect(), event.position, event.pressCamera, point)) return;
    Vector2 size = GetRect().Size();
    float reach = std::min(size.x, size.y) / 2;
    // Keeps the knob inside: 200 wide with a knob of 80 leaves a reach of 60.
    if (knob) reach -= knob->Size().x / 2;
    if (reach <= 0) return;

    Vector2 place = (point - GetRect().Rect().Center()) / reach;
    float length = Length(place);
    place = place / std::max(length, 1.f);
    // A thumb that rests does so near the middle, not on it.
    constexpr float rest = 0.12f;
    // Strength starts at zero at the rim of the rest zone, without a jump: a length of 0.56 gives
    // 0.44 / 0.88 = 0.5.
    float strength = Clamp01((length - rest) / (1 - rest));
    direction = Normalized(place) * strength;
    Show(place * reach);
}

void Joystick::Release() {
    finger.reset();
    direction = {};
    Show({});
}

void Joystick::Show(Vector2 place) {
    if (knob) knob->SetAnchoredPosition(place);
}

}  // namespace Engine
