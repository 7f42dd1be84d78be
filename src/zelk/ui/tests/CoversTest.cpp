#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/BehaviourDisabler.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/covers/UIOverlayLoadingMarkManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class CoversTest : public LibraryUiTest {
protected:
    /// Two white buttons, on the left and on the right half of the screen.
    void MakeButtons() {
        Read(R"(
UI:
  +Canvas:
  Left: {rect: bottom-left 0 0 96 108, +Picture: , +Button: }
  Right: {rect: bottom-right 0 0 96 108, +Picture: , +Button: }
)");
        for (const char* name : {"Left", "Right"})
            UISimpleButtonExt::OnClick(Find(name)).Subscribe(Find(name), [this, name] { clicks += name; });
        Step();
    }
    std::string Clicks() { return std::exchange(clicks, ""); }
    /// How much of a white screen can be seen.
    static float Light(int x = 10) { return float(Shown(x, 50).r) / 255; }

    std::string clicks;
};

TEST_F(CoversTest, TheStrongestRequestDarkensTheScreen) {
    MakeButtons();
    const Ref<ScreenCover>& cover = ScreenCover::Instance();
    auto half = cover->Register(0.5f, true);
    EXPECT_TRUE(cover->IsCover().Get());
    StepSeconds(0.1);
    EXPECT_NEAR(Light(), 0.6f, 0.1f);
    StepSeconds(0.2);
    EXPECT_NEAR(Light(), 0.5f, 0.01f);

    auto black = cover->Register(2, true);
    Step();
    EXPECT_EQ(Light(), 0);
    black->Dispose();
    StepSeconds(0.2);
    EXPECT_NEAR(Light(), 0.5f, 0.01f);
    Tap(Find("Left"));
    EXPECT_EQ(Clicks(), "");

    // What still fades out lets touches through.
    half->SetParams(0.9f);
    StepSeconds(0.2);
    half->SetEnabled(false);
    EXPECT_TRUE(cover->IsCover().Get());
    Tap(Find("Left"));
    EXPECT_EQ(Clicks(), "Left");
    StepSeconds(0.3);
    EXPECT_FALSE(cover->IsCover().Get());
    EXPECT_EQ(Light(), 1);
}

TEST_F(CoversTest, TheGamepadRestsBelowACover) {
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    Step();
    auto cover = ScreenCover::Instance()->Register(0.5f, true);
    StepSeconds(0.2);
    auto guard = ScreenGuard::Instance()->Register(0, true);
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Disable);
    cover->Dispose();
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Disable);
    guard->Dispose();
    EXPECT_TRUE(ScreenCover::Instance()->IsCover().Get());  // It still fades out.
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Default);
    auto protect = ScreenProtect::Instance()->Register(0, true);
    EXPECT_TRUE(ScreenProtect::Instance()->IsCover().Get());
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Default);
    Input::Reset();
}

TEST_F(CoversTest, OnlyWhatIsSeenThroughAHoleCanBeUsed) {
    MakeButtons();
    auto cover = ScreenCover::Instance()->Register(1, true);
    auto hole = ScreenCover::Instance()->RegisterHole(Find("Left"), true);
    StepSeconds(0.4);
    EXPECT_EQ(Light(), 1);
    // Still coming down on its target.
    Tap(Find("Left"));
    EXPECT_EQ(Clicks(), "");
    StepSeconds(0.2);
    EXPECT_EQ(Light(10), 1);
    EXPECT_EQ(Light(150), 0);
    Tap(Find("Left"));
    Tap(Find("Right"));
    EXPECT_EQ(Clicks(), "Left");
    EXPECT_FALSE(Get<Button>("Right").IsEnabled());

    hole->SetParams(Find("Right"));
    StepSeconds(0.6);
    EXPECT_EQ(Light(10), 0);
    EXPECT_EQ(Light(150), 1);
    EXPECT_FALSE(Get<Button>("Left").IsEnabled());

    // The hole goes with its target.
    DestroyNow(Find("Right"));
    StepSeconds(0.1);
    EXPECT_EQ(Light(150), 0);
    EXPECT_TRUE(Get<Button>("Left").IsEnabled());
    hole->Dispose();
    cover->Dispose();
    StepSeconds(0.3);
    EXPECT_EQ(Light(10), 1);
}

