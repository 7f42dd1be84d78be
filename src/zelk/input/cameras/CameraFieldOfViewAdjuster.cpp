/*
 * Sets the camera's field of view in each update from the screen's aspect, along the line through
 * two saved shapes. For an orthographic camera the result is a size, multiplied by the zoom that
 * others have applied, which is read off from the change since the size written last.
 */
#include "zelk/input/cameras/CameraFieldOfViewAdjuster.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/ScreenResolutionManager.h"

namespace Zelk {

const Type<CameraFieldOfViewAdjuster> CameraFieldOfViewAdjuster::type{
    "Zelk::CameraFieldOfViewAdjuster",
    Component::type,
    {{"width0", &CameraFieldOfViewAdjuster::width0},
     {"height0", &CameraFieldOfViewAdjuster::height0},
     {"fieldOfView0", &CameraFieldOfViewAdjuster::fieldOfView0},
     {"width1", &CameraFieldOfViewAdjuster::width1},
     {"height1", &CameraFieldOfViewAdjuster::height1},
     {"fieldOfView1", &CameraFieldOfViewAdjuster::fieldOfView1}},
    {.needs = &Camera::type}};

void CameraFieldOfViewAdjuster::OnStart() {
    originalOrthographicSize = GetSceneObject()->GetComponent<Camera>().orthographicSize;
}

float CameraFieldOfViewAdjuster::ValueFor(float aspect) const {
    float aspect0 = width0 / height0, aspect1 = width1 / height1;
    if (aspect0 == aspect1) return fieldOfView0;
    // With the default values a square screen gets 60 + (1 - 1.778) * 30 / (0.5625 - 1.778) =
    // 79.2; the line goes on beyond both shapes.
    return fieldOfView0 + (aspect - aspect0) * (fieldOfView1 - fieldOfView0) / (aspect1 - aspect0);
}

void CameraFieldOfViewAdjuster::OnUpdate() {
    Camera& camera = GetSceneObject()->GetComponent<Camera>();
    float value = ValueFor(ScreenResolutionManager::GameSize().AspectWH());
    if (!camera.isOrthographic) {
        camera.fieldOfView = value;
        return;
    }
    // A size doubled by others since the last update doubles scale, which then stays.
    if (camera.orthographicSize != originalOrthographicSize)
        scale *= camera.orthographicSize / originalOrthographicSize;
    camera.orthographicSize = originalOrthographicSize = value * scale;
}

}  // namespace Zelk
