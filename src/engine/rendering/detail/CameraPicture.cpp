#include "engine/rendering/detail/CameraPicture.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderList.h"
#include "engine/rendering/RenderPass.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

struct Feature {
    int order;
    Function<RenderFeature::AddPasses> addPasses;
};

std::vector<Feature>& Features() {
    static std::vector<Feature> features;
    return features;
}

class OpaquePass final : public RenderPass {
public:
    OpaquePass() : RenderPass(PassEvent::Opaques) {}
    void Execute(PassContext& context) override { context.visible.DrawOpaque(context.commands); }
};

class TransparentPass final : public RenderPass {
public:
    TransparentPass() : RenderPass(PassEvent::Transparents) {}
    void Execute(PassContext& context) override { context.visible.DrawTransparent(context.commands); }
};

OpaquePass opaquePass;
TransparentPass transparentPass;

/// What one picture needs while it is drawn, kept for the next one. A pass may have another camera draw, so
/// there is one for each depth of nesting.
struct Workplace {
    RenderList visible;
    std::vector<RenderPass*> passes;
    CommandBuffer commands{"Camera"};
};
std::vector<std::unique_ptr<Workplace>> workplaces;
std::size_t nesting = 0;

struct Nesting {
    Nesting() {
        if (nesting == workplaces.size()) workplaces.push_back(std::make_unique<Workplace>());
        place = workplaces[nesting++].get();
    }
    ~Nesting() { nesting--; }
    Workplace* place;
};

void Guard(const char* what, const Camera& camera, auto&& action) {
    try {
        action();
    } catch (...) {
        Log::Exception(std::current_exception(),
                       std::string(what) + " of camera '" + camera.GetSceneObject()->Name() + "'");
    }
}

}  // namespace

RenderFeature::RenderFeature(int order, Function<AddPasses> addPasses) {
    auto place = std::ranges::upper_bound(Features(), order, {}, &Feature::order);
    Features().insert(place, {order, std::move(addPasses)});
}

void Detail::DrawPicture(Camera& camera) {
    Nesting nested;
    auto& [visible, passes, commands] = *nested.place;

    Ref<RenderTexture> color = camera.targetTexture, depth = camera.targetDepth;
    if (!color) {
        color = ScreenPicture::Color();
        if (!depth) depth = ScreenPicture::Depth();
    }
    Matrix4x4 view = camera.View(), projection = camera.Projection();
    Rect area{camera.viewport.x * float(color->Width()), camera.viewport.y * float(color->Height()),
              camera.viewport.width * float(color->Width()), camera.viewport.height * float(color->Height())};

    visible.Find(
        {.view = view, .projection = projection, .layers = camera.cullingMask, .height = area.height});
    passes.assign({&opaquePass, &transparentPass});
    for (const Feature& feature : Features())
        Guard("A render feature", camera, [&] { feature.addPasses(camera, passes); });
    std::ranges::stable_sort(passes, {}, &RenderPass::event);

    auto begin = [&] {
        Graphics::SetCameraTargets(color, depth);
        Graphics::SetRenderTarget(color, depth);
        Graphics::SetViewProjection(view, projection);
        commands.Clear();
        commands.SetViewport(area);
    };
    begin();
    if (camera.clearMode != ClearMode::Nothing)
        commands.ClearRenderTarget(
            {.color = camera.clearMode != ClearMode::Depth, .background = camera.background});
    Graphics::Execute(commands);

    PassContext context{camera, color, depth, color->Description(), visible, commands};
    for (RenderPass* pass : passes)
        Guard("A render pass", camera, [&] {
            begin();
            pass->Execute(context);
            Graphics::Execute(commands);
        });
    for (RenderPass* pass : passes) Guard("A render pass", camera, [&] { pass->Finish(camera); });
    commands.Clear();
}

namespace {

const FrameStep drawCameras(FrameMoment::Render, 0, [] {
    // Passes may switch cameras.
    static std::vector<Ref<Camera>> cameras;
    cameras.assign(Camera::Enabled().begin(), Camera::Enabled().end());
    bool isSeen = false, smoothsEdges = true;
    {
        GraphicsScope restore;
        for (const Ref<Camera>& camera : cameras) {
            if (!camera || !camera->IsActiveAndEnabled()) continue;
            Detail::DrawPicture(*camera);
            if (camera->targetTexture) continue;
            isSeen = true;
            smoothsEdges &= camera->smoothsEdges;
        }
    }
    cameras.clear();
    if (!isSeen) return;
    // They stay readable until the next frame.
    Graphics::SetCameraTargets(ScreenPicture::Color(), ScreenPicture::Depth());
    ScreenPicture::Show(smoothsEdges);
});
const FrameStep present(FrameMoment::Present, 0, [] { GraphicsDevice::Present(); });

}  // namespace
}  // namespace Engine
