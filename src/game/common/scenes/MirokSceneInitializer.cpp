/*
 * Runs the set-up of the whole game once and makes the set-up of scenes wait for it. Awake hands
 * SceneLoader a process that awaits Initialize and then the scene's own step, if there is one.
 * Initialize guards Run with its state: overlapping calls share one run, and a failed run sets the
 * state back so that a later call can start afresh.
 */
#include "game/common/scenes/MirokSceneInitializer.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Tween.h"
#include "game/common/scenes/TipsView.h"
#include "game/master_data/TabuloManager.h"
#include "zelk/app/program/AchievementsManager.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/time/PlayingTimeSaveData.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/rendering/passes/GraphicsUtil.h"
#include "zelk/save_data/records/SaveDataManager.h"

using namespace Zelk;

const Type<MirokSceneInitializer> MirokSceneInitializer::type{"MirokSceneInitializer", Object::type};

const Ref<MirokSceneInitializer>& MirokSceneInitializer::Instance() {
    return SingletonUtil::Require<MirokSceneInitializer>();
}

static Task<> SetUp(SceneLoader::Step sceneSetup, CancellationToken token) {
    co_await MirokSceneInitializer::Instance()->Initialize();
    if (sceneSetup) co_await sceneSetup(token);
}

void MirokSceneInitializer::Awake(SceneLoader::Step sceneSetup) {
    SceneLoader::PluginProcess([=](CancellationToken token) { return SetUp(sceneSetup, token); });
}

Task<> MirokSceneInitializer::Initialize() {
    if (state == State::Running) {
        // Whoever waits here starts no run of its own; if the one it waited for failed, it throws
        // that run's error.
        co_await WaitUntil([this] { return state != State::Running; });
        if (state != State::Done) std::rethrow_exception(error);
    }
    if (state == State::Done) co_return;
    state = State::Running;
    try {
        co_await Run();
        state = State::Done;
    } catch (...) {
        // Kept before the state changes, because those who wait wake on the state and then read
        // the error.
        error = std::current_exception();
        state = State::Waiting;
        throw;
    }
}

Task<> MirokSceneInitializer::Run() {
    co_await LibrarySettings::LoadAsyncInstance();
    SingletonUtil::Initialize();
    ApplicationUtil::Initialize();
    co_await GraphicsUtil::CheckSupport();
    InputMonitor::Instance()->SetCursor("Pin");
    InputMonitor::Instance()->SetCursorAnim(true);
    InputMonitor::Instance()->SetCursorSelectPivot({0.5f, 0.15f});
    Tweens::Reserve(2000);
    // It may have been missing the last time.
    TabuloManager::Instance()->InitializeInstance();
    TabuloManager::Instance()->RequireDatabase();
    // Comes last: a step that fails earlier leads to another Run, and subscriptions made before it
    // would then be there twice.
    Log::Guard("What accompanies the scenes", [this] { Accompany(); });
}

void MirokSceneInitializer::Accompany() {
    PlayingTimeSaveData::Instance()->OnTime().Subscribe(this, [](double seconds) {
        // The cast cuts off the fraction, so 7199 seconds count as 1 hour and 7200 as 2.
        AchievementsManager::Instance()->SetStats("PlayingHourTime", int(seconds / 3600));
    });
    // Saved data is in no hurry by itself. But the player is asked to leave the game switched on as long as
    // he sees the saving mark, so what a change of scene has saved goes to the disk at once.
    auto save = [](const auto&...) {
        AsyncForget([]() -> Task<> { co_await SaveDataManager::Instance()->CommitAsync(); });
    };
    // One commit now, without waiting for the next scene to load.
    save();
    ApplicationUtil::OnSceneLoaded().Subscribe(this, save);
    dialog = Assets::TryLoad<SceneObject>("SystemDialog");
    TipsView::Instance()->Register(true)->BindTo(SceneLoadingMark::Instance()->OnShow());
}
