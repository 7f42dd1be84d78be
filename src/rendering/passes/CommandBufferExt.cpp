/*
 * Gives a command buffer the view and projection of a camera, fitted first to a render target if
 * there is one.
 */
#include "rendering/passes/CommandBufferExt.h"

#include "engine/rendering/Camera.h"

namespace Zelk {

void CommandBufferExt::SetView(CommandBuffer& commands, const Camera& camera) {
    commands.SetViewProjection(camera.View(), camera.Projection());
}

void CommandBufferExt::SetView(CommandBuffer& commands, Camera& camera, const Ref<RenderTexture>& target) {
    // Has to come before the projection is read below. A target of 512 x 256 gives 2.
    camera.aspect = float(target->Width()) / float(target->Height());
    commands.SetRenderTarget(target);
    SetView(commands, camera);
}

}  // namespace Zelk
