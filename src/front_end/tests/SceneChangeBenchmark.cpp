/*
 * Measures the longest frame while a layout scene opens, in processor time of the main thread. The
 * program is brought up once and runs 30 more frames after its initialization. Each iteration then
 * pushes the scene, steps until the transition is over, and pops it again with the timer paused.
 * The first opening is reported apart from the later ones.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <time.h>

#include <algorithm>
#include <vector>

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

// Joins both fields into one number: 2 s and 500000000 ns give 2500.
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

    // Of the main thread alone: other work on the machine makes everything else longer.
    double longest = 0;
    auto step = [&] {
        double began = Milliseconds(CLOCK_MONOTONIC), ownBegan = Milliseconds(CLOCK_THREAD_CPUTIME_ID);
        FrameLoop::Step();
        // Waits until the frame's drawing is done, so that the time slept below allows for it.
        glFinish();
        longest = std::max(longest, Milliseconds(CLOCK_THREAD_CPUTIME_ID) - ownBegan);
        double took = (Milliseconds(CLOCK_MONOTONIC) - began) / 1e3;
        // Sleeps for the rest of a sixtieth of a second: after 10 ms of work, about 6.7 ms. A
        // frame that took longer sleeps for 0, not for a negative time.
        Clock::Current().Sleep(std::max(1 / 60.0 - took, 0.0));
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
    // The first time, the driver translates shaders and the shadow map is made.
    std::vector<double> openings;
    for (auto _ : state) {
        // Forgets the frames before this opening, among them those that closed the scene last
        // time.
        longest = 0;
        manager.PushScene("LayoutSceneBase:@Layout06_pA");
        finish();
        openings.push_back(longest);
        state.PauseTiming();
        manager.PopScene();
        finish();
        state.ResumeTiming();
    }
    // Leaves out the first opening, so there must be at least two; Iterations(4) leaves three to
    // choose from.
    state.counters["longest_frame_ms"] = *std::max_element(openings.begin() + 1, openings.end());
    state.counters["the_first_time_ms"] = openings[0];

    Application::Quit();
    FrameLoop::Shutdown();
    Zelk::SingletonUtil::FinishAll();
    Graphics::Reset();
    Application::Reset();
    FrameLoop::Shutdown();
}
BENCHMARK(OpenLayout)->Iterations(4)->Unit(benchmark::kMillisecond);

}  // namespace
