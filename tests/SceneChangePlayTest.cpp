#include <gtest/gtest.h>

#include "Player.h"
#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/RecordingDevice.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/common/scenes/TipsView.h"
#include "game/railway/TrainCoach.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/scenes/SceneDontUnloadManager.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/scenes/SceneTransitionTrigger.h"
#include "zelk/input/cameras/CameraOperationSettings.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/lists/WindowPanel.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// Cannot be set up.
class BrokenScreen final : public Component {
public:
    static const Type<BrokenScreen> type;
    void OnCreate() override {
        MirokSceneInitializer::Awake([](CancellationToken) -> Task<> {
            co_await WaitFrames(2);
            throw InvalidOperationError("The train is missing.");
        });
    }
};
const Type<BrokenScreen> BrokenScreen::type{"Test::BrokenScreen", Component::type};

/// Takes some frames to set up, one after the other where there are two.
class SlowScreen final : public Component {
public:
    static const Type<SlowScreen> type;
    static inline int updates = 0;

private:
    void OnCreate() override {
        if (isOffMeanwhile)
            SceneLoader::PluginProcess(Ref<SceneObject>(GetSceneObject()), SetUp);
        else
            SceneLoader::PluginProcess(SetUp);
    }
    void OnUpdate() override { updates++; }
    static Task<> SetUp(CancellationToken) {
        co_await WaitFrames(5);
        EXPECT_EQ(updates, 0);
    }
    bool isOffMeanwhile = false;
};
const Type<SlowScreen> SlowScreen::type{
    "Test::SlowScreen", Component::type, {{"isOffMeanwhile", &SlowScreen::isOffMeanwhile}}};

/// Has things to put away before the screen changes.
class TidyScreen final : public SceneTransitionTrigger {
public:
    static const Type<TidyScreen> type;
    static inline std::string done;

private:
    Task<> OnSceneChange() override {
        done += "begun ";
        co_await WaitMilliseconds(80);
        done += "tidy ";
    }
    void OnDestroy() override { done += "gone "; }
};
const Type<TidyScreen> TidyScreen::type{"Test::TidyScreen", SceneTransitionTrigger::type};

class SceneChangePlayTest : public testing::Test {
protected:
    static SceneTransitionManager& Manager() { return *SceneTransitionManager::Instance(); }
    static std::string Here() { return Scenes::Active()->Name(); }

    /// Whatever happened, the player can go on from here.
    void ExpectAllIsWellIn(const std::string& scene) {
        player.WaitForTransition();
        EXPECT_EQ(Here(), scene);
        EXPECT_FALSE(SceneLoader::IsLoading());
        EXPECT_EQ(Time::Scale(), 1);
        if (InputMonitor::Instance()->IsGamePadMode())
            EXPECT_EQ(InputMonitor::Instance()->CurrentActiveType(), InputMonitor::ActiveType::Default);
        EXPECT_FALSE(TransitionCanvas::IsCapturing);
        EXPECT_TRUE(player.Sees("BackButton"));
    }

    Player player{"Option", {320, 180}};
};

TEST_F(SceneChangePlayTest, EndsOnAScreenThatWorksWhereverItIsStopped) {
    // The transition takes 0.1 s before the fade-out, and 0.25 s for each half. Stopped before the load
    // begins, the player stays; afterwards he arrives.
    for (int frame = 0; frame < 60; frame += 3) {
        SCOPED_TRACE(frame);
        std::string from = Here(), to = from == "Option" ? "SelectPuzzle" : "Option";
        Manager().ReplaceScene(to);
        Ref<TransitionCanvas> canvas = Scenes::FindAll<TransitionCanvas>().front();
        player.Wait(frame);
        bool isCovered = canvas->IsEndedFadeout();
        if (frame % 2)
            canvas->Finish();
        else
            canvas->Cancel();
        player.Wait(10);
        ExpectAllIsWellIn(isCovered ? to : from);
    }
}

TEST_F(SceneChangePlayTest, AnotherTransitionMayStartInTheFrameInWhichOneIsStopped) {
    Manager().ReplaceScene("SelectPuzzle");
    player.Wait(10);
    Scenes::FindAll<TransitionCanvas>().front()->Finish();
    Manager().Execute("");
    ExpectAllIsWellIn("Option");
    Manager().ReplaceScene("SelectPuzzle");
    ExpectAllIsWellIn("SelectPuzzle");
}

