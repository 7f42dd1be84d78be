/*
 * Hangs a canvas before the main camera and picks its depth by the order; without a camera or a
 * canvas nothing is changed.
 */
#include "ui/layers/ScreenSpaceCameraCanvas.h"

#include "engine/rendering/Camera.h"
#include "input/cameras/CameraHolder.h"
#include "ui/layers/CanvasManagerBase.h"

namespace Zelk {

const Type<ScreenSpaceCameraCanvas> ScreenSpaceCameraCanvas::type{
    "Zelk::ScreenSpaceCameraCanvas",
    Component::type,
    {{"order", &ScreenSpaceCameraCanvas::order}, {"canvas", &ScreenSpaceCameraCanvas::canvas}}};

void ScreenSpaceCameraCanvas::SetCanvas(const Ref<Canvas>& canvas, int order) {
    const Ref<Camera>& camera = CameraHolder::Main();
    if (!camera || !canvas) return;
    canvas->SetWorldCamera(camera);
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetSortingOrder(CanvasLayer::SortingOrderOf(order));
    // The factors keep the plane just inside the clip range: with planes at 1 and 100, order 0
    // stands at 99, order 1 at 1.01.
    canvas->SetPlaneDistance(order <= 0 ? camera->farClip * 0.99f : camera->nearClip * 1.01f);
}

}  // namespace Zelk
