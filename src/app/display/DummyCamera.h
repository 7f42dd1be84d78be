#pragma once

#include "core/Fwd.h"
#include "engine/rendering/Fwd.h"

namespace Zelk {

/// Cameras for a single use.
class DummyCamera {
public:
    /// Switches off whatever makes a camera's picture beautiful and slow.
    static void OffSettings(Camera& camera);
};

}  // namespace Zelk
