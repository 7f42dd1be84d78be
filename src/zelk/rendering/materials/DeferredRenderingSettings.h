#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Whether lamps can shine in the evening and at night. In the toy world any number of them costs next to
/// nothing, so they can.
class DeferredRenderingSettings {
public:
    static ReadOnlyValue<bool> Value() {
        static const ObservableValue<bool> hasLamps{true};
        return hasLamps;
    }
};

}  // namespace Zelk
