#pragma once

namespace Engine::Detail {

/// What the driver calls the graphics side of an object. It belongs to one run of the device and means
/// nothing to the next.
struct GpuName {
    unsigned name = 0;
    unsigned run = 0;
};

}  // namespace Engine::Detail
