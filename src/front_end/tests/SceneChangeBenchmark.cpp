#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>

#include "app/program/ApplicationUtil.h"
#include "app/program/ProjectSettings.h"
#include "app/scenes/SceneLoader.h"
#include "app/scenes/SceneTransitionManager.h"
#include "core/objects/SingletonUtil.h"
#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"

namespace Zelk {
namespace {

double Megabytes() { return double(mallinfo2().uordblks) / 1e6; }

/// From the home screen to a layout and back. What grows with the number of rounds is lost for ever; what the
/// game keeps on purpose is there after the first ones.
void GoToALayoutAndBack(benchmark::State& state) {
    TemporaryDataFolder data;
    std::string content = Assets::FolderOfProgram();
    Assets::SetFolders({content});
    Shader::SetFolder(content + "/shaders");
    ProjectSettings::Apply(content + "/settings/Project.yaml");
    Device::Current().SetResolution({320, 180}, false);
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    ManualClock clock;
    Clock::Replace(&clock);

    double longestFrame = 0;
    auto step = [&] {
        auto begin = std::chrono::steady_clock::now();
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
        longestFrame = std::max(
            longestFrame,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
    };
    ApplicationUtil::Start();
    auto home = Scenes::Load("Home");
    while (!home->IsDone()) step();
    ApplicationUtil::Initialize();
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    auto finish = [&] {
        do step();
        while (manager.IsTransitionNow() || SceneLoader::IsLoading());
    };
    auto goAndComeBack = [&] {
        manager.PushScene("LayoutSceneBase:@Layout06_pA");
        finish();
        manager.PopScene();
        finish();
    };

    for (int i = 0; i < 3; i++) goAndComeBack();
    longestFrame = 0;
    int objects = CountObjects();
    double megabytes = Megabytes();
    for (auto _ : state) goAndComeBack();
    state.counters["longest_frame_ms"] = longestFrame;
    state.counters["more_objects"] = CountObjects() - objects;
    state.counters["more_megabytes"] = Megabytes() - megabytes;

    Application::Quit();
    FrameLoop::Shutdown();
    SingletonUtil::FinishAll();
    Application::Reset();
    FrameLoop::Shutdown();
    Graphics::Reset();
    SweepObjects();
    Clock::Replace(nullptr);
}
BENCHMARK(GoToALayoutAndBack)->Iterations(100)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Zelk
