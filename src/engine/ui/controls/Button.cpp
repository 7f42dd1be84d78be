#include "engine/ui/controls/Button.h"

namespace Engine {

const Type<Button> Button::type{
    "Button", Selectable::type, {{"onClick", &Button::onClick}, {"Click", &Button::Click}}};

void Button::Click() {
    onClick.Run();
    clicked.Push();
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
