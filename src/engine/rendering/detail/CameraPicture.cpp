/*
 * Draws the picture of one camera. DrawPicture finds what is visible, lets the registered features
 * add passes to the two built-in ones, sorts them by event and runs them through one command
 * buffer. Before each pass the target, view and viewport are set anew, and its commands are
 * executed before the next pass begins. Exceptions from features and passes are logged, so the
 * rest of the picture is still drawn. Lists and commands stay in a Workplace for each depth of
 * nesting, to be used again.
 */
#include "engine/rendering/detail/CameraPicture.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderList.h"
#include "engine/rendering/RenderPass.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/rendering/detail/StableSort.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

struct Feature {
    int order;
    Function<RenderFeature::AddPasses> addPasses;
};

// A static inside the function exists as soon as the first RenderFeature asks for it, even if that
// one is a global in another file.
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
// Held by pointer: when a nested picture makes the vector grow, the Workplace that the outer one
// still refers to stays where it is.
std::vector<std::unique_ptr<Workplace>> workplaces;
std::size_t nesting = 0;

// Gives the depth back on each way out of DrawPicture, the early return and exceptions included.
struct Nesting {
    Nesting() {
        if (nesting == workplaces.size()) workplaces.push_back(std::make_unique<Workplace>());
        place = workplaces[nesting++].get();
    }
    ~Nesting() { nesting--; }
    Workplace* place;
};

/// For targets without depth.
class TemporaryDepth {
public:
    ~TemporaryDepth() {
        if (texture) texture->DiscardContents();
        RenderTexture::ReleaseTemporary(texture);
    }
    const Ref<RenderTexture>& Take(const RenderTexture& color) {
        texture = RenderTexture::GetTemporary({color.Width(), color.Height(), 24, RenderFormat::Depth});
        return texture;
    }

private:
    Ref<RenderTexture> texture;
};

/// In whole pixels, so that pictures side by side meet without a gap.
Rect AreaOf(const Camera& camera, const RenderTexture& target) {
    const Rect& part = camera.viewport;
    // Corners are rounded rather than widths: 5 pixels shared by two halves give 0 to 3 and 3 to
    // 5.
    auto pixel = [](float share, int size) { return std::round(std::clamp(share, 0.f, 1.f) * float(size)); };
    return Rect::FromCorners(
        {pixel(part.x, target.Width()), pixel(part.y, target.Height())},
        {pixel(part.x + part.width, target.Width()), pixel(part.y + part.height, target.Height())});
}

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
    // A feature goes behind those of equal order, so these keep the order of their registration.
    auto place = std::ranges::upper_bound(Features(), order, {}, &Feature::order);
    Features().insert(place, {order, std::move(addPasses)});
}

void Detail::DrawPicture(Camera& camera) {
    Nesting nested;
    auto& [visible, passes, commands] = *nested.place;

    Ref<RenderTexture> color = camera.targetTexture ? camera.targetTexture : ScreenPicture::Color();
    Ref<RenderTexture> depth = camera.targetDepth ? camera.targetDepth->Depth() : color->Depth();
    // Without depth, whatever is drawn last would cover the rest.
    TemporaryDepth lent;
    if (!depth) depth = lent.Take(*color);
    Matrix4x4 view = camera.View(), projection = camera.Projection();
    Rect area = AreaOf(camera, *color);
    if (!(area.width > 0 && area.height > 0)) return;

    visible.Find({.view = view, .projection = projection, .layers = camera.cullingMask});
    auto begin = [&] {
        Graphics::SetCameraTargets(color, depth);
        Graphics::SetRenderTarget(color, depth);
        Graphics::SetViewProjection(view, projection);
        commands.Clear();
        commands.SetViewport(area);
    };
    begin();
    passes.assign({&opaquePass, &transparentPass});
    for (const Feature& feature : Features())
        Guard("A render feature", camera, [&] { feature.addPasses(camera, passes); });
    // Passes of the same event keep the order in which they were added, with the built-in ones
    // first.
    SortStably(passes, &RenderPass::event);

    // Once more, because features run code of their own and may have changed the target or the
    // view.
    begin();
    if (camera.clearMode != ClearMode::Nothing)
        commands.ClearRenderTarget(
            {.color = camera.clearMode != ClearMode::Depth, .background = camera.background, .area = area});
    Graphics::Execute(commands);

    PassContext context{camera, color, depth, color->Description(), visible, commands};
    for (RenderPass* pass : passes)
        Guard("A render pass", camera, [&] {
            // This also drops what an earlier pass recorded before it threw, since its Execute was
            // then skipped.
            begin();
            pass->Execute(context);
            Graphics::Execute(commands);
        });
    // Only after the last pass has run, and also for passes that threw, so Finish is the place to
    // let go of what a pass took.
    for (RenderPass* pass : passes) Guard("A render pass", camera, [&] { pass->Finish(camera); });
    commands.Clear();
}

}  // namespace Engine
