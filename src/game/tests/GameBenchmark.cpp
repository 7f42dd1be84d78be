#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <ctime>

#include "engine/assets/Assets.h"
#include "engine/base/Time.h"
#include "engine/base/tests/Allocations.h"
#include "engine/device/Device.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Shader.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/common/tutorials/TutorialButton.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/ChangeStructureState.h"
#include "game/layout/building/EditState.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/puzzle/PuzzleMode.h"
#include "game/railway/NowTimeSettings.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/ProjectSettings.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/tests/EndOfRun.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Zelk;

namespace {

/// The whole game, on a small screen so that drawing does not hide what else takes long.
class Game {
public:
    /// By the machine's clock, loads take as many frames as they do for a player, and 60 a second are drawn.
    enum class Pace { ByHand, Real };

    explicit Game(const std::string& scene, PixelSize screen = {320, 180}, Pace pace = Pace::ByHand) {
        std::string content = Assets::FolderOfProgram();
        Assets::SetFolders({content});
        Shader::SetFolder(content + "/shaders");
        ProjectSettings::Apply(content + "/settings/Project.yaml");
        Device::Current().SetResolution(screen, false);
        if (!GraphicsDevice::IsRunning()) GraphicsDevice::Start();
        if (pace == Pace::ByHand) Clock::Replace(&byHand);
        ApplicationUtil::Start();
        auto load = Scenes::Load(scene);
        while (!load->IsDone()) Step();
        ApplicationUtil::Initialize();
        Task<> start = MirokSceneInitializer::Instance()->Initialize();
        while (!start.IsDone()) Step();
        TutorialButton::SetOpensByItself(false);
        for (int i = 0; i < 30; i++) Step();
        longestFrame = 0;
    }
    ~Game() { EndRun(); }
    /// How many milliseconds the main thread has worked, whatever else the machine does.
    static double Worked() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
    }
    /// How many of them it took.
    double Step() {
        constexpr double frame = 1 / 60.0;
        Clock& clock = Clock::Current();
        double began = clock.Seconds(), begin = Worked();
        FrameLoop::Step();
        glFinish();
        double took = Worked() - begin;
        longestFrame = std::max(longestFrame, took);
        clock.Sleep(std::max(frame - (clock.Seconds() - began), 0.0));
        return took;
    }

    double longestFrame = 0;

private:
    TemporaryDataFolder data;
    ManualClock byHand;
};

/// The same for all threads, those that draw included.
double WorkedTogether() { return double(std::clock()) * 1e3 / CLOCKS_PER_SEC; }

double Megabytes() { return double(Allocations::InUse()) / 1e6; }

/// From the last touch on the logo until the title stands there. Only the first one of a run has to translate
/// shaders, as the player's has.
void SkipTheLogo(benchmark::State& state) {
    SceneTransitionManager* manager = nullptr;
    for (auto _ : state) {
        Game game("Logo", {1280, 720}, Game::Pace::Real);
        manager = SceneTransitionManager::Instance().Get();
        while (!manager->IsTransitionNow())
            for (auto kind : {InputEvent::Kind::TouchDown, InputEvent::Kind::TouchUp}) {
                Input::Send({kind, 0, 0, {640, 360, 0}});
                game.Step();
            }
        double begin = Clock::Current().Seconds(), before = WorkedTogether(), beforeHere = Game::Worked();
        while (manager->IsTransitionNow()) game.Step();
        state.counters["title_after_s"] = Clock::Current().Seconds() - begin;
        state.counters["main_thread_ms"] = Game::Worked() - beforeHere;
        state.counters["all_threads_ms"] = WorkedTogether() - before;
    }
}
BENCHMARK(SkipTheLogo)->Iterations(1)->Unit(benchmark::kMillisecond);

