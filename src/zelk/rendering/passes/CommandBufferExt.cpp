/*
 * Records a camera's matrices into a command buffer, and for the overloads with a target first
 * fits the camera to the target's shape and selects that target.
 */
#include "zelk/rendering/passes/CommandBufferExt.h"

#include "engine/rendering/Camera.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {
namespace {

void SetViewInto(CommandBuffer& commands, Camera& camera, const TargetId& target, Size2D size) {
    // Set before SetView reads the projection, which would otherwise have the old shape. A target
    // of 200 x 100 gives 2.
    camera.aspect = size.AspectWH();
    commands.SetRenderTarget(target);
    CommandBufferExt::SetView(commands, camera);
}

}  // namespace

void CommandBufferExt::SetView(CommandBuffer& commands, const Camera& camera) {
    commands.SetViewProjection(camera.View(), camera.Projection());
}

void CommandBufferExt::SetView(CommandBuffer& commands, Camera& camera, const Ref<RenderTexture>& target) {
    SetViewInto(commands, camera, target, {target->Width(), target->Height()});
}

void CommandBufferExt::SetView(CommandBuffer& commands, Camera& camera, const RenderTarget& target) {
    SetViewInto(commands, camera, target, target.Size());
}

}  // namespace Zelk
