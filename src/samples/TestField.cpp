/*
 * Keeps three fields, for waves, flow and ink, each with a brush that draws straight into its
 * texture. A drag stamps all three brushes at the same place; each update then moves the fields on
 * by one command buffer. The fields are linked by textures: the flow is given the height of the
 * waves, and the ink is given the velocity of the flow. `OnStart` has to make the fields first,
 * since the brushes and the image take their textures from them.
 */
#include <optional>

#include "engine/graphics/Graphics.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/geometry/fields/WaveField.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: ink on water, over the whole screen. The finger leaves ink and waves, and stirs the water, which
/// carries the ink away. Shows how the fields that flow are made, drawn into and moved on.
class TestField final : public Component {
public:
    static const Type<TestField> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Drag(const TouchEventData& touch);

    // Empty until `OnStart`, because the sizes of the fields depend on the screen.
    std::optional<FlowField> flowField;
    std::optional<WaveField> waveField;
    std::optional<InkField> inkField;
    Brush waveBrush;
    Brush flowBrush;
    Brush inkBrush;
    float aspect = 1;
};

const Type<TestField> TestField::type{"TestField", Component::type, {}, {.needs = &RawImage::type}};

void TestField::OnStart() {
    Size2D size = ScreenResolutionManager::GameSize().AdjustedMaxSize(512);
    aspect = float(size.width) / float(size.height);
    // Waves and flow get a quarter of the ink's width and height: with 512 by 256 for the ink they
    // have 128 by 64.
    flowField.emplace(size.width / 4, size.height / 4);
    waveField.emplace(size.width / 4, size.height / 4, true);
    inkField.emplace(size.width, size.height, RenderFormat::Argb32);
    // Waves push what floats on them.
    flowField->SetAffectedHeightmap(waveField->HeightTexture());

    auto prepare = [](Brush& brush, Brush::Mode mode, const Ref<RenderTexture>& canvas) {
        brush.SetCircleBrush(16);
        brush.SetRadius(0.1f);
        brush.SetMode(mode);
        brush.SetCanvas(canvas);
    };
    prepare(waveBrush, Brush::Mode::AddFloat2, waveField->HeightTexture());
    prepare(flowBrush, Brush::Mode::AddFloat2, flowField->VelocityTexture());
    prepare(inkBrush, Brush::Mode::Blend, inkField->InkTexture());
    waveBrush.SetColor(Vector4{0.001f, 0, 0, 0});
    inkBrush.SetColor(Color{1, 1, 0, 1});
    GetSceneObject()->GetComponent<RawImage>().SetTexture(inkField->InkTexture());
    // Comes last, so that no drag finds a brush without its canvas.
    ScreenTouchPanel::Instance()->OnSingleDrag().Subscribe(
        this, [this](const TouchEventData& touch) { Drag(touch); });
}

void TestField::Drag(const TouchEventData& touch) {
    // Widens x by the aspect, so that a unit is as long across as it is up. At an aspect of 2 the
    // middle of the screen is at (1, 0.5).
    Vector2 place = touch.ViewportPosition() * Vector2{aspect, 1}, velocity = touch.ViewportVelocity() * 0.1f;
    // The other two brushes keep their colour from `OnStart`; this one adds the finger's own
    // velocity to the water.
    flowBrush.SetColor(Vector4{velocity.x, velocity.y, 0, 0});
    for (Brush* brush : {&waveBrush, &inkBrush, &flowBrush}) brush->Draw(place);
}

void TestField::OnUpdate() {
    CommandBufferPool::Handle commands = CommandBufferPool::Rent("TestField");
    waveField->AppendCommand(*commands);
    flowField->AppendCommand(*commands);
    // Recorded after the flow, so that the ink is carried by the velocity of this frame.
    inkField->AppendCommand(*commands, flowField->VelocityTexture(), 8, 1 / 255.f);
    Graphics::Execute(*commands);
}
