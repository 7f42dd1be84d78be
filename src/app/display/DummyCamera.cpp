/*
 * Switches three costly effects off in the given camera itself, keeping no earlier values.
 */
#include "app/display/DummyCamera.h"

#include "engine/rendering/Camera.h"

namespace Zelk {

void DummyCamera::OffSettings(Camera& camera) {
    camera.hasShadows = false;
    camera.smoothsEdges = false;
    camera.hasPhotoFinish = false;
}

}  // namespace Zelk
