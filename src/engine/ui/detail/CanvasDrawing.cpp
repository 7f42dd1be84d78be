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
            canvas->Picture().Record(context.commands, canvas->GetTransform()->LocalToWorld());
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

/// What the frame buffer shows beside the cameras' picture, as one number.
std::uint64_t shown = 0;

void DrawOverlays() {
    // All lie flat on the screen, so that their order alone counts.
    static const Matrix4x4 flat = Matrix4x4::Scale({1, 1, 0});
    static CommandBuffer commands("Overlay");
    PixelSize screen = Device::Current().ScreenSize();
    commands.Clear();
    commands.SetRenderTarget(TargetId::FrameBuffer());
    commands.ClearRenderTarget({.color = false});
    commands.SetViewProjection(
        {}, Matrix4x4::Orthographic(0, float(screen.width), 0, float(screen.height), -1, 1));
    std::uint64_t now = 0;
    bool isAtRest = true;
    auto add = [&now](std::uint64_t number) { now = (now ^ number) * 0x9E3779B97F4A7C15u + 1; };
    for (Canvas* canvas : Canvas::InOrder()) {
        if (canvas->EventCamera() || canvas->Root().Mode() == CanvasMode::World) continue;
        Detail::CanvasPicture& picture = canvas->Picture();
        const Transform& transform = *canvas->GetTransform();
        isAtRest &= picture.IsAtRest();
        add(picture.Version());
        add(transform.Version());
        picture.Record(commands, flat * transform.LocalToWorld());
    }
    if (now != 0) {
        add(std::uint64_t(screen.width) << 32 | std::uint64_t(screen.height));
        add(Graphics::Globals().Version());
    }
    // Without a camera at work, the last picture stays as long as nothing changes.
    bool isKept = now == shown && isAtRest && !ScreenPicture::IsShown();
    shown = now;
    if (!isKept) {
        if (!ScreenPicture::IsShown()) ScreenPicture::Show(false);
        if (now != 0) Graphics::Execute(commands);
    }
    commands.Clear();  // It keeps objects alive.
}

const FrameStep drawOverlays(FrameMoment::Render, 1000, DrawOverlays);

}  // namespace
}  // namespace Engine