/// A screen as the player finds it. 30 pictures a second leave 33 ms for each, and the program is to hold
/// less than 500 MB.
struct Screen {
    const char* name;
    void (*open)();
};
template <LayoutTime time>
void OpenLayoutAt() {
    NowTimeSettings::Instance()->Value().Set(time);
    LayoutMode::CreateParameters(3)->PushScene();
}
constexpr Screen screens[] = {
    {"Title", [] { SceneTransitionManager::Instance()->PushScene("Title"); }},
    {"Home", [] { SceneTransitionManager::Instance()->PushScene("Home"); }},
    {"SelectLayout", [] { SceneTransitionManager::Instance()->PushScene("SelectLayout"); }},
    {"LayoutByDay", OpenLayoutAt<LayoutTime::Daytime>},
    {"LayoutInTheEvening", OpenLayoutAt<LayoutTime::Evening>},
    {"LayoutAtNight", OpenLayoutAt<LayoutTime::Night>},
    {"SelectPuzzle", [] { SceneTransitionManager::Instance()->PushScene("SelectPuzzle"); }},
    {"Puzzle", [] { PuzzleMode::CreateParameters("PuzzleScarlet_hard", 6, 3)->PushScene(); }},
    {"Gallary", [] { SceneTransitionManager::Instance()->PushScene("Gallary"); }},
    {"Option", [] { SceneTransitionManager::Instance()->PushScene("Option"); }},
    {"Staffroll", [] { SceneTransitionManager::Instance()->PushScene("Staffroll"); }}};

void StandOnAScreen(benchmark::State& state) {
    const Screen& screen = screens[state.range(0)];
    state.SetLabel(screen.name);
    Game game("Licenses", {1280, 720}, Game::Pace::Real);
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    screen.open();
    do game.Step();
    while (!manager.IsTransitionNow());
    do game.Step();
    while (manager.IsTransitionNow());
    for (int i = 0; i < 90; i++) game.Step();
    double before = WorkedTogether();
    for (auto _ : state) {
        FrameLoop::Step();
        glFinish();
    }
    state.counters["all_threads_ms"] = (WorkedTogether() - before) / double(state.iterations());
    state.counters["megabytes"] = double(Device::Current().Memory().used) / 1e6;
}
BENCHMARK(StandOnAScreen)
    ->DenseRange(0, std::ssize(screens) - 1)
    ->Iterations(60)
    ->Unit(benchmark::kMillisecond);

/// From the home screen to a layout and back. What grows with the number of rounds is lost for ever; what the
/// game keeps on purpose is there after the first ones.
void GoToALayoutAndBack(benchmark::State& state) {
    Game game("Home");
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    auto finish = [&] {
        do game.Step();
        while (manager.IsTransitionNow() || SceneLoader::IsLoading());
    };
    auto goAndComeBack = [&] {
        manager.PushScene("LayoutSceneBase:@Layout06_pA");
        finish();
        manager.PopScene();
        finish();
    };
    for (int i = 0; i < 3; i++) goAndComeBack();
    game.longestFrame = 0;
    int objects = CountObjects();
    double megabytes = Megabytes();
    for (auto _ : state) goAndComeBack();
    state.counters["longest_frame_ms"] = game.longestFrame;
    state.counters["more_objects"] = CountObjects() - objects;
    state.counters["more_megabytes"] = Megabytes() - megabytes;
}
BENCHMARK(GoToALayoutAndBack)->Iterations(100)->Unit(benchmark::kMillisecond);

/// A layout opens from its list and closes again.
void OpenLayout(benchmark::State& state) {
    Game game("SelectLayout", {1280, 720}, Game::Pace::Real);
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    auto finish = [&] {
        do game.Step();
        while (manager.IsTransitionNow());
    };
    // The first time, the driver translates shaders and the shadow map is made.
    std::vector<double> openings;
    for (auto _ : state) {
        game.longestFrame = 0;
        manager.PushScene("LayoutSceneBase:@Layout06_pA");
        finish();
        openings.push_back(game.longestFrame);
        state.PauseTiming();
        manager.PopScene();
        finish();
        state.ResumeTiming();
    }
    state.counters["longest_frame_ms"] = *std::max_element(openings.begin() + 1, openings.end());
    state.counters["the_first_time_ms"] = openings[0];
}
BENCHMARK(OpenLayout)->Iterations(4)->Unit(benchmark::kMillisecond);

