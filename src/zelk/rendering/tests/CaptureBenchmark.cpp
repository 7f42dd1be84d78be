#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture2D.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/geometry/PerceptualDownscaling.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"

namespace Zelk {
namespace {

class CaptureBenchmark : public benchmark::Fixture {
public:
    void SetUp(benchmark::State&) override {
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
        Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
        Device::Current().SetResolution({1920, 1080}, false);
        Ref<SceneObject> camera = SceneObject::Create("Camera");
        camera->SetTag("MainCamera");
        camera->AddComponent<Camera>()->clearMode = ClearMode::Color;
        FrameLoop::Step();
    }
    void TearDown(benchmark::State&) override {
        SingletonUtil::FinishAll();
        FrameLoop::Shutdown();
        Graphics::Reset();
        SweepObjects();
    }

protected:
    Log::Listener silence{[](const Log::Entry&) {}};
};

/// From the frame buffer to a picture of 640 x 360.
BENCHMARK_F(CaptureBenchmark, ScreenshotAndDownscaling)(benchmark::State& state) {
    for (auto _ : state) {
        Ref<Texture2D> picture = New<Texture2D>(1920, 1080, PixelFormat::Rgb8);
        picture->ReadPixels({0, 0, 1920, 1080});
        benchmark::DoNotOptimize(PerceptualDownscaling::Downscale(picture, 640, 360));
    }
}

/// Frames of an empty scene, without copies and with one in each.
BENCHMARK_DEFINE_F(CaptureBenchmark, Frame)(benchmark::State& state) {
    if (state.range(0)) ScreenCopyManager::Instance()->Register(-1, true);
    for (auto _ : state) {
        FrameLoop::Step();
        Graphics::ReadFrame();
    }
}
BENCHMARK_REGISTER_F(CaptureBenchmark, Frame)->ArgName("copies")->Arg(0)->Arg(1);

}  // namespace
}  // namespace Zelk
