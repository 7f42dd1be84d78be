/*
 * Forward declares camera, gamepad and touch input classes, so headers can refer to them without
 * including their definitions.
 */
#pragma once

#include "core/Fwd.h"
#include "engine/rendering/Fwd.h"

namespace Zelk {

class CameraHolder;
class FreeLookState;
class GamepadLookAroundCameraAssist;
class GamepadMapCameraAssist;
class InputActionWithHelp;
class InputMonitor;
class KinomaFollowZoom2;
class LookAroundState;
class PinchEventData;
class TouchEventData;
class TouchPanel;
class VirtualCameraManager;

}  // namespace Zelk
