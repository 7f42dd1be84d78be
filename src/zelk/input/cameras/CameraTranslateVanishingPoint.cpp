/*
 * Shifts the near window of a perspective camera sideways in each late update, so that what lies
 * straight ahead appears beside the middle of the picture while the camera keeps its direction.
 */
#include "zelk/input/cameras/CameraTranslateVanishingPoint.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<CameraTranslateVanishingPoint> CameraTranslateVanishingPoint::type{
    "Zelk::CameraTranslateVanishingPoint",
    Component::type,
    {{"offsetX", &CameraTranslateVanishingPoint::offsetX, Limits{-0.05, 0.05}}},
    {.needs = &Camera::type}};

void CameraTranslateVanishingPoint::OnLateUpdate() {
    SetVanishingPoint({offsetX, 0}, GetSceneObject()->GetComponent<Camera>());
}

void CameraTranslateVanishingPoint::SetVanishingPoint(Vector2 offset, Camera& camera) {
    // The size of the window is read back from the camera's usual projection, so this comes before
    // the shifted one is set.
    camera.ResetProjection();
    const Matrix4x4& usual = camera.Projection();
    float near = camera.nearClip;
    Vector2 size{2 * near / usual.columns[0].x, 2 * near / usual.columns[1].y};
    // The window goes against the offset: 0.4 wide and shifted by 0.05 it spans -0.25 to 0.15, and
    // the point straight ahead lies 0.05 right of its middle.
    Vector2 low = -size / 2 - offset, high = low + size;
    camera.SetProjection(PerspectiveOffCenter(low.x, high.x, low.y, high.y, near, camera.farClip));
}

Matrix4x4 CameraTranslateVanishingPoint::PerspectiveOffCenter(float left, float right, float bottom,
                                                              float top, float near, float far) {
    float width = right - left, height = top - bottom, depth = far - near;
    return {{{2 * near / width, 0, 0, 0},
             {0, 2 * near / height, 0, 0},
             {-(right + left) / width, -(top + bottom) / height, (far + near) / depth, 1},
             {0, 0, -2 * far * near / depth, 0}}};
}

}  // namespace Zelk
