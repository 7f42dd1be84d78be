/*
 * Ties a canvas to the main camera and places it just inside one end of the camera's range. The
 * component repeats this at every late update, so it picks up a main camera that appears or
 * changes later. SetCanvas is static and also works for canvases without this component.
 */
#include "zelk/ui/layers/ScreenSpaceCameraCanvas.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/ui/layers/CanvasManagerBase.h"

namespace Zelk {

const Type<ScreenSpaceCameraCanvas> ScreenSpaceCameraCanvas::type{
    "Zelk::ScreenSpaceCameraCanvas",
    Component::type,
    {{"order", &ScreenSpaceCameraCanvas::order}},
    {.needs = &Canvas::type}};

void ScreenSpaceCameraCanvas::SetCanvas(const Ref<Canvas>& canvas, int order) {
    const Ref<Camera>& camera = CameraHolder::Main();
    if (!camera || !canvas) return;
    canvas->SetWorldCamera(camera);
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetSortingOrder(CanvasLayer::SortingOrderOf(order));
    // The one percent keeps the plane between the clip planes, outside of which nothing is drawn.
    // A far plane at 1000 puts the canvas at 990, a near plane at 0.5 puts it at 0.505.
    canvas->SetPlaneDistance(order <= 0 ? camera->farClip * 0.99f : camera->nearClip * 1.01f);
}

void ScreenSpaceCameraCanvas::OnStart() {
    canvas = &GetSceneObject()->GetComponent<Canvas>();
    // Places the canvas at once instead of waiting for the next late update.
    OnLateUpdate();
}

}  // namespace Zelk