/// The largest kit is opened, and its first part carried about.
void OpenAKit(benchmark::State& state) {
    Game game("SelectPuzzle", {1280, 720}, Game::Pace::Real);
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    double carrying = 0, frames = 0;
    for (auto _ : state) {
        game.longestFrame = 0;
        PuzzleMode::CreateParameters("PuzzleScarlet_hard", 6, 3)->PushScene();
        do game.Step();
        while (SceneLoader::IsLoading() || manager.IsTransitionNow());
        state.PauseTiming();
        auto touch = [&](InputEvent::Kind kind, float x, float y) {
            Input::Send({kind, 0, 0, {x, y, 0}});
            double before = Clock::Current().Seconds();
            game.Step();
            carrying += (Clock::Current().Seconds() - before) * 1e3;
            frames++;
        };
        touch(InputEvent::Kind::TouchDown, 80, 90);
        for (int i = 0; i < 120; i++)
            touch(InputEvent::Kind::TouchMove, 80 + 4 * float(i), 90 + 3 * float(i));
        touch(InputEvent::Kind::TouchUp, 560, 450);
        manager.PopScene();
        do game.Step();
        while (SceneLoader::IsLoading() || manager.IsTransitionNow());
        state.ResumeTiming();
    }
    state.counters["longest_frame_ms"] = game.longestFrame;
    state.counters["frame_while_carrying_ms"] = carrying / frames;
}
BENCHMARK(OpenAKit)->Iterations(3)->Unit(benchmark::kMillisecond);

/// The player's layout, as full as it may get: 200 structures, and two trains of seven cars.
Ref<LayoutMode> OpenFullLayout(Game& game) {
    constexpr int base = 3, structures = 200;
    auto record = LayoutModeSaveDataManager::GetInstance(base);
    LayoutModeSaveDataManager::Structures town = record->Load(base)->StructuresDecoded();
    for (std::size_t i = 0; int(town.items.size()) < structures; i++) {
        town.items.push_back(town.items[i]);
        town.items.back().position.z += 9;
    }
    auto full = std::make_shared<LayoutModeSaveDataManager::SaveData>();
    full->SetStructures(town);
    full->trains = {{10, {10, 11, 11, 11, 11, 11}}, {11, {8, 9, 9, 9, 9, 9}}};
    record->Save(full);

    LayoutMode::CreateParameters(base)->PushScene();
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    do game.Step();
    while (!manager.IsTransitionNow());
    do game.Step();
    while (manager.IsTransitionNow());
    return Scenes::TryFindFirst<LayoutMode>();
}

void PlayOnAFullLayout(benchmark::State& state) {
    Game game("SelectLayout", {1280, 720}, Game::Pace::Real);
    Clock& clock = Clock::Current();
    double begin = clock.Seconds();
    Ref<LayoutMode> layout = OpenFullLayout(game);
    state.counters["opens_in_s"] = clock.Seconds() - begin;

    for (int i = 0; i < 120; i++) game.Step();
    for (auto _ : state) {
        FrameLoop::Step();
        glFinish();
    }
    game.longestFrame = 0;
    layout->changed = true;
    Task<> saving = layout->Save();
    while (!saving.IsDone()) game.Step();
    state.counters["longest_frame_of_saving_ms"] = game.longestFrame;
}
BENCHMARK(PlayOnAFullLayout)->Iterations(120)->Unit(benchmark::kMillisecond);

/// What the first dialogs add to the frames in which they appear.
void OpenTheFirstDialogs(benchmark::State& state) {
    for (auto _ : state) {
        Game game("Option");
        double usual = 0;
        for (int i = 0; i < 60; i++) usual += game.Step() / 60;
        for (const char* name : {"first_adds_ms", "second_adds_ms"}) {
            game.longestFrame = 0;
            CancellationSource closing;
            StartTaskEndingWith(closing.Token(), []() -> Task<> {
                co_await MirokDialogManager::ShowMessageDialogOKCancel("線路を 全部 片づけますか？");
            });
            for (int i = 0; i < 30; i++) game.Step();
            state.counters[name] = game.longestFrame - usual;
            closing.Cancel();
            for (int i = 0; i < 30; i++) game.Step();
        }
    }
}
BENCHMARK(OpenTheFirstDialogs)->Iterations(1)->Unit(benchmark::kMillisecond);

