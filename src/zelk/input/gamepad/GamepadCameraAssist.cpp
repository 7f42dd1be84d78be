#include "zelk/input/gamepad/GamepadCameraAssist.h"

#include "engine/scene/SceneObject.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"

namespace Zelk {

using ActiveType = InputActionWithHelp::ActiveType;
using ControllType = InputActionWithHelp::ControllType;

static constexpr float leastStick = 0.01f;

const Type<GamepadCameraAssist> GamepadCameraAssist::type{"Zelk::GamepadCameraAssist", Component::type};
const Type<GamepadTranslateScaleCameraAssist> GamepadTranslateScaleCameraAssist::type{
    "Zelk::GamepadTranslateScaleCameraAssist", GamepadCameraAssist::type};
const Type<GamepadMapCameraAssist> GamepadMapCameraAssist::type{"Zelk::GamepadMapCameraAssist",
                                                                GamepadCameraAssist::type};
const Type<GamepadLookAroundCameraAssist> GamepadLookAroundCameraAssist::type{
    "Zelk::GamepadLookAroundCameraAssist", GamepadCameraAssist::type};
const Type<GamepadLookAroundMoveCameraAssist> GamepadLookAroundMoveCameraAssist::type{
    "Zelk::GamepadLookAroundMoveCameraAssist", GamepadCameraAssist::type};

Ref<InputActionWithHelp> GamepadCameraAssist::AddAction(std::string_view key, std::string_view text) {
    return GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(key, text);
}

Ref<InputActionWithHelp> GamepadCameraAssist::AddTranslate() {
    return AddAction("CameraTranslate", "カメラ移動");
}
Ref<InputActionWithHelp> GamepadTranslateScaleCameraAssist::AddTranslate() {
    return AddAction("Move", "カメラ移動");
}
Ref<InputActionWithHelp> GamepadLookAroundMoveCameraAssist::AddTranslate() {
    return GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(
        "CameraTranslate", "カメラ移動", ActiveType::Default, ControllType::Both);
}

void GamepadCameraAssist::OnCreate() {
    if (sticks != Sticks::Translation) rotate = AddAction("CameraRotate", "カメラ回転");
    if (sticks != Sticks::Rotation) translate = AddTranslate();
    bool isFlat = sticks == Sticks::Translation;
    zoomIn = AddAction("CameraZoomIn", isFlat ? "拡大" : "カメラズームイン");
    zoomOut = AddAction("CameraZoomOut", isFlat ? "縮小" : "カメラズームアウト");
}

void GamepadCameraAssist::OnUpdate() {
    if (!isOn) return;
    TellRotation();
    TellTranslation(leastStick);
    TellZoom();
}

void GamepadCameraAssist::TellRotation() {
    if (!rotate) return;
    if (Vector2 stick = rotate->ReadValue2(); Length(stick) >= leastStick) rotation.Push(stick);
}

void GamepadCameraAssist::TellTranslation(float least) {
    if (!translate) return;
    if (Vector2 stick = translate->ReadValue2(); Length(stick) >= least) translation.Push(stick);
}

void GamepadCameraAssist::TellZoom() {
    constexpr float least = 0.0001f;
    if (float value = zoomIn->ReadValue(); value >= least) zoom.Push(-value);
    if (float value = zoomOut->ReadValue(); value >= least) zoom.Push(value);
}

void GamepadLookAroundMoveCameraAssist::OnCreate() {
    GamepadCameraAssist::OnCreate();
    jump = GetSceneObject()->AddComponent<InputActionWithHelp>()->Setup(
        "Jump", "ジャンプ", ActiveType::Default, ControllType::Both);
}

void GamepadLookAroundMoveCameraAssist::OnUpdate() {
    if (!isOn) return;
    TellRotation();
    TellZoom();
    TellTranslation(0);
    if (jumpEnabled && jump->WasPressedThisFrame()) sjump.Push();
}

}  // namespace Zelk
