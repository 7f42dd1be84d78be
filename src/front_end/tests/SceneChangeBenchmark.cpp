#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <time.h>

#include <algorithm>

#include "app/program/ApplicationUtil.h"
#include "app/program/ProjectSettings.h"
#include "app/scenes/SceneTransitionManager.h"
#include "core/objects/SingletonUtil.h"
#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"

using namespace Engine;
using Zelk::SceneTransitionManager;

namespace {

double Milliseconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

/// A layout opens from its list and closes again, with the machine's clock and 60 frames a second.
void OpenLayout(benchmark::State& state) {
    std::string content = Assets::FolderOfProgram();
    Assets::SetFolders({content});
    Shader::SetFolder(content + "/shaders");
    Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
    Device::Current().SetResolution({1280, 720}, false);
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();

    double longest = 0, longestOwn = 0;
    auto step = [&] {
        double began = Milliseconds(CLOCK_MONOTONIC), ownBegan = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        FrameLoop::Step();
        glFinish();
        double took = Milliseconds(CLOCK_MONOTONIC) - began;
        longest = std::max(longest, took);
        longestOwn = std::max(longestOwn, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - ownBegan);
        Clock::Current().Sleep(std::max(1 / 60.0 - took / 1e3, 0.0));
    };
    Zelk::ApplicationUtil::Start();
    Scenes::Load("SelectLayout");
    step();
    Zelk::ApplicationUtil::Initialize();
    for (int i = 0; i < 30; i++) step();

    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    auto finish = [&] {
        do step();
        while (manager.IsTransitionNow());
    };
    double longestOpening = 0, longestOpeningOwn = 0;
    for (auto _ : state) {
        longest = longestOwn = 0;
        manager.PushScene("LayoutSceneBase:@Layout06_pA");
        finish();
        longestOpening = std::max(longestOpening, longest);
        longestOpeningOwn = std::max(longestOpeningOwn, longestOwn);
        state.PauseTiming();
        manager.PopScene();
        finish();
        state.ResumeTiming();
    }
    state.counters["longest_ms"] = longestOpening;
    state.counters["longest_own_ms"] = longestOpeningOwn;

    Application::Quit();
    FrameLoop::Shutdown();
    Zelk::SingletonUtil::FinishAll();
    Graphics::Reset();
    Application::Reset();
    FrameLoop::Shutdown();
}
BENCHMARK(OpenLayout)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
