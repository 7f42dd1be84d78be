#include "zelk/input/cameras/TranslateScaleCameraState.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

TranslateScaleCameraState& TranslateScaleCameraState::InitializeSettings() {
    settings = {};
    return *this;
}
TranslateScaleCameraState& TranslateScaleCameraState::SetResetTransform(bool resets) {
    resetTransformSetting = resets;
    return *this;
}
TranslateScaleCameraState& TranslateScaleCameraState::SetBasePoint(Vector3 point) {
    settings.basePoint = point;
    return *this;
}
TranslateScaleCameraState& TranslateScaleCameraState::SetScaleLimit(float min, float max) {
    settings.limitMin = min;
    settings.limitMax = max;
    return *this;
}
TranslateScaleCameraState& TranslateScaleCameraState::SetTranslateLimit(float x, float y) {
    settings.limit = {x, y};
    return *this;
}
TranslateScaleCameraState& TranslateScaleCameraState::SetTranslateSpeed(float speed) {
    settings.translateSpeed = speed;
    return *this;
}

void TranslateScaleCameraState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });
    Wrap(ScreenTouchPanel::Instance()->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) {
        if (Camera()) Pinch(pinch);
    });
    const Ref<GamepadTranslateScaleCameraAssist>& gamepad = Parent()->gamepadTranslateScaleCameraAssist;
    auto isOn = [this](const auto&...) { return Enabled() && Parent()->enableGamepad && Camera(); };
    Wrap(gamepad->OnMove(), isOn).Subscribe(this, [this](Vector2 stick) {
        Translate(stick * Time::Delta());
    });
    Wrap(gamepad->OnZoom(), isOn).Subscribe(this, [this](float zoom) { Scale(1 + zoom * Time::Delta()); });
}

void TranslateScaleCameraState::Begin() {
    Parent()->gamepadTranslateScaleCameraAssist->SetEnable(true);
    cameraAddPos = {};
    if (!RememberCamera()) return;
    const Ref<VirtualCamera>& camera = Camera();
    camera->lookAt = nullptr;
    auto zoom = RequireComponent<KinomaFollowZoom2>(camera);
    zoom->EnableSize = false;
    zoom->ResetZoom();
    cameraPos = camera->GetTransform()->Position();
}

void TranslateScaleCameraState::End() {
    Parent()->gamepadTranslateScaleCameraAssist->SetEnable(false);
    ReleaseCamera(resetTransformSetting);
}

void TranslateScaleCameraState::Pinch(const PinchEventData& pinch) {
    Vector2 way = pinch.centerData.GetScreenDelta(ScreenUnit::CM);
    if (std::abs(pinch.ScaleFactor() - 1) * 5 > std::abs(way.x) + std::abs(way.y))
        Scale(pinch.ScaleFactor());
    else
        Translate(way * 0.2f);
    TellOperating();
}

void TranslateScaleCameraState::Translate(Vector2 way) {
    cameraAddPos -= way * (Parent()->GetFollowZoomScale() * settings.translateSpeed);
    for (int axis = 0; axis < 2; axis++)
        if (float limit = settings.limit[axis]; limit > 0)
            cameraAddPos[axis] = std::clamp(cameraAddPos[axis], -limit, limit);
    const Ref<Transform>& place = Camera()->GetTransform();
    place->SetPosition(cameraPos + place->Right() * cameraAddPos.x + place->Up() * cameraAddPos.y);
}

void TranslateScaleCameraState::Scale(float factor) {
    Parent()->MultFollowZoomScale(factor);
    float scale = Parent()->GetFollowZoomScale();
    if (settings.limitMin > 0) scale = std::max(scale, settings.limitMin);
    if (settings.limitMax > 0) scale = std::min(scale, settings.limitMax);
    Parent()->SetFollowZoomScale(scale);
}

}  // namespace Zelk
