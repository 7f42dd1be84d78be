/*
 * Times the same empty scene with and without a sky and reports the difference. DrawSky makes a
 * plain camera and a sky object with a camera of its own, and lets one of the two draw at a time.
 * The scene runs on a clock moved by hand, so its steps are equally long however slow the machine
 * is, while the cost is read from a real clock. Afterwards the scene is taken down for the next
 * capture.
 */
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <chrono>

#include "core/objects/SingletonUtil.h"
#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "rendering/materials/SpecShaderManager.h"
#include "rendering/skies/Sky2DPass.h"
#include "rendering/skies/SunsetPass.h"

namespace Zelk {
namespace {

/// What a sky adds to a frame of 1280 x 720, as the mean of a second, on a device of medium level with the
/// camera at rest. The counter `sky_ms` is the answer.
template <class Sky>
void DrawSky(benchmark::State& state, Clouds::Kind clouds, float sunPosition) {
    // The captures share one process, and the device keeps running between them.
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
    Device::Current().SetResolution({1280, 720}, false);
    SpecShaderManager::Instance()->SetSpec(SpecShaderManager::MEDIUM);
    ManualClock clock;
    // The clock lives in this function, so it must be replaced again before the function returns.
    Clock::Replace(&clock);

    Ref<Camera> camera = SceneObject::Create("Camera")->AddComponent<Camera>();
    camera->clearMode = ClearMode::Color;
    camera->hasShadows = camera->smoothsEdges = false;
    Ref<SceneObject> object = SceneObject::Create("Sky");
    // Inactive while it is put together; meanOfSecond switches it on.
    object->SetActive(false);
    Ref<Sky> sky = object->AddComponent<Sky>();
    Ref<Camera> skyCamera = object->TryGetComponent<Camera>();
    if (!skyCamera) skyCamera = object->AddComponent<Camera>();
    // Copied before isOrthographic is set below, so that the copy cannot undo it.
    skyCamera->SetSettings(camera->Settings());
    sky->randomKind = SeededSky::FIXED;
    sky->cloudKind = clouds;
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
        // Waits for the GPU. Without it the time would cover little more than handing over the
        // commands.
        glFinish();
    };
    auto meanOfSecond = [&](bool hasSky) {
        object->SetActive(hasSky);
        camera->SetEnabled(!hasSky);
        // Two steps that are not timed, so that the work of switching over stays out of the mean.
        for (int i = 0; i < 2; i++) step();
        auto begin = std::chrono::steady_clock::now();
        for (int i = 0; i < 60; i++) step();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin).count() /
               60;
    };
    // Other work on the machine only ever makes things slower.
    double with = 1e9, without = 1e9;
    // Both cases take turns, so a slow spell of the machine does not fall on one alone. Best means
    // of 5 ms and 3 ms give a `sky_ms` of 2.
    for (auto _ : state) {
        with = std::min(with, meanOfSecond(true));
        without = std::min(without, meanOfSecond(false));
    }
    state.counters["sky_ms"] = with - without;

    SingletonUtil::FinishAll();
    FrameLoop::Shutdown();
    Graphics::Reset();
    SweepObjects();
    Clock::Replace(nullptr);
}
BENCHMARK_CAPTURE(DrawSky<Sky2DPass>, FlatDay, Clouds::Kind::Cumulus, 3)->Iterations(8);
BENCHMARK_CAPTURE(DrawSky<Sky2DPass>, FlatNight, Clouds::Kind::Cumulus, -3)->Iterations(8);
BENCHMARK_CAPTURE(DrawSky<SunsetPass>, RoundDay, Clouds::Kind::Cumulus, 230)->Iterations(8);
BENCHMARK_CAPTURE(DrawSky<SunsetPass>, RoundNight, Clouds::Kind::Cumulus, 0)->Iterations(8);

}  // namespace
}  // namespace Zelk
