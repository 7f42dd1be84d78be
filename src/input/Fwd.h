#pragma once

#include "core/Fwd.h"
#include "engine/rendering/Fwd.h"

namespace Zelk {

class CameraHolder;
class InputActionWithHelp;
class InputMonitor;
class PinchEventData;
class TouchEventData;
class TouchPanel;

}  // namespace Zelk
