/*
 * Feeds the rendered screen, UI included, into an ink texture that a flow field stirs, and shows
 * that texture in the object's RawImage. OnStart builds the textures and records the commands of
 * both fields into one buffer. OnUpdate lays the newest frame over the ink and then runs that
 * buffer, so each update moves what earlier frames left behind.
 */
#include <optional>

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: the whole screen once more, as a picture that runs like wet paint. Shows how the finished frame
/// gets into a texture of one's own, and fields whose steps are recorded only once.
class TestRicid final : public Component {
public:
    static const Type<TestRicid> type;

private:
    void OnStart() override;
    void OnUpdate() override;

    RenderTarget target{"Copy"};
    Ref<Material> mat;
    Ref<RenderTexture> whirl;
    std::optional<FlowField> flowField;
    std::optional<InkField> inkField;
    CommandBuffer cmd{"TestRicid"};
};
const Type<TestRicid> TestRicid::type{"TestRicid", Component::type, {}, {.needs = &RawImage::type}};

void TestRicid::OnStart() {
    ScreenWithUICopyManager::Instance()->Register(20, true)->BindTo(GetSceneObject());
    target.Create({.width = 256, .height = 256});
    mat = New<Material>(Shader::TryFind("Zelk/Util/FadeScreen"));
    mat->SetColor("_Color", {1, 1, 1, 0.1f});

    // A wheel below the water never rests.
    whirl = New<RenderTexture>(RenderTextureDescription{64, 64, 0, RenderTextureUtil::RTF_RGHalf()});
    // The brush adds to what is there, so the texture has to start from a known state.
    RenderTextureUtil::ClearColor(whirl, Color::Clear());
    Brush paddle;
    paddle.SetCanvas(whirl);
    paddle.SetMode(Brush::Mode::AddFloat2);
    paddle.SetRadius(0.12f);
    for (int i = 0; i < 12; i++) {
        // The dabs sit on a circle of radius 0.28, each with a vector at right angles to its
        // spoke: i = 3 gives way (0, 1), colour (-0.02, 0) and place (0.5, 0.78).
        float angle = float(i) / 12 * 2 * pi;
        Vector2 way{std::cos(angle), std::sin(angle)};
        paddle.SetColor(Vector4{-way.y, way.x, 0, 0} * 0.02f);
        paddle.Draw(Vector2{0.5f, 0.5f} + way * 0.28f);
    }

    flowField.emplace(64, 64);
    flowField->SetAffectedFlowmap(whirl);
    // Recorded before the ink's commands, which read the velocity texture.
    flowField->AppendCommand(cmd);
    inkField.emplace(256, 256, RenderFormat::Argb32);
    RenderTextureUtil::ClearColor(inkField->InkTexture(), Color::Black());
    inkField->AppendCommand(cmd, flowField->VelocityTexture(), 8, 0);  // New paint covers the old.
    GetSceneObject()->GetComponent<RawImage>().SetTexture(inkField->InkTexture());
}

void TestRicid::OnUpdate() {
    const ScreenWithUICopyManager& screen = *ScreenWithUICopyManager::Instance();
    // Without a rendered frame no paint is added, but the buffer below still runs.
    if (screen.IsRendered()) {
        Graphics::Blit(screen.GetRenderTarget(), target, ScreenCopyManager::CopyRGBFlipV());
        Graphics::Blit(target, inkField->InkTexture(), mat);
    }
    Graphics::Execute(cmd);
}

}  // namespace