/// What the main thread has to do while the player takes a house from the palette and carries it about.
void CarryAHouse(benchmark::State& state) {
    Game game("Layout06_pA", {640, 360});
    auto layout = Scenes::TryFindFirst<LayoutMode>();
    auto average = [&](int frames) {
        double sum = 0;
        for (int i = 0; i < frames; i++) sum += game.Step();
        return sum / frames;
    };
    auto longest = [&](int frames) {
        game.longestFrame = 0;
        average(frames);
        return game.longestFrame;
    };
    average(60);
    double usual = average(120);
    layout->PushState<LayoutMode::ChangeStructureState>();
    state.counters["palette_opens_ms"] = longest(30) - usual;

    auto touch = [&](InputEvent::Kind kind, Vector2 point) {
        Input::Send({kind, 0, 0, {point.x, point.y, 0}});
        return game.Step();
    };
    state.counters["touch_ms"] = touch(InputEvent::Kind::TouchDown, {160, 60}) - usual;
    game.longestFrame = 0;
    for (float y = 60; y < 220; y += 8) touch(InputEvent::Kind::TouchMove, {160, y});
    state.counters["lift_ms"] = game.longestFrame - usual;
    average(30);
    double carried = 0;
    int frames = 0;
    for (auto _ : state) {
        float turn = float(frames++) * 0.05f;
        carried +=
            touch(InputEvent::Kind::TouchMove, {320 + 100 * std::cos(turn), 200 + 60 * std::sin(turn)});
    }
    state.counters["carry_ms"] = carried / frames - usual;
    state.counters["usual_ms"] = usual;
    touch(InputEvent::Kind::TouchUp, {320, 200});
}
BENCHMARK(CarryAHouse)->Iterations(300)->Unit(benchmark::kMillisecond);

/// The same for one that stands there, in a full town.
void DragAHouse(benchmark::State& state) {
    Game game("SelectLayout", {640, 360});
    Ref<LayoutMode> layout = OpenFullLayout(game);
    layout->PushState<LayoutMode::EditState>();
    auto average = [&](const Function<void(int)>& move) {
        constexpr int frames = 200;
        double sum = 0;
        for (int i = 0; i < frames; i++) {
            move(i);
            sum += game.Step();
        }
        return sum / frames;
    };
    auto rest = [](int) {};
    double usual = average(rest);

    Ref<PlacedModel> house = layout->PlacedModels()[4];
    Vector3 before = house->GetTransform()->Position();
    Vector2 place = layout->cam->WorldToScreen(house->GetTransform()->Position() + Vector3{0, 3, 0}).Xy();
    auto touch = [&](InputEvent::Kind kind, Vector2 way) {
        Input::Send({kind, 0, 0, {place.x + way.x, place.y + way.y, 0}});
    };
    // The first touch only tells that the player uses the screen.
    while (house->mode != PlacedModel::Mode::Placing)
        for (auto kind : {InputEvent::Kind::TouchDown, InputEvent::Kind::TouchUp}) {
            touch(kind, {});
            game.Step();
        }
    double held = average(rest);
    touch(InputEvent::Kind::TouchDown, {});
    for (auto _ : state) {
        double dragged = average([&](int i) {
            float turn = float(i) * 0.05f;
            touch(InputEvent::Kind::TouchMove, {60 * std::sin(turn), 40 * std::cos(turn)});
        });
        state.counters["usual_ms"] = usual;
        state.counters["held_adds_ms"] = held - usual;
        state.counters["drag_adds_ms"] = dragged - held;
    }
    if (Distance(house->GetTransform()->Position(), before) < 1) state.SkipWithError("It has not moved.");
    touch(InputEvent::Kind::TouchUp, {});
    game.Step();
}
BENCHMARK(DragAHouse)->Iterations(1)->Unit(benchmark::kMillisecond);

/// What the camera director adds to a frame: looking whether the train is still to be seen, and, every few
/// seconds, looking for another view.
void FilmAFullTown(benchmark::State& state) {
    Game game("SelectLayout", {640, 360});
    Ref<LayoutMode> layout = OpenFullLayout(game);
    layout->ReplaceState<LayoutMode::AutoViewState>();
    for (int i = 0; i < 60; i++) game.Step();
    auto& film = layout->GetState<LayoutMode::AutoViewState>();
    constexpr int frames = 600;
    for (auto _ : state) {
        double look = 0, choice = 0, longestChoice = 0;
        for (int i = 0; i < frames; i++) {
            game.Step();
            double begin = Game::Worked();
            film.CanViewTrain(VirtualCameraManager::Instance()->ActiveVC(), false, false);
            double middle = Game::Worked();
            film.NextAutoChangeCamera();
            double end = Game::Worked();
            look += middle - begin;
            choice += end - middle;
            longestChoice = std::max(longestChoice, end - middle);
        }
        state.counters["look_ms"] = look / frames;
        state.counters["choice_ms"] = choice / frames;
        state.counters["longest_choice_ms"] = longestChoice;
    }
}
BENCHMARK(FilmAFullTown)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
