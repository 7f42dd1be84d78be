/*
 * Opens a link when the button on the same scene object is clicked. The URL is read at the click,
 * so later changes count.
 */
#include "app/device/OpenURLButton.h"

#include "engine/device/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Button.h"

namespace Zelk {

const Type<OpenURLButton> OpenURLButton::type{
    "Zelk::OpenURLButton", Component::type, {{"URL", &OpenURLButton::URL}}, {.needs = &Button::type}};

void OpenURLButton::OnStart() {
    GetSceneObject()->TryGetComponent<Button>()->OnClick().Subscribe(
        this, [this] { Device::Current().OpenLink(URL); });
}

}  // namespace Zelk
