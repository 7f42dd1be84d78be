/*
 * Derives a pinch from two single touches, frame by frame. MakePinchData moves the centre,
 * distance and angle into the prev fields, then computes new ones from the smoothed finger
 * positions; the deltas and ScaleFactor compare the two sets. It also rebuilds centerData, so that
 * the middle can be read like a single finger.
 */
#include "zelk/input/touch/PinchEventData.h"

#include "engine/base/Time.h"
#include "engine/cameras/CameraState.h"
#include "engine/rendering/Camera.h"

namespace Zelk {

float PinchEventData::CenterDelta() const {
    if (!fingerData[0]) return 0;
    const Ref<Camera>& camera = fingerData[0]->ownCamera;
    return Distance(pinchCenter.ToScreen(camera, ScreenUnit::Pixel),
                    prevPinchCenter.ToScreen(camera, ScreenUnit::Pixel));
}

float PinchEventData::RotationDelta() const { return TurnBetween(prevPinchRotation, pinchRotation); }

float PinchEventData::Scale(float value, float min, float max, float scale) const {
    // With value 10, scale 0.5 and a ScaleFactor of 1.2 this is 10 * (1 + 0.5 * 0.2) = 11, before
    // the limits apply.
    return std::clamp(value * (1 + Clamp01(scale) * (ScaleFactor() - 1)), min, max);
}

void PinchEventData::MakePinchData(const TouchEventData& a, const TouchEventData& b,
                                   const Ref<Camera>& camera, bool first) {
    fingerData[0] = &a;
    fingerData[1] = &b;
    prevPinchCenter = pinchCenter;
    prevPinchDistance = pinchDistance;
    prevPinchRotation = pinchRotation;

    Vector2 p0 = a.GetScreenPositionSmooth(), p1 = b.GetScreenPositionSmooth();
    pinchCenter = ViewportPoint::FromScreen(camera, ScreenUnit::Pixel, (p0 + p1) / 2);
    // The lower bound keeps ScaleFactor from dividing by zero when the fingers meet.
    pinchDistance =
        std::max(Distance(p0, p1), ScreenUnitExt::Convert(0.5f, ScreenUnit::CM, ScreenUnit::Pixel));
    pinchRotation = Degrees(std::atan2(p0.y - p1.y, p0.x - p1.x));
    // With both sets equal, ScaleFactor is 1 and the deltas are 0, instead of measuring against an
    // earlier pinch.
    if (first) {
        prevPinchCenter = pinchCenter;
        prevPinchDistance = pinchDistance;
        prevPinchRotation = pinchRotation;
        centerMoveCount = 0;
    } else if (CenterDelta() > AbsScaleDelta()) {
        // Renewed while the centre moves further than the distance changes; otherwise it runs
        // down, so a short pause does not end the swipe.
        centerMoveCount = 0.3f;
    } else {
        centerMoveCount = std::max(centerMoveCount - Time::Delta(), 0.f);
    }
    MakeCenterData(a, b);
    if (!first) return;
    // It begins to drag.
    centerData.dragPosition = centerData.GetInternalData().pos;
    centerData.dragCameraState = centerData.GetInternalData().cameraState;
}

void PinchEventData::MakeCenterData(const TouchEventData& a, const TouchEventData& b) {
    auto middle = [](ViewportPoint p, ViewportPoint q) { return ViewportPoint{(p.vpos + q.vpos) / 2}; };
    centerData.ownCamera = a.ownCamera;
    centerData.downPosition = middle(a.downPosition, b.downPosition);
    centerData.downCameraState = a.downCameraState;
    centerData.pointerId = -1;
    centerData.current = 0;
    constexpr int size = TouchEventData::BufferSize;
    for (int n = 0; n < size; n++) {
        const auto &first = a.GetInternalData(n), &second = b.GetInternalData(n);
        // As current is 0, GetInternalData(n) reads slot (size - n) % size: n = 0 is slot 0, n = 1
        // the last one.
        centerData.samples[(size - n) % size] = {
            middle(first.pos, second.pos), (first.time + second.time) / 2, first.cameraState, Time::Frame()};
    }
    centerData.finger = true;
    centerData.dragging = a.dragging || b.dragging;
    centerData.distanceCMSum = (a.distanceCMSum + b.distanceCMSum) / 2;
    centerData.beginTime = (a.beginTime + b.beginTime) / 2;
}

void PinchEventData::ApplyCameraScale2D(Camera& camera) const {
    if (!fingerData[0]) return;
    // Both points are taken before the camera changes, since the rays depend on its position and
    // size.
    auto touched = fingerData[0]->Calc(camera.ViewportToRay(prevPinchCenter.vpos), {});
    auto now = fingerData[0]->Calc(camera.ViewportToRay(pinchCenter.vpos), {});
    if (!touched || !now) return;
    Vector3 position = camera.GetTransform()->Position() + *touched - *now;
    // Zooms about the touched point: a camera 10 units from it with a factor of 0.8 moves 2
    // closer, to 8.
    Vector2 fromTouched = (position - *touched).Xy() * (1 - ScaleFactor());
    camera.GetTransform()->SetPosition(position - Vector3{fromTouched.x, fromTouched.y, 0});
    camera.orthographicSize *= ScaleFactor();
}

}  // namespace Zelk
