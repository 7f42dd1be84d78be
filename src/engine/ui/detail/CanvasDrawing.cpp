// When canvases are drawn: those before a camera among what it shows, the others over everything.
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/detail/CanvasPicture.h"

namespace Engine {
namespace {

bool IsSeenBy(Canvas& canvas, const Camera& camera) {
    Canvas& root = canvas.Root();
    if (root.Mode() == CanvasMode::Overlay) return false;
    if (root.Mode() == CanvasMode::Camera && root.WorldCamera() != &camera) return false;
    return camera.cullingMask >> canvas.GetSceneObject()->Layer() & 1;
}

/// After the opaque things of the camera, whose depth decides what is hidden; pictures leave none themselves,
/// so among them only the order counts.
class CanvasPass final : public RenderPass {
public:
    CanvasPass() : RenderPass(PassEvent::Transparents) {}
    void Execute(PassContext& context) override {
        for (Canvas* canvas : Canvas::InOrder()) {
            if (!IsSeenBy(*canvas, context.camera)) continue;
            const Matrix4x4& toWorld = canvas->GetTransform()->LocalToWorld();
            canvas->Picture().Record(context.commands, toWorld, toWorld);
        }
    }
};

CanvasPass canvasPass;
const RenderFeature canvases(0, [](Camera& camera, std::vector<RenderPass*>& passes) {
    for (Canvas* canvas : Canvas::InOrder())
        if (IsSeenBy(*canvas, camera)) {
            passes.push_back(&canvasPass);
            return;
        }
});

const FrameStep drawOverlays(FrameMoment::Render, 1000, [] {
    static CommandBuffer commands("Overlay");
    // How far things may stand out of the screen, in pixels.
    constexpr float depth = 10000;
    Matrix4x4 flat;
    flat.columns[2].z = 0;
    flat.columns[3].z = -depth * 0.999f;  // Before all meshes, so the order alone counts.

    PixelSize screen = Device::Current().ScreenSize();
    commands.Clear();
    commands.SetRenderTarget(TargetId::FrameBuffer());
    commands.ClearRenderTarget({.color = false});
    commands.SetViewProjection(
        {}, Matrix4x4::Orthographic(0, float(screen.width), 0, float(screen.height), -depth, depth));
    bool isAny = false;
    for (Canvas* canvas : Canvas::InOrder()) {
        if (canvas->EventCamera() || canvas->Root().Mode() == CanvasMode::World) continue;
        isAny = true;
        const Matrix4x4& toScreen = canvas->GetTransform()->LocalToWorld();
        canvas->Picture().Record(commands, flat * toScreen, toScreen);
    }
    if (isAny) {
        if (!ScreenPicture::IsShown()) ScreenPicture::Show(false);
        Graphics::Execute(commands);
    }
    commands.Clear();
});

}  // namespace
}  // namespace Engine
