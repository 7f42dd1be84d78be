/*
 * Opens the saved address when the button on the same object is clicked.
 */
#include "zelk/app/device/OpenURLButton.h"

#include "engine/device/Device.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

namespace Zelk {

const Type<OpenURLButton> OpenURLButton::type{
    "Zelk::OpenURLButton", Component::type, {{"URL", &OpenURLButton::URL}}, {.needs = &Button::type}};

void OpenURLButton::OnStart() {
    // URL is read at the click, so a later change still counts.
    UISimpleButtonExt::OnClick(this).Subscribe(this, [this] { Device::Current().OpenLink(URL); });
}

}  // namespace Zelk