TEST_F(SceneChangePlayTest, AMissingSceneLeavesThePlayerWhereHeWas) {
    int errors = 0;
    Log::Listener log([&](const Log::Entry& entry) { errors += entry.level != Log::Level::Information; });
    for (const char* scene : {"Nowhere", "SelectPuzzle:Nowhere", "Nowhere:@SelectPuzzle"}) {
        SCOPED_TRACE(scene);
        Manager().PushScene(scene);
        ExpectAllIsWellIn("Option");
    }
    EXPECT_GE(errors, 3);
    EXPECT_EQ(Manager().StackSize(), 0);
}

TEST_F(SceneChangePlayTest, ABrokenScreenLeadsBackToTheOneBelow) {
    player.AddContent("scenes/Broken.yaml", "A: {+BrokenScreen: }\nB: {+BrokenScreen: }\n");
    std::vector<std::string> errors;
    Log::Listener log([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors.push_back(entry.text);
    });
    Manager().PushScene("Broken");
    player.WaitUntil("the broken screen", [] { return Here() == "Broken"; });
    player.WaitUntil("the way back", [] { return Here() == "Option"; });
    ExpectAllIsWellIn("Option");
    EXPECT_EQ(Manager().StackSize(), 1);
    EXPECT_EQ(errors.size(), 2u);
}

TEST_F(SceneChangePlayTest, NothingLivesBeforeAllIsSetUp) {
    player.AddContent("scenes/Slow.yaml",
                      "A: {+SlowScreen: }\n"
                      "B: {+SlowScreen: {isOffMeanwhile: true}, Child: {+SlowScreen: }}\n"
                      "C: {Inner: {+SlowScreen: {isOffMeanwhile: true}, Child: {+SlowScreen: }}}\n"
                      "D: {+SlowScreen: }\n");
    for (bool isStartedDirectly : {true, false}) {
        SCOPED_TRACE(isStartedDirectly);
        SlowScreen::updates = 0;
        if (isStartedDirectly)
            Scenes::Load("Slow");
        else
            Manager().ReplaceScene("Slow");
        player.WaitUntil("it lives", [] { return SlowScreen::updates > 0; });
        EXPECT_EQ(SlowScreen::updates, 6) << "all in the same frame";
        EXPECT_FALSE(SceneLoader::IsLoading());
        Manager().ReplaceScene("Option");
        ExpectAllIsWellIn("Option");
    }
}

TEST_F(SceneChangePlayTest, AKeptSceneStaysBesideTheOthers) {
    SceneDontUnloadManager& kept = *SceneDontUnloadManager::Instance();
    Ref<SceneObject> option = player.Find("Option"), hidden = SceneObject::Create("Hidden");
    hidden->SetActive(false);
    kept.Register(Scenes::Active());
    for (const char* next : {"SelectPuzzle", "SelectLayout"}) {
        Manager().ReplaceScene(next);
        player.WaitForTransition();
        EXPECT_EQ(Here(), next);
        EXPECT_EQ(Scenes::Loaded().size(), 2u);
        EXPECT_TRUE(option->IsActive());
    }
    kept.DeactivateAll();
    EXPECT_FALSE(option->IsActive());
    EXPECT_TRUE(SceneLoader::IsActiveObject(option));
    EXPECT_FALSE(SceneLoader::IsActiveObject(hidden));
    kept.ActivateAll();
    EXPECT_TRUE(option->IsActive());
    EXPECT_FALSE(hidden->IsActive());
    for (int trip = 0; trip < 3; trip++) {
        kept.DeactivateAll();
        Manager().PushScene("Option");
        player.WaitForTransition();
        EXPECT_EQ(Here(), "Option");
        EXPECT_EQ(Scenes::Loaded().size(), 1u);
        EXPECT_TRUE(option && option->IsActive());
        EXPECT_FALSE(hidden->IsActive());
        Manager().PopScene();
        player.WaitForTransition();
    }
    kept.UnloadAll();
    player.Wait(2);
    EXPECT_FALSE(option);
    EXPECT_FALSE(kept.IsRegistered());
    ExpectAllIsWellIn("SelectLayout");
}

TEST_F(SceneChangePlayTest, ASceneBesideAnotherBringsNoneWithIt) {
    std::shared_ptr<SceneLoad> load = Scenes::Load("PuzzleHouse_easy", {.isAdditive = true});
    player.WaitUntil("it is there", [&] { return load->IsDone(); });
    player.WaitSeconds(1);
    EXPECT_EQ(Scenes::Loaded().size(), 2u);
}

