/*
 * Measures how long whole frames of three diorama scenes take, and reports a calm time, the draws
 * and the triangles. DrawFrames sets folders, settings and resolution before it starts the
 * graphics device, loads one scene, warms up and then times single steps. The scene runs on a
 * clock moved by hand while the measuring uses the real one, so each frame advances the trains by
 * the same time however slow the drawing is.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <chrono>
#include <numeric>

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "zelk/app/program/ProjectSettings.h"

namespace Engine {
namespace {

/// Whole frames of the diorama with its running trains.
void DrawFrames(benchmark::State& state, const char* scene) {
    std::string content = Assets::FolderOfProgram();
    Assets::SetFolders({content});
    Shader::SetFolder(content + "/shaders");
    Zelk::ProjectSettings::Apply(content + "/settings/Project.yaml");
    Device::Current().SetResolution({1280, 720}, false);
    // The first benchmark starts the device, and the later ones find it running.
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    ManualClock clock;
    Clock::Replace(&clock);
    Scenes::Load(scene);
    auto step = [&] {
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
        // Waits for the graphics card; otherwise the time could end while the drawing is still
        // going on.
        glFinish();
    };
    // Work that falls on the first frames after loading stays out of the measurement.
    for (int i = 0; i < 3; i++) step();

    std::vector<double> times;
    for (auto _ : state) {
        auto begin = std::chrono::steady_clock::now();
        step();
        times.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count());
    }
    // Other work on the machine only ever makes things slower.
    std::ranges::sort(times);
    // The mean of the fastest tenth: 15 of 150 frames. At least one is taken, so the division
    // below has no zero.
    auto calm = std::ptrdiff_t(std::max<std::size_t>(times.size() / 10, 1));
    state.counters["calm_ms"] = std::accumulate(times.begin(), times.begin() + calm, 0.0) / double(calm);
    state.counters["draws"] = GraphicsDevice::Statistics().draws;
    state.counters["triangles"] = GraphicsDevice::Statistics().triangles;

    FrameLoop::Shutdown();
    Graphics::Reset();
    SweepObjects();
    // The clock is a local variable, so the engine must let go of it before this function returns.
    Clock::Replace(nullptr);
}
BENCHMARK_CAPTURE(DrawFrames, Day, "Diorama")->Iterations(150);
BENCHMARK_CAPTURE(DrawFrames, Evening, "DioramaEvening")->Iterations(150);
BENCHMARK_CAPTURE(DrawFrames, Night, "DioramaNight")->Iterations(150);

}  // namespace
}  // namespace Engine
