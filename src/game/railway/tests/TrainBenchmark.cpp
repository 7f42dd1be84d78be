/*
 * Measures the update of twelve running trains, each on a railway of its own. Everything is set up
 * once: content, a clock moved by hand, the trains and some frames to get them going. Each round
 * then runs a whole frame with the timer paused and times nothing but one more Update of each
 * train. The end takes it all down again in order.
 */
#include <benchmark/benchmark.h>

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/Scene.h"
#include "game/railway/Rail.h"
#include "game/railway/RailSelector.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/core/objects/SingletonUtil.h"

using namespace Engine;

namespace {

/// The ids of a head car and a middle car, for trains of seven cars.
constexpr int head = 10, middle = 11;

/// What twelve running trains cost in a frame, without drawing: all that they ask of rails and transforms.
void RunTwelveTrains(benchmark::State& state) {
    std::string content = Assets::FolderOfProgram();
    Assets::SetFolders({content});
    Shader::SetFolder(content + "/shaders");
    if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
    ManualClock clock;
    Clock::Replace(&clock);
    auto step = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(1 / 60.0);
            FrameLoop::Step();
        }
    };
    std::vector<Ref<TrainController>> trains;
    Ref<SceneObject> railway = Assets::TryLoad<SceneObject>("Diorama/Railway");
    for (int i = 0; i < 12; i++) {
        Ref<Rail> rail = Instantiate(railway)->TryGetComponent<Rail>();
        Ref<TrainController> train = SceneObject::Create("Train")->AddComponent<TrainController>();
        // Trains take turns on the tracks 0 and 1, so that both are measured.
        train->Init(std::make_shared<RailSelector>(rail, i % 2));
        for (int car = 0; car < 6; car++) {
            Ref<SceneObject> model =
                Assets::TryLoad<SceneObject>(car == 0 ? "train_red_head" : "train_red_middle");
            Ref<TrainCoach> coach = Instantiate(model, train->GetTransform())->TryGetComponent<TrainCoach>();
            coach->Id = car == 0 ? head : middle;
            train->AddCoach(coach).Forget();
            // Some frames after each car let the coupling finish, and after the first one let the
            // tail come too.
            step(3);
        }
        // Fronts from 0 to 275 m, so the trains do not all ask for the same places of their
        // tracks.
        train->SetCoachMode(float(i) * 25);
        train->SetRunning(true);
        trains.push_back(train);
    }
    // Two and a half seconds, so that the trains are past their slow start when timing begins.
    step(150);

    for (auto _ : state) {
        state.PauseTiming();
        // Moves the clock and the scene on, so that each round measures new places.
        step(1);
        state.ResumeTiming();
        for (const Ref<TrainController>& train : trains) train->Update();
    }
    // Six coupled cars and the tail make seven, and twelve trains 84.
    state.counters["cars"] = float(trains.size()) * float(trains[0]->GetCount());
    // References go first, then the singletons and the scene. The clock is given back last,
    // because it is a local of this function and the frame loop may not keep it.
    trains.clear();
    railway = nullptr;
    Zelk::SingletonUtil::FinishAll();
    FrameLoop::Shutdown();
    Clock::Replace(nullptr);
}
BENCHMARK(RunTwelveTrains)->Unit(benchmark::kMicrosecond);

}  // namespace