TEST_F(CoversTest, WhatTwoHaveSwitchedOffWaitsForBoth) {
    MakeButtons();
    Button &left = Get<Button>("Left"), &right = Get<Button>("Right");
    right.SetEnabled(false);  // By somebody else, so it is his to switch on again.
    auto first = BehaviourDisablerList::GetComponentsInScene<Button>();
    auto second = BehaviourDisablerList::GetComponentsInChildren<Button>(&left);
    first.Dispose();
    EXPECT_FALSE(left.IsEnabled());
    second.Dispose();
    EXPECT_TRUE(left.IsEnabled());
    EXPECT_FALSE(right.IsEnabled());
}

TEST_F(CoversTest, PartsOfTheUIShowThatSomethingIsOnItsWay) {
    MakeButtons();
    Ref<SceneObject> left = Find("Left");
    auto countMarks = [&] { return left->GetTransform()->ChildCount(); };
    auto first = UIOverlayLoadingMarkManager::Instance()->Register(left, true);
    auto second = UIOverlayLoadingMarkManager::Instance()->Register(left, true);
    Step();
    ASSERT_EQ(countMarks(), 1);
    EXPECT_EQ(left->GetTransform()->Child(0)->GetSceneObject()->GetComponent<UiComponent>().ScreenArea(),
              Rect(0, 6, 96, 96));
    Tap(left);
    EXPECT_EQ(Clicks(), "Left");
    first->Dispose();
    Step();
    EXPECT_EQ(countMarks(), 1);
    second->SetEnabled(false);
    Step();
    EXPECT_EQ(countMarks(), 0);
    second->SetEnabled();
    DestroyNow(left);
    Step(2);
}

TEST_F(CoversTest, AMarkShowsOnlyWhatTakesTime) {
    const Ref<LoadingMark>& mark = LoadingMark::Instance();
    bool wasSeen = false;
    mark->OnShow().Subscribe(mark, [&](bool isSeen) { wasSeen |= isSeen; });
    StepSeconds(0.2);
    auto request = mark->Register(true);
    StepSeconds(0.1);
    request->SetEnabled(false);
    StepSeconds(0.3);
    EXPECT_FALSE(wasSeen);

    request->SetEnabled();
    StepSeconds(0.35);
    EXPECT_TRUE(mark->OnShow().Get());
    // Another mark in the same corner sends it away.
    auto saving = SavingMark::Instance()->Register(true);
    StepSeconds(0.3);
    EXPECT_TRUE(SavingMark::Instance()->OnShow().Get());
    EXPECT_FALSE(mark->OnShow().Get());
    saving->Dispose();
    StepSeconds(0.25);
    EXPECT_FALSE(mark->OnShow().Get());
    StepSeconds(0.25);
    EXPECT_TRUE(mark->OnShow().Get());
    request->Dispose();
    StepSeconds(0.2);
    EXPECT_FALSE(mark->OnShow().Get());
}

// The player is told not to switch the game off meanwhile.
TEST_F(CoversTest, TheSavingMarkIsThereUntilAllIsOnTheDisk) {
    SavingMark::Instance();
    StepSeconds(0.2);
    const Ref<SaveDataManager>& manager = SaveDataManager::Instance();
    for (const char* key : {"a", "b"}) manager->SetData({"Game", key}, SaveRawData(ByteRange("1")), 0);
    for (int i = 0; i < 10; i++) {
        StepSeconds(0.5);
        EXPECT_TRUE(SavingMark::Instance()->OnShow().Get()) << "the clock of the worker runs more slowly";
    }
    ASSERT_TRUE(manager->Commit(10'000));
    while (manager->Processing().Get()) StepSeconds(0.1), usleep(10'000);
    StepSeconds(0.4);
    EXPECT_FALSE(SavingMark::Instance()->OnShow().Get());
}

}  // namespace
}  // namespace Zelk
