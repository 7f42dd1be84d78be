#include "engine/ui/controls/Button.h"

namespace Engine {

const Type<Button> Button::type{
    "Button", Selectable::type, {{"onClick", &Button::onClick}, {"Click", &Button::Click}}};

void Button::Click() {
    // First, since those called here may lead to another screen, which ends whoever listens.
    clicked.Push();
    onClick.Run();
}

void Button::OnPointerClick(PointerEvent&) {
    if (IsInteractable()) Click();
}

void Button::OnSubmit() {
    if (!IsInteractable()) return;
    Flash();
    Click();
}

}  // namespace Engine
