#include "zelk/rendering/effects/FisheyeLensRenderer.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"

namespace Zelk {
namespace {

float TanHalfFieldOfView(const Camera& camera) { return std::tan(Radians(camera.fieldOfView) / 2); }

}  // namespace

const Type<FisheyeLensRenderer> FisheyeLensRenderer::type{
    "Zelk::FisheyeLensRenderer",
    Component::type,
    {{"blitMat", &FisheyeLensRenderer::blitMat, MaterialOrShaderSearchPatternAttribute{"FisheyeLens"}}},
    {.needs = &Camera::type}};

void FisheyeLensRenderer::OnCreate() {
    cam = GetSceneObject()->TryGetComponent<Camera>();
    ScreenCopyManager::Instance()->Register(-1, true)->BindTo(this);
    ScreenCopyManager::Instance()->RegisterTrilinear()->SetEnabled(true)->BindTo(this);
}

void FisheyeLensRenderer::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (IsActiveAndEnabled()) passes.push_back(&fisheyeLensPass);
}

float FisheyeLensRenderer::CalcMaxOutputFieldOfViewYRadian(const Camera& camera) {
    float corner = std::sqrt(camera.Aspect() * camera.Aspect() + 1);
    return std::atan(TanHalfFieldOfView(camera) * corner) / corner;
}

float FisheyeLensRenderer::ScreenAspect() {
    Vector2 size = ScreenResolutionManager::RawSize().ToVector();
    return size.x / size.y;
}

ViewportPoint FisheyeLensRenderer::Map(ViewportPoint point) const {
    if (!IsActiveAndEnabled()) return point;
    float aspect = cam->Aspect();
    Vector2 place = MapAspect(ToOrigin(point.vpos), aspect);
    float away = Length(place);
    float scale = std::tan(away * CalcMaxOutputFieldOfViewYRadian(*cam)) /
                  (std::max(away, 0.001f) * TanHalfFieldOfView(*cam));
    return {FromOrigin(UnmapAspect(place * scale, aspect))};
}

void FisheyeLensRenderer::FisheyeLensPass::Execute(PassContext& context) {
    static const PropertyId tanSource("_TanSrcHalfFovY"), halfFov("_DstHalfFovY");
    CommandBuffer& commands = context.commands;
    target.GetTemporaryRT(commands, {.width = context.target.width, .height = context.target.height});
    commands.Blit(context.color, target);
    commands.SetGlobalFloat(tanSource, TanHalfFieldOfView(context.camera));
    commands.SetGlobalFloat(halfFov, CalcMaxOutputFieldOfViewYRadian(context.camera));
    commands.Blit(target, context.color, parent.blitMat.GetMaterial());
    target.ReleaseTemporaryRT(commands);
}

}  // namespace Zelk
