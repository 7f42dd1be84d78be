#pragma once

#include <optional>

#include "engine/ui/UiComponent.h"
#include "engine/ui/events/Handlers.h"

namespace Engine {

/// A stick on the screen, for a thumb: its knob goes wherever the finger that has pressed it is, as far as
/// the rectangle reaches, and comes back when that lets go. A finger that was put there while something
/// covered the stick has it as soon as that is gone.
class Joystick final : public UiComponent, public PressHandler, public DragHandler, public HoverHandler {
public:
    static const Type<Joystick> type;

    /// To the right and up, at most 1 long. Zero while nobody holds it.
    Vector2 Direction() const { return direction; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDragPossible(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override { OnPointerUp(event); }
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent&) override {}

private:
    void OnDisable() override { Release(); }
    void Follow(const PointerEvent& event);
    void Release();
    void Show(Vector2 place);

    // Saved.
    /// In the middle of the stick.
    Ref<RectTransform> knob;

    // This run only.
    std::optional<int> finger;
    Vector2 direction;
};

}  // namespace Engine
