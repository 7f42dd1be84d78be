/*
 * Measures a sky's cost as a difference: an otherwise empty scene runs for a second with the sky's
 * camera and for a second with a plain one, in turn, and the lowest means of the two are
 * subtracted. The results are in the counters, while the time that the library itself reports
 * covers both halves.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <chrono>
#include <ctime>

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/rendering/materials/SpecShaderManager.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/skies/SunsetPass.h"

namespace Zelk {
namespace {

/// What a sky adds to a frame of 1280 x 720, as the mean of a second, on a device of medium level with the
/// camera at rest. The counter `sky_ms` is the answer on a machine with nothing else to do; `work_ms` is the
/// time of all its processors together.
template <class Sky>
void DrawSky(benchmark::State& state, float sunPosition) {
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
    Device::Current().SetResolution({1280, 720}, false);
    SpecShaderManager::Instance()->SetSpec(SpecShaderManager::MEDIUM);
    // Each frame moves this clock by 1/60 second, however long it really takes. The sky is
    // therefore redrawn in the same share of frames, 10 of 60, on a fast machine and on a slow
    // one.
    ManualClock clock;
    Clock::Replace(&clock);

    Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->clearMode = ClearMode::Color;
    camera->hasShadows = camera->smoothsEdges = false;
    Ref<SceneObject> object = SceneObject::Create("Sky");
    // Off while it is set up, so that the values below are there when it starts.
    object->SetActive(false);
    Ref<Sky> sky = object->AddComponent<Sky>();
    Ref<Camera> skyCamera = object->TryGetComponent<Camera>();
    if (!skyCamera) skyCamera = object->AddComponent<Camera>();
    skyCamera->SetSettings(camera->Settings());
    sky->randomKind = SeededSky::FIXED;
    sky->cloudKind = Clouds::Kind::Cumulus;
    sky->cloudAmount = 0.5f;
    if constexpr (std::same_as<Sky, SunsetPass>) {
        sky->blitMode = true;
        sky->sunPosition = sunPosition;
    } else {
        skyCamera->isOrthographic = true;
        sky->sunPosition.y = sunPosition;
        sky->sunVelocity = {};
    }

    auto step = [&] {
        clock.Advance(1 / 60.0);
        FrameLoop::Step();
        // Waits for the graphics processor, whose work would otherwise fall into later frames or
        // out of the measurement.
        glFinish();
    };
    struct Cost {
        double wait = 1e9;
        double work = 1e9;
    };
    // Other work on the machine only ever makes things slower.
    auto measureSecond = [&](Cost& least, bool hasSky) {
        object->SetActive(hasSky);
        camera->SetEnabled(!hasSky);
        // Two frames outside the measurement take the first drawing after the switch.
        for (int i = 0; i < 2; i++) step();
        auto begin = std::chrono::steady_clock::now();
        std::clock_t workBegin = std::clock();
        for (int i = 0; i < 60; i++) step();
        std::chrono::duration<double, std::milli> wait = std::chrono::steady_clock::now() - begin;
        least.wait = std::min(least.wait, wait.count() / 60);
        least.work = std::min(least.work, 1000.0 * double(std::clock() - workBegin) / CLOCKS_PER_SEC / 60);
    };
    Cost with, without;
    for (auto _ : state) {
        // Taken in turn, so that a machine that slows down during the run burdens both sides
        // alike.
        measureSecond(with, true);
        measureSecond(without, false);
    }
    state.counters["sky_ms"] = with.wait - without.wait;
    state.counters["work_ms"] = with.work - without.work;

    SingletonUtil::FinishAll();
    FrameLoop::Shutdown();
    Graphics::Reset();
    SweepObjects();
    // The clock is a local variable, so it has to be taken out before the function ends.
    Clock::Replace(nullptr);
}
void DrawFlatSky(benchmark::State& state, float sunPosition) { DrawSky<Sky2DPass>(state, sunPosition); }
void DrawRoundSky(benchmark::State& state, float sunPosition) { DrawSky<SunsetPass>(state, sunPosition); }
BENCHMARK_CAPTURE(DrawFlatSky, Day, 3)->Iterations(8);
BENCHMARK_CAPTURE(DrawFlatSky, Night, -3)->Iterations(8);
// At 230 degrees the sun's y is about 0.64, well into the day; at 0 it stands lowest.
BENCHMARK_CAPTURE(DrawRoundSky, Day, 230)->Iterations(8);
BENCHMARK_CAPTURE(DrawRoundSky, Night, 0)->Iterations(8);

}  // namespace
}  // namespace Zelk
