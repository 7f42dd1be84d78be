/*
 * Declares the input classes by name alone, so that headers can hold pointers and references to
 * them without including their definitions; code that uses their members needs the full header.
 */
#pragma once

#include "engine/rendering/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

class CameraHolder;
class CollisionChecker;
class FreeLookState;
class GamepadLookAroundCameraAssist;
class GamepadLookAroundMoveCameraAssist;
class GamepadMapCameraAssist;
class GamepadTranslateScaleCameraAssist;
class GyroLookAroundState;
class InputActionWithHelp;
class InputMonitor;
class KinomaFollowZoom2;
class LookAroundMoveState;
class LookAroundState;
class MapCameraState;
class PinchEventData;
class TouchEventData;
class TouchPanel;
class TranslateScaleCameraState;
class VirtualCameraManager;

}  // namespace Zelk
