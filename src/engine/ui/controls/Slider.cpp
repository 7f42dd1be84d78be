/*
 * Turns the place of a finger, or steps from gamepad and keys, into a number and moves the anchors
 * of fill and knob to match. Follow and OnMove both end in Set, which clamps, rounds, shows and
 * only then tells. The finger that comes down first owns the slider until it is lifted or the
 * slider is disabled.
 */
#include "engine/ui/controls/Slider.h"

#include <algorithm>
#include <cmath>

#include "engine/scene/RectTransform.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/PointerEvent.h"

namespace Engine {

const Type<Slider> Slider::type{"Slider",
                                Selectable::type,
                                {{"minimum", &Slider::minimum},
                                 {"maximum", &Slider::maximum},
                                 {"value", &Slider::value},
                                 {"isWhole", &Slider::isWhole},
                                 {"fill", &Slider::fill},
                                 {"knob", &Slider::knob},
                                 {"onChanged", &Slider::onChanged}}};

void Slider::SetLimits(float newMinimum, float newMaximum) {
    minimum = newMinimum;
    maximum = newMaximum;
    // Tells subscribers if the new limits change the value. If they do not, Set returns early, yet
    // the share is another one, so Show follows: 5 is half of 0 to 10 but a quarter of 0 to 20.
    SetValue(value);
    Show();
}

// Equal limits would divide by zero. Reversed ones work: 7 between 10 and 0 gives -3 / -10 = 0.3.
float Slider::Share() const { return maximum == minimum ? 0 : (value - minimum) / (maximum - minimum); }

void Slider::OnPointerDown(PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!finger) finger = event.pointer;
    // The value jumps to the finger at once, before any drag.
    OnDrag(event);
}

void Slider::OnPointerUp(PointerEvent& event) {
    Selectable::OnPointerUp(event);
    if (event.pointer == finger) finger.reset();
}

void Slider::OnDragPossible(PointerEvent& event) {
    // It follows the smallest movement.
    event.isDragging = true;
}

void Slider::OnDrag(PointerEvent& event) {
    if (event.pointer == finger) Follow(event);
}

void Slider::OnMove(MoveDirection direction) {
    bool isAlong = direction == MoveDirection::Left || direction == MoveDirection::Right;
    if (!isAlong || !IsInteractable()) return Selectable::OnMove(direction);
    RevealSelection();
    float step = isWhole ? 1 : (maximum - minimum) / 20;
    SetValue(value + (direction == MoveDirection::Right ? step : -step));
}

void Slider::OnEnable() {
    Selectable::OnEnable();
    Show();
}

void Slider::OnDisable() {
    Selectable::OnDisable();
    finger.reset();
}

void Slider::Set(float newValue, bool tells) {
    // The limits may stand in either order, and then the slider runs the other way.
    newValue = std::clamp(newValue, std::min(minimum, maximum), std::max(minimum, maximum));
    if (isWhole) newValue = std::nearbyint(newValue);
    // Setting the same value again is silent.
    if (newValue == value) return;
    value = newValue;
    Show();
    if (!tells) return;
    onChanged.Run();
    changed.Push(value);
}

void Slider::Show() {
    float share = Clamp01(Share());
    if (fill) fill->SetAnchorMax({share, fill->AnchorMax().y});
    if (!knob) return;
    knob->SetAnchorMin({share, knob->AnchorMin().y});
    knob->SetAnchorMax({share, knob->AnchorMax().y});
}

void Slider::Follow(const PointerEvent& event) {
    if (!IsInteractable()) return;
    auto* way = knob ? dynamic_cast<RectTransform*>(knob->Parent().Get()) : &GetRect();
    Vector2 point;
    if (!way || way->Size().x <= 0 || !TryScreenToLocal(*way, event.position, event.pressCamera, point))
        return;
    // Local coordinates start at the pivot, so the left edge is taken off. On a way 200 wide that
    // begins at -100, a point at 50 gives 150 / 200 = 0.75.
    float share = (point.x - way->Rect().x) / way->Size().x;
    SetValue(Mix(minimum, maximum, Clamp01(share)));
}

}  // namespace Engine
