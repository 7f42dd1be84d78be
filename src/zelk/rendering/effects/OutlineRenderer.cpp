#include "zelk/rendering/effects/OutlineRenderer.h"

#include <map>

#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/scene_objects/BoundsExt.h"

namespace Zelk {
namespace {

std::map<std::string, Ref<OutlineRenderer>>& Instances() {
    static std::map<std::string, Ref<OutlineRenderer>> instances;
    return instances;
}

/// The middle of the object, and how much larger its silhouette has to be.
Vector4 GrowthOf(const Ref<SceneObject>& object, const Camera& camera) {
    constexpr float least = 0.06f;  // Of the picture's height, for its longer side.
    Bounds bounds = GetRendererBounds(object);
    MinMax seen = GetScreenRange(camera, bounds);
    Vector2 size = (seen.max - seen.min) / float(ScreenResolutionManager::RawSize().height);
    float longer = std::max(size.x, size.y);
    Vector3 middle = bounds.center;
    return {middle.x, middle.y, middle.z, longer > 0 ? std::max(least / longer, 1.f) : 1};
}

}  // namespace

const Type<OutlineRenderer> OutlineRenderer::type{
    "Zelk::OutlineRenderer",
    Component::type,
    {{"key", &OutlineRenderer::key},
     {"blurScale", &OutlineRenderer::blurScale},
     {"drawDepthMat", &OutlineRenderer::drawDepthMat,
      MaterialOrShaderSearchPatternAttribute{"Outline.*DrawDepth"}},
     {"drawTransparentDepthMat", &OutlineRenderer::drawTransparentDepthMat,
      MaterialOrShaderSearchPatternAttribute{"Outline.*DrawTransparentDepth"}},
     {"blitMat", &OutlineRenderer::blitMat, MaterialOrShaderSearchPatternAttribute{"Outline.*Blit"}}}};
const Type<OutlineTarget> OutlineTarget::type{
    "Zelk::OutlineTarget",
    Component::type,
    {{"key", &OutlineTarget::key}, {"showForce", &OutlineTarget::showForce}}};

Ref<OutlineRenderer> OutlineRenderer::GetInstance(const std::string& key) {
    auto found = Instances().find(key);
    return found == Instances().end() ? nullptr : found->second;
}

void OutlineRenderer::OnCreate() {
    // Not at once: what lies below a target is not active yet when the target tells that it is.
    list.OnAnyTokenChanged().Subscribe(this, [this] { isStale = true; });
}

void OutlineRenderer::OnEnable() {
    Instances()[key] = this;
    for (const Ref<OutlineTarget>& target : Scenes::FindAll<OutlineTarget>(true))
        if (target->key == key) target->Register();
}

void OutlineRenderer::OnDisable() {
    if (GetInstance(key) == this) Instances().erase(key);
}

void OutlineRenderer::Rebuild() {
    isStale = false;
    opaque.clear();
    transparent.clear();
    for (const auto& token : list.GetTokens())
        if (token->Enabled() && token->Params()) Add(token->Params());
}

void OutlineRenderer::Add(const Ref<OutlineTarget>& target) {
    Add(target->GetSceneObject(), target->showForce);
}

void OutlineRenderer::Add(const Ref<SceneObject>& object, bool forceShow) {
    object->ForEachComponentInChildren<Renderer>([&](Renderer& renderer) {
        if (renderer.IsEnabled() || forceShow) Add(&renderer, object);
    });
}

void OutlineRenderer::Add(const Ref<Renderer>& renderer) { Add(renderer, renderer->GetSceneObject()); }

void OutlineRenderer::Add(const Ref<Renderer>& renderer, const Ref<SceneObject>& whole) {
    const std::vector<Ref<Material>>& materials = renderer->SharedMaterials();
    for (int i = 0; i < int(materials.size()); i++)
        if (const Ref<Material>& material = materials[std::size_t(i)]) {
            bool isTransparent = material->GetRenderQueue() >= RenderQueue::transparent;
            (isTransparent ? transparent : opaque).push_back({whole, renderer, i, material->MainTexture()});
        }
}

void OutlineRenderer::GetPasses(std::vector<RenderPassBase*>& passes) {
    if (!IsActiveAndEnabled() || !list.Enabled()) return;
    if (isStale) Rebuild();
    passes.push_back(&outlinePass);
}

void OutlineRenderer::OutlinePass::Execute(PassContext& context) {
    static const PropertyId targetTex("_TargetTex"), targetDepthTex("_TargetDepthTex"), baseTex("_BaseTex"),
        growId("_Grow");
    CommandBuffer& commands = context.commands;
    Size2D size = ScreenResolutionManager::GameSize() / 2;
    commands.GetTemporary(targetTex, {.width = size.width, .height = size.height});
    commands.GetTemporary(
        targetDepthTex,
        {.width = size.width, .height = size.height, .depthBits = 16, .format = RenderFormat::Depth});
    commands.SetRenderTarget(targetTex, targetDepthTex);
    commands.ClearRenderTarget();
    auto draw = [&](const std::vector<Part>& parts, MaterialOrShader& material) {
        Ref<SceneObject> measured;
        for (const Part& part : parts) {
            if (!part.whole || !part.renderer) continue;
            // The parts of a whole stand side by side.
            if (part.whole != measured) {
                measured = part.whole;
                commands.SetGlobalVector(growId, GrowthOf(measured, context.camera));
            }
            commands.SetGlobalTexture(baseTex, part.mainTexture);
            commands.DrawRenderer(part.renderer, material.GetMaterial(), part.subMesh);
        }
    };
    draw(parent.opaque, parent.drawDepthMat);
    draw(parent.transparent, parent.drawTransparentDepthMat);

    blur.Ready(commands, size, targetTex, parent.blurScale);
    commands.Blit(blur.GetTexture(), context.color, parent.blitMat.GetMaterial());
    commands.ReleaseTemporary(targetTex);
    commands.ReleaseTemporary(targetDepthTex);
    blur.Finish(commands);
}

void OutlineTarget::Register() {
    if (instance) return;
    instance = OutlineRenderer::GetInstance(key);
    if (instance) instance->Register(this, true)->BindTo(this);
}

}  // namespace Zelk
