/*
 * Takes pose and lens from a real or a virtual camera, puts them back onto a real one, and
 * computes rays from the stored values alone. A ray therefore still fits the moment of the copy
 * after the camera has moved on.
 */
#include "zelk/input/touch/CameraStateData.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"

namespace Zelk {

void CameraStateData::CopyFrom(Camera& camera) {
    position = camera.GetTransform()->Position();
    rotation = camera.GetTransform()->Rotation();
    orthographic = camera.isOrthographic;
    orthographicSize = orthographic ? camera.orthographicSize : camera.fieldOfView;
    aspect = camera.Aspect();
    cam = &camera;
}

void CameraStateData::CopyFrom(const VirtualCamera& camera) {
    position = camera.GetTransform()->Position();
    rotation = camera.GetTransform()->Rotation();
    orthographic = camera.lens.isOrthographic;
    orthographicSize = orthographic ? camera.lens.orthographicSize : camera.lens.fieldOfView;
    aspect = CameraBrain::PictureAspect();
}

void CameraStateData::CopyTo(Camera& camera) const {
    camera.GetTransform()->SetPose(position, rotation);
    camera.isOrthographic = orthographic;
    (orthographic ? camera.orthographicSize : camera.fieldOfView) = orthographicSize;
}

Ray CameraStateData::ViewportPointToRay(ViewportPoint point) const {
    // Turns 0 to 1 into -1 to 1 and widens x by the aspect: the right edge at 16:9 becomes 1.78.
    Vector2 fromCentre = (point.vpos * 2 - Vector2{1, 1}) * Vector2{aspect, 1};
    if (orthographic) {
        Vector2 place = fromCentre * orthographicSize;
        return {position + rotation * Vector3{place.x, place.y, 0}, rotation * Vector3::Forward()};
    }
    // Half the vertical angle reaches the upper edge: 60 degrees give a slope of tan 30, about
    // 0.58.
    Vector2 slope = fromCentre * std::tan(Radians(orthographicSize / 2));
    return {position, rotation * Normalized(Vector3{slope.x, slope.y, 1})};
}

}  // namespace Zelk
