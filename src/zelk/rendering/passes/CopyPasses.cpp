/*
 * Hands the camera ready-made passes that copy its picture or clear it. The copy passes are
 * offered only while their component is active and enabled.
 */
#include "zelk/rendering/passes/CopyPasses.h"

#include "zelk/core/lookups/CachedObjects.h"

namespace Zelk {

const Type<CopyPass> CopyPass::type{
    "Zelk::CopyPass", Component::type, {{"target", &CopyPass::GetTexture, &CopyPass::SetTexture}}};
const Type<BeforeRenderCopyPass> BeforeRenderCopyPass::type{"Zelk::BeforeRenderCopyPass", CopyPass::type};
const Type<AfterRenderCopyPass> AfterRenderCopyPass::type{"Zelk::AfterRenderCopyPass", CopyPass::type};
const Type<ClearTargetPass> ClearTargetPass::type{"Zelk::ClearTargetPass", Component::type};

void BeforeRenderCopyPass::GetPasses(std::vector<RenderPassBase*>& passes) {
    // The pass is a member and refers to the component's target, so a target changed later takes
    // effect without a new pass, and the component must outlive the list's use.
    if (IsActiveAndEnabled()) passes.push_back(&pass);
}

void AfterRenderCopyPass::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (IsActiveAndEnabled()) passes.push_back(&pass);
}

void ClearTargetPass::Pass::Execute(PassContext& context) {
    static CachedMaterial mat{"Zelk/Util/ClearAlpha"};
    context.commands.Blit({}, context.color, mat.Value());
}

}  // namespace Zelk
