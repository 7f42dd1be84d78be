/*
 * Measures how long one step of flowing ink and one step of waves take on the graphics device.
 * Each benchmark sets up its fields and textures, records one step into a command buffer, and then
 * has that same buffer executed again and again in the timed loop. Set-up and recording thus stay
 * out of the measured time.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include "engine/assets/Assets.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/geometry/fields/WaveField.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {
namespace {

void RunSteps(benchmark::State& state, const CommandBuffer& step) {
    for (auto _ : state) {
        Graphics::Execute(step);
        // Waits until the device has done the step; without it the loop would time little more
        // than handing over the commands.
        glFinish();
    }
}

/// One step each, as large as the effects of the UI have them. With software rendering, CPU is the time of
/// all processors together.
class LiquidsBenchmark : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        // The fixture is set up anew for each run, but the device is started only when it is not
        // yet running.
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
        Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
    }
    void TearDown(benchmark::State&) override { Graphics::Reset(); }
};

BENCHMARK_DEFINE_F(LiquidsBenchmark, InkStep)(benchmark::State& state) {
    FlowField flow(256, 144);
    InkField ink(512, 288, RenderTextureUtil::RTF_RFixed());
    Ref<RenderTexture> push = New<RenderTexture>(
        RenderTextureDescription{.width = 256, .height = 144, .format = RenderTextureUtil::RTF_RGHalf()});
    flow.SetAffectedFlowmap(push);
    CommandBuffer step;
    flow.AppendCommand(step);
    // Recorded after the flow, so that the ink moves with the velocity of the same step.
    ink.AppendCommand(step, flow.VelocityTexture(), 4, 0.05f);
    RunSteps(state, step);
}

BENCHMARK_DEFINE_F(LiquidsBenchmark, WaveStep)(benchmark::State& state) {
    WaveField waves(256, 144, false);
    waves.boundTexture = New<RenderTexture>(256, 144);
    CommandBuffer step;
    waves.AppendCommand(step);
    RunSteps(state, step);
}

BENCHMARK_REGISTER_F(LiquidsBenchmark, InkStep)->MeasureProcessCPUTime()->UseRealTime();
BENCHMARK_REGISTER_F(LiquidsBenchmark, WaveStep)->MeasureProcessCPUTime()->UseRealTime();

}  // namespace
}  // namespace Zelk
