/*
 * Describes the two component bases that work on a picture, both of which need a VirtualCamera.
 */
#include "engine/cameras/CameraStep.h"

#include "engine/cameras/VirtualCamera.h"

namespace Engine {

const Type<CameraStep> CameraStep::type{"CameraStep", Component::type, {}, {.needs = &VirtualCamera::type}};
const Type<CameraExtension> CameraExtension::type{
    "CameraExtension", Component::type, {}, {.needs = &VirtualCamera::type}};

}  // namespace Engine
