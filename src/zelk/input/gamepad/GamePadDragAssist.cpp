#include "zelk/input/gamepad/GamePadDragAssist.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/SendEvent.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/gamepad/CursorToSelectable.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

namespace Zelk {

const Type<GamePadDragAssist> GamePadDragAssist::type{"Zelk::GamePadDragAssist", Component::type};

const Ref<GamePadDragAssist>& GamePadDragAssist::Instance() {
    return SingletonUtil::Require<GamePadDragAssist>();
}

void GamePadDragAssist::OnCreate() {
    auto add = [this](std::string_view key, std::string_view text) {
        return GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(key, text);
    };
    ok = add("Submit", "配置");
    cancel = add("Cancel", "キャンセル");
    move = add("CameraTranslate", "パーツ移動");
}

void GamePadDragAssist::StartDragParts(const Ref<SceneObject>& newElement,
                                       Function<void(PointerEvent&)> cancelled) {
    element = newElement;
    cancelCallback = std::move(cancelled);
    data = {};
    data.pointer = pointerId;
    data.position = data.pressPosition = CursorToSelectable::GetScreenCoordinatesCenter(element);
    SendEvent(element, &PressHandler::OnPointerDown, data);

    // Out of the tray, which lies along the lower edge.
    PixelSize screen = Device::Current().ScreenSize();
    Vector2 start{float(screen.width / 2), float(screen.height / 2 - 100)};
    if (fixedDragMode) start = InputMonitor::Instance()->GetVirtualCameraPointer();
    data.delta = start - data.position;
    data.position = start;
    // The first one tells that this is a drag, the second where to.
    for (int i = 0; i < 2; i++) SendEvent(element, &DragHandler::OnDrag, data);
    skip = true;
}

void GamePadDragAssist::OnUpdate() {
    // The press that has begun the drag does not end it.
    if (!element || std::exchange(skip, false)) return;
    if (ok->WasPressedThisFrame(true)) {
        SendEvent(element, &PressHandler::OnPointerUp, data);
        return;
    }
    if (cancel->WasPressedThisFrame(true)) {
        if (cancelCallback) cancelCallback(data);
        return;
    }
    constexpr float pixelsPerSecond = 800;
    Vector2 before = data.position;
    data.position = fixedDragMode ? InputMonitor::Instance()->GetVirtualCameraPointer()
                                  : before + move->ReadValue2() * (pixelsPerSecond * Time::Delta());
    PixelSize screen = Device::Current().ScreenSize();
    data.position = {std::clamp(data.position.x, 0.f, float(screen.width)),
                     std::clamp(data.position.y, 0.f, float(screen.height))};
    data.delta = data.position - before;
    SendEvent(element, &DragHandler::OnDrag, data);
}

}  // namespace Zelk
