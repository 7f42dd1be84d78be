/*
 * Looks up the two holders through SingletonUtil and decides how the picture of the whole screen
 * is taken. That decision falls in the constructor, and capturing, reading and ending then go
 * through one interface, whichever class was made. The depth holder has no such choice.
 */
#include "zelk/app/transitions/TransitionScreenCopies.h"

#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/passes/GraphicsUtil.h"

namespace Zelk {

const Type<TransitionScreenCopyRenderTextureHolder> TransitionScreenCopyRenderTextureHolder::type{
    "Zelk::TransitionScreenCopyRenderTextureHolder", Object::type};
const Type<TransitionScreenCopyDepthRenderTextureHolder> TransitionScreenCopyDepthRenderTextureHolder::type{
    "Zelk::TransitionScreenCopyDepthRenderTextureHolder", Object::type};

const Ref<TransitionScreenCopyRenderTextureHolder>& TransitionScreenCopyRenderTextureHolder::Instance() {
    return SingletonUtil::Require<TransitionScreenCopyRenderTextureHolder>();
}
const Ref<TransitionScreenCopyDepthRenderTextureHolder>&
TransitionScreenCopyDepthRenderTextureHolder::Instance() {
    return SingletonUtil::Require<TransitionScreenCopyDepthRenderTextureHolder>();
}

TransitionScreenCopyRenderTextureHolder::TransitionScreenCopyRenderTextureHolder() {
    // Asked just once: a holder keeps the kind of texture it began with.
    if (GraphicsUtil::IsSupportedDirectCopyFramebuffer())
        tex = std::make_shared<ScreenWithUICopyRenderTexture>();
    else
        tex = std::make_shared<ScreenWithUIReadRenderTexture>();
}

}  // namespace Zelk