TEST_F(SceneChangePlayTest, OneChangeAtATime) {
    Manager().PushScene("SelectPuzzle");
    {
        Log::Listener refusals([](const Log::Entry&) {});
        EXPECT_THROW(Manager().PushScene("SelectLayout"), InvalidOperationError);
        player.Wait(15);
        EXPECT_THROW(Manager().PopScene(), InvalidOperationError);
    }
    // A transition without a change of scene may play over it.
    Manager().Execute("");
    ExpectAllIsWellIn("SelectPuzzle");
    // Back before the new scene is quite there.
    Manager().ReplaceScene("SelectLayout");
    player.WaitUntil("the load is over", [] { return !SceneLoader::IsLoading(); });
    Manager().PopScene();
    ExpectAllIsWellIn("Option");
}

TEST_F(SceneChangePlayTest, APreparedChangeWaitsForWhatMustBeDoneBefore) {
    std::string done;
    auto data = std::make_shared<TransitionCanvasParams>();
    auto changer = std::make_shared<SceneChanger>("SelectPuzzle", "Puzzle");
    changer->StoreMainData(std::make_shared<TransitionCanvasParams>())->StoreMainData(data);
    changer->SceneChangeAction([&]() -> Task<> {
        done += "a";
        co_await WaitFrames(3);
        done += "b";
    });
    auto add = [&](const char* letter) {
        return changer->SceneChangeAction([&, letter]() -> Task<> {
            done += letter;
            co_return;
        });
    };
    SceneChanger::ActionId needless = add("x");
    add("c");
    changer->RemoveSceneChangeAction(needless);
    changer->PushScene();
    player.Wait(2);
    EXPECT_EQ(done, "a");
    EXPECT_FALSE(player.Sees("BackButton"));  // Nothing can be touched meanwhile.
    EXPECT_FALSE(SceneLoader::IsLoading());
    player.Wait(5);
    EXPECT_EQ(done, "abc");
    ExpectAllIsWellIn("SelectPuzzle");
    auto given = GlobalParameterManager::Instance()->FetchObject<TransitionCanvasParams>("Puzzle");
    EXPECT_EQ(given, data);

    int errors = 0;
    Log::Listener log([&](const Log::Entry& entry) { errors += entry.level != Log::Level::Information; });
    auto impossible = std::make_shared<SceneChanger>("Option");
    impossible->SceneChangeAction(
        []() -> Task<> { throw InvalidOperationError("The layout cannot be saved."); });
    impossible->ReplaceScene();
    player.Wait(20);
    EXPECT_EQ(errors, 1);
    ExpectAllIsWellIn("SelectPuzzle");
}

TEST_F(SceneChangePlayTest, ScenesGoByTheirNames) {
    for (const char* path : {"content/scenes/Home.yaml", "Home.yaml", "v1.2/Home", "Home"})
        EXPECT_EQ(SceneLoader::GetSceneNameFromScenePath(path), "Home") << path;
    EXPECT_TRUE(SceneLoader::ContainBuildScenes("Home"));
    EXPECT_FALSE(SceneLoader::ContainBuildScenes("Hom"));
    EXPECT_EQ(SceneLoader::GetSceneNameByBuildIndex(1), Scenes::BuildOrder()[1]);
    EXPECT_THROW(SceneLoader::GetSceneNameByBuildIndex(-1), ArgumentOutOfRangeError);
}

TEST_F(SceneChangePlayTest, WithoutMasterDataEverybodyIsToldAtOnce) {
    Assets::SetFolders({});
    Log::Listener errors([](const Log::Entry&) {});
    int failures = 0;
    auto ask = [&]() -> Task<> {
        try {
            co_await MirokSceneInitializer::Instance()->Initialize();
        } catch (const InvalidOperationError&) {
            failures++;
        }
    };
    Task<> first = ask(), second = ask();
    player.Wait(10);
    EXPECT_EQ(failures, 2);
    EXPECT_FALSE(MirokSceneInitializer::Instance()->IsInitialized());
}

TEST_F(SceneChangePlayTest, WhoWaitsLongIsToldWhyAndGetsATip) {
    player.Do(MirokSceneInitializer::Instance()->Initialize());
    SavingMark::Instance()->RegisterDisable(true);  // It would take the place of the others.
    auto slowness = Manager().RegisterPause(true);
    Manager().PushScene("SelectPuzzle");
    auto isMarked = SceneLoadingMark::Instance()->OnShow(), hasTip = TipsView::Instance()->OnShow();
    player.WaitSeconds(1.8);
    EXPECT_FALSE(isMarked.Get());
    player.WaitSeconds(1);
    EXPECT_TRUE(isMarked.Get());
    EXPECT_FALSE(hasTip.Get());
    player.WaitSeconds(5);
    EXPECT_TRUE(hasTip.Get());
    EXPECT_GT(player.TextOf("TipsText").size(), 20u);
    player.Look("tips");
    slowness->Dispose();
    ExpectAllIsWellIn("SelectPuzzle");
    EXPECT_FALSE(isMarked.Get() || hasTip.Get());
}

