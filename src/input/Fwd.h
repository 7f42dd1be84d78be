#pragma once

#include "core/Fwd.h"
#include "engine/rendering/Fwd.h"

namespace Zelk {

class CameraHolder;

}  // namespace Zelk
