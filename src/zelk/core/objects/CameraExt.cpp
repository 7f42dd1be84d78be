/*
 * Converts points of the picture to points in the world, and sets a camera's projection. Both
 * conversions to the plane z = 0 share one ray test.
 */
#include "zelk/core/objects/CameraExt.h"

#include <cmath>

#include "engine/rendering/Camera.h"

namespace Zelk::CameraExt {

namespace {

Vector3 RaycastZeroZPlane(const Ray& ray) {
    float distance = 0;
    return Plane{Vector3::Forward()}.Raycast(ray, distance) ? ray.At(distance) : Vector3();
}

}  // namespace

Vector3 ScreenToWorldPoint(const Camera& camera, Vector2 pos) {
    return camera.ScreenToWorld({pos.x, pos.y, camera.nearClip});
}

Vector3 ScreenToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos) {
    return RaycastZeroZPlane(camera.ScreenToRay(pos));
}

Vector3 ViewportToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos) {
    return RaycastZeroZPlane(camera.ViewportToRay(pos));
}

// Copies just the setting that the source's kind of projection uses; the other one keeps its value
// in the target.
void CopyCameraProjectionFrom(Camera& camera, const Camera& from) {
    camera.isOrthographic = from.isOrthographic;
    if (from.isOrthographic)
        camera.orthographicSize = from.orthographicSize;
    else
        camera.fieldOfView = from.fieldOfView;
}

void SetOrthographicSize(Camera& camera, float size) {
    if (camera.isOrthographic)
        camera.orthographicSize = size;
    else
        camera.fieldOfView = 2 * Degrees(std::atan2(size, std::abs(camera.GetTransform()->Position().z)));
}

}  // namespace Zelk::CameraExt