// Players leave the game switched on as long as they see the sign, which also takes the place of the others.
TEST_F(SceneChangePlayTest, WhatASceneLeavesToSaveIsSoonOnTheDisk) {
    player.Do(MirokSceneInitializer::Instance()->Initialize());
    CameraOperationSettings::Instance()->SetDirty();
    LanguageSetting::Instance()->SetDirty();
    WPanelSettings::Instance()->SetDirty();
    auto begin = std::chrono::steady_clock::now();
    bool isTold = false;
    Subscription sign = SavingMark::Instance()->OnShow().Subscribe([&](bool isShown) { isTold |= isShown; });
    Manager().PushScene("SelectPuzzle");
    player.WaitForTransition();
    EXPECT_TRUE(isTold);
    while (SaveDataManager::Instance()->Processing().Get()) player.Wait();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(12));
}

TEST_F(SceneChangePlayTest, TheSavingMarkHangsInTheUpperCorner) {
    auto saving = SavingMark::Instance()->Register(true);
    for (PixelSize size : {PixelSize{320, 180}, {400, 180}, {240, 180}}) {
        SCOPED_TRACE(size.width);
        Device::Current().SetResolution(size, false);
        player.WaitSeconds(0.5);
        Vector2 place = player.PlaceOf("SavingMark/Disc") / Vector2{float(size.width), float(size.height)};
        EXPECT_GT(place.x, 0.95);
        EXPECT_GT(place.y, 0.75);
    }
}

TEST_F(SceneChangePlayTest, TheSceneFollowsTheFingerThatMeansBack) {
    player.AddContent("scenes/Siding.yaml", R"(
EventSystem: {use: EventSystem}
Siding:
  +TidyScreen:
  +Canvas:
  +CanvasScaler:
  BackButton:
    use: UI/RoundButton
    rect: top-left 48 36 124 124
    +ChangeSceneAction: {kind: Pop}
    +Button: {onClick: BackButton.ChangeSceneAction.Execute}
    +BackButton:
)");
    auto goOn = [&] {
        Manager().PushScene("Siding");
        ExpectAllIsWellIn("Siding");
        TidyScreen::done.clear();
    };
    goOn();
    // A third of the way and slowly back: the player stays.
    Task<> slide = InputPlayer::Drag({2, 90}, {110, 90}, 80);
    player.Wait(60);
    player.Look("gesture");
    EXPECT_TRUE(Manager().IsBusy());
    player.Do(std::move(slide));
    ExpectAllIsWellIn("Siding");
    EXPECT_EQ(Manager().StackSize(), 2);
    EXPECT_EQ(TidyScreen::done, "") << "it still needs its things";

    player.Do(InputPlayer::Drag({2, 90}, {200, 90}, 20));
    ExpectAllIsWellIn("Option");
    EXPECT_EQ(TidyScreen::done, "begun tidy gone ");
    goOn();
    player.Press(Key::Escape);
    ExpectAllIsWellIn("Option");
    EXPECT_EQ(TidyScreen::done, "begun tidy gone ");
    // A gamepad can go on from here, too.
    player.Press(GamepadButton::Down);
    player.Wait(20);
    EXPECT_TRUE(InputMonitor::Instance()->IsGamePadMode());
    ExpectAllIsWellIn("Option");
}

TEST_F(SceneChangePlayTest, ComingAndGoingLeavesNothingBehind) {
    int before = 0;
    for (int round = 0; round < 5; round++) {
        if (round == 2) before = CountObjects();  // The first time, some managers are made.
        Manager().PushScene("LayoutSceneBase:@Layout06_pA");
        ExpectAllIsWellIn("Layout06_pA");
        Manager().PopScene();
        ExpectAllIsWellIn("Option");
    }
    EXPECT_EQ(CountObjects(), before);
}

TEST_F(SceneChangePlayTest, TemplatesOfOldScenesGoWhereMemoryRunsShort) {
    auto goAndComeBack = [&] {
        Manager().PushScene("SelectLayout");
        ExpectAllIsWellIn("SelectLayout");
        Manager().PopScene();
        ExpectAllIsWellIn("Option");
        return CountObjects();
    };
    goAndComeBack();
    int usual = goAndComeBack();
    RecordingDevice device;
    device.isHandheld = false;
    device.screenSize = Device::Current().ScreenSize();
    device.memory = {900 << 20, 1000 << 20};
    Device::Replace(&device);
    EXPECT_LT(goAndComeBack(), usual);
    Device::Replace(nullptr);
}

