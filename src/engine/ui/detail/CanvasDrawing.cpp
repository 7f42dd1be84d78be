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

/// Pictures on the screen lie flat before everything that stands out of it, so their order alone counts.
/// Meshes among them stand on a stage high above the world, a hundred pixels to a metre, out of reach of its
/// fog and lamps.
struct Stage {
    static constexpr float depth = 10000;  // In pixels, to either side of the screen.

    Matrix4x4 forMeshes = Matrix4x4::Compose({0, 100, 0}, {}, {0.01f, 0.01f, 0.01f});
    Matrix4x4 view = forMeshes.Inverse();
    Matrix4x4 forQuads = forMeshes * Matrix4x4::Compose({0, 0, -depth * 0.999f}, {}, {1, 1, 0});
};

/// What the frame buffer shows beside the cameras' picture, as one number.
std::uint64_t shown = 0;

void DrawOverlays() {
    static const Stage stage;
    static CommandBuffer commands("Overlay");
    PixelSize screen = Device::Current().ScreenSize();
    commands.Clear();
    commands.SetRenderTarget(TargetId::FrameBuffer());
    commands.ClearRenderTarget({.color = false});
    commands.SetViewProjection(
        stage.view, Matrix4x4::Orthographic(0, float(screen.width), 0, float(screen.height), -Stage::depth,
                                            Stage::depth));
    std::uint64_t now = 0;
    bool isAtRest = true;
    auto add = [&now](std::uint64_t number) { now = (now ^ number) * 0x9E3779B97F4A7C15u + 1; };
    for (Canvas* canvas : Canvas::InOrder()) {
        if (canvas->EventCamera() || canvas->Root().Mode() == CanvasMode::World) continue;
        Detail::CanvasPicture& picture = canvas->Picture();
        const Transform& transform = *canvas->GetTransform();
        const Matrix4x4& toScreen = transform.LocalToWorld();
        isAtRest &= picture.IsAtRest();
        add(picture.Version());
        add(transform.Version());
        picture.Record(commands, stage.forQuads * toScreen, stage.forMeshes * toScreen);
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
