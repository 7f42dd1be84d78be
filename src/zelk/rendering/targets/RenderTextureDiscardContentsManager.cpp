/*
 * Keeps a set of textures and discards their contents when a frame ends, through one subscription
 * made in the constructor. Registering also discards at once, so it has to come before any drawing
 * that is still needed.
 */
#include "zelk/rendering/targets/RenderTextureDiscardContentsManager.h"

#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

const Type<RenderTextureDiscardContentsManager> RenderTextureDiscardContentsManager::type{
    "Zelk::RenderTextureDiscardContentsManager", Object::type};

const Ref<RenderTextureDiscardContentsManager>& RenderTextureDiscardContentsManager::Instance() {
    return SingletonUtil::Require<RenderTextureDiscardContentsManager>();
}

RenderTextureDiscardContentsManager::RenderTextureDiscardContentsManager() {
    ApplicationUtil::OnEndOfFrame().Subscribe(this, [this] {
        for (const Ref<RenderTexture>& texture : renderTextures) texture->DiscardContents();
    });
}

void RenderTextureDiscardContentsManager::Register(const Ref<RenderTexture>& texture) {
    if (!texture) return;
    renderTextures.Add(texture);
    texture->DiscardContents();
}

// The textures are remembered, not the target: once Create or GetTemporary has made others, those
// must be registered anew. A single buffer has no back texture, and that null is skipped.
void RenderTextureDiscardContentsManager::Register(const RenderTarget& target) {
    Register(target.Raw());
    Register(target.Raw2());
}

void RenderTextureDiscardContentsManager::Unregister(const RenderTarget& target) {
    Unregister(target.Raw());
    Unregister(target.Raw2());
}

}  // namespace Zelk
