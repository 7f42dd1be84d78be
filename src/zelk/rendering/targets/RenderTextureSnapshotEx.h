#pragma once

#include <string_view>

#include "engine/base/Function.h"
#include "engine/graphics/TargetId.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// For looking at pictures while they are being made: effects show here what they have drawn, and a debugging
/// tool may listen. Costs nothing without a listener.
class RenderTextureSnapshotEx {
public:
    struct Picture {
        TargetId target;
        std::string_view name;
        Size2D size;
        RenderFormat format = RenderFormat::Argb32;
    };
    /// Records what it wants to do with the picture, such as a copy.
    using Action = Function<void(CommandBuffer& commands, const Picture& picture)>;

    static void AddListener(Action listener);
    static void RemoveListener(const Action& listener);

    // Without commands of its own the picture is shown at once. Does nothing for null.
    static void Snapshot(const Ref<Texture>& texture, std::string_view name = {});
    static void Snapshot(const Ref<Texture>& texture, CommandBuffer& commands);
    static void Snapshot(const RenderTarget& target);
    static void Snapshot(const RenderTarget& target, CommandBuffer& commands);
    static void Snapshot(const Picture& picture, CommandBuffer& commands);
};

}  // namespace Zelk
