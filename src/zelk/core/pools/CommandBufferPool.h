#pragma once

#include <string_view>

#include "engine/graphics/CommandBuffer.h"
#include "zelk/core/pools/PoolCore.h"

namespace Zelk {

template <>
struct PoolCorePolicy<CommandBuffer> {
    static constexpr int Limit = 4;
    static void Pause(CommandBuffer& buffer) { buffer.Clear(); }
};

/// Command buffers for a pass, a capture or an effect.
class CommandBufferPool {
public:
    using Handle = PoolCore<CommandBuffer>::Handle;

    static Handle Rent(std::string_view name = {}) {
        Handle buffer = PoolCore<CommandBuffer>::Rent();
        buffer->SetName(name);
        return buffer;
    }
};

}  // namespace Zelk