TEST_F(SceneChangePlayTest, NoTrainIsPutTogetherInSight) {
    Manager().PushScene("Home");
    Ref<TransitionCanvas> canvas = Scenes::FindAll<TransitionCanvas>().front();
    player.WaitUntil("something can be seen",
                     [&] { return canvas->FadeinTime() < canvas->param.fadeinTime; });
    auto findCars = [] {
        std::vector<Vector3> places;
        for (const Ref<TrainCoach>& car : Scenes::FindAll<TrainCoach>())
            places.push_back(car->GetTransform()->Position());
        return places;
    };
    std::vector<Vector3> before = findCars();
    ASSERT_GE(before.size(), 3u);
    player.Wait(20);
    std::vector<Vector3> after = findCars();
    ASSERT_EQ(after.size(), before.size());
    for (std::size_t i = 0; i < after.size(); i++) EXPECT_LT(Distance(before[i], after[i]), 0.1f);
}

TEST_F(SceneChangePlayTest, TheUiFitsAWindowOfAnyShape) {
    player.Do(MirokSceneInitializer::Instance()->Initialize());
    for (PixelSize window : {PixelSize{240, 320}, {560, 252}, {320, 240}}) {
        SCOPED_TRACE(std::to_string(window.width) + " x " + std::to_string(window.height));
        Device::Current().SetResolution(window, false);
        player.Wait(2);
        player.Look("Option" + std::to_string(window.width));
        for (const char* name : {"BackButton", "StaffrollButton", "LicenseButton"})
            EXPECT_TRUE(player.Sees(name)) << name;
        Manager().PushScene("SelectPuzzle");
        ExpectAllIsWellIn("SelectPuzzle");
        player.Look("SelectPuzzle" + std::to_string(window.width));
        Vector2 size = player.Get<CanvasScaler>("SelectPuzzle").GetRect().Size();
        EXPECT_NEAR(std::min(size.x / 1920, size.y / 1080), 1, 0.001f);
        Manager().PopScene();
        ExpectAllIsWellIn("Option");
    }
}

TEST_F(SceneChangePlayTest, NoTransitionShowsWhatChangesBehindIt) {
    SavingMark::Instance()->RegisterDisable(true);  // It lies above transitions.
    Ref<SceneObject> red = SceneObject::CreateRect("Red", player.Find("Option")->GetTransform());
    red->AddComponent<RawImage>()->SetColor(Color(1, 0, 0));
    MatchParent(RequireComponent<RectTransform>(red));
    auto countRed = [&](const std::string& name) {
        Image picture = player.Look(name);
        int count = 0;
        for (int y = 0; y < picture.Height(); y++)
            for (int x = 0; x < picture.Width(); x++) count += picture.Pixel(x, y) == Color32(255, 0, 0);
        return count;
    };
    for (std::string name : {"DefaultTransition", "DefaultBackTransition", "Change", "ChangeFast",
                             "ChangeTab", "ChangeTabSlow", "ToFinishView", "Shutter", "BackToEdit", "Warp"}) {
        SCOPED_TRACE(name);
        red->SetActive(false);
        player.Wait();
        Ref<SceneTransition> transition = Manager().WeightedRandomChoice(name);
        ASSERT_TRUE(transition);
        Ref<TransitionCanvas> canvas = Manager().Execute(name);
        canvas->OnEndFadeout().Subscribe(red, [red] { red->SetActive(true); });
        int frames = 0;
        for (; !canvas->IsStartedFadein(); player.Wait(2), frames += 2)
            EXPECT_EQ(countRed(name + std::to_string(frames)), 0) << frames;
        for (; canvas->IsTransitionNow(); player.Wait(2), frames += 2)
            player.Look(name + std::to_string(frames));
        EXPECT_EQ(countRed(name), 320 * 180);
        EXPECT_LT(frames, 80);
    }
}

TEST_F(SceneChangePlayTest, TheScreenStaysCoveredWhileSomebodyAsksForIt) {
    auto before = Manager().RegisterPause(true);
    Manager().PushScene("SelectPuzzle");
    player.WaitSeconds(2);
    EXPECT_EQ(Here(), "SelectPuzzle");
    EXPECT_TRUE(Manager().IsBusy());
    EXPECT_TRUE(EventSystem::Current()) << "Touches hurry it on.";
    auto after = Manager().RegisterPauseAfter(true);
    before->Dispose();
    player.Wait(5);
    EXPECT_FALSE(Manager().IsBusy());
    player.WaitSeconds(2);
    EXPECT_TRUE(Manager().IsTransitionNow());
    after->Dispose();
    ExpectAllIsWellIn("SelectPuzzle");
}

}  // namespace
