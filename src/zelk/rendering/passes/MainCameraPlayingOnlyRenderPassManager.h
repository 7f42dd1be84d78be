#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/rendering/passes/IPass.h"

namespace Zelk {

/// Brings passes into the picture of the main camera, whichever that is now. They come before those of the
/// camera's own components, in the order in which their sources registered.
class MainCameraPlayingOnlyRenderPassManager final : public Component {
public:
    static const Type<MainCameraPlayingOnlyRenderPassManager> type;
    static const Ref<MainCameraPlayingOnlyRenderPassManager>& Instance();

    std::shared_ptr<ControlToken<Ref<IPass>>> Register(const Ref<IPass>& source, bool enable = false) {
        return passes.Register(source, enable);
    }
    void GetPasses(std::vector<RenderPassBase*>& results) const;

private:
    ControlTokenTable<Ref<IPass>> passes;
};

}  // namespace Zelk
