#pragma once

#include "engine/graphics/RenderTexture.h"
#include "zelk/core/collections/VantorObjectHashSet.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// Tells the driver at the end of each frame which textures' contents are no longer needed, which spares
/// phones much copying.
class RenderTextureDiscardContentsManager final : public Object {
public:
    static const Type<RenderTextureDiscardContentsManager> type;
    static const Ref<RenderTextureDiscardContentsManager>& Instance();
    RenderTextureDiscardContentsManager();

    /// From now on, and now.
    void Register(const Ref<RenderTexture>& texture);
    void Unregister(const Ref<RenderTexture>& texture) { renderTextures.Remove(texture); }

    // The present textures of a target.
    void Register(const RenderTarget& target);
    void Unregister(const RenderTarget& target);

private:
    VantorObjectHashSet<RenderTexture> renderTextures;
};

}  // namespace Zelk
