/*
 * Checks how requests, touches and the display decide the frame rate. Upper requests say how much
 * is needed, while lower requests permit going below the full 60; with both, the highest rate
 * asked for wins. Rises show quickly but falls take many frames, so most tests let the rate settle
 * before they compare.
 */
#include "zelk/app/time/FramerateManager.h"

#include "engine/device/RecordingDevice.h"
#include "engine/input/PointerSource.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/FramerateRequests.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

class FramerateManagerTest : public FrameFixture {
protected:
    // The span points into the vector, so touches may be replaced between frames but not while a
    // reader holds the span.
    struct Fingers final : PointerSource {
        std::span<const Touch> Touches() const override { return touches; }
        std::vector<Touch> touches;
    };

    // Device and fingers are in place before the manager is made, so that it never meets the real
    // ones.
    FramerateManagerTest() {
        Device::Replace(&device);
        PointerSource::Replace(&fingers);
        ApplicationUtil::Initialize();
        manager = FramerateManager::Instance();
        Step();
    }
    ~FramerateManagerTest() override {
        SingletonUtil::FinishAll();
        PointerSource::Replace(nullptr);
        Device::Replace(nullptr);
    }
    /// Until nothing falls any more.
    float Settle() {
        Step(3 * 64);
        return manager->DynamicFramerate();
    }

    RecordingDevice device;
    Fingers fingers;
    Ref<FramerateManager> manager;
};

TEST_F(FramerateManagerTest, RisesAtOnceAndFallsSlowly) {
    // An upper request alone does not slow anything down; the rate stays at 60 until a lower
    // request allows less.
    auto high = manager->RegisterUpper(45, true);
    EXPECT_EQ(Settle(), 60);
    auto still = manager->RegisterLower(20, true);
    Step(32);
    // The rate is held at first: after 32 frames it has not moved, and 8 more bring it halfway
    // from 60 to 45, to 52.5.
    EXPECT_EQ(manager->DynamicFramerate(), 60);
    Step(8);
    EXPECT_EQ(manager->DynamicFramerate(), 52.5f);
    // The handle is dropped but the request lives on, which is why 30 remains once the 45 is
    // disposed.
    manager->RegisterUpper(30, true);
    EXPECT_EQ(Settle(), 45);
    high->Dispose();
    EXPECT_EQ(Settle(), 30);
    auto quick = manager->RegisterUpper(55, true);
    // There is no Step before this check: a rise takes effect within the call.
    EXPECT_EQ(manager->DynamicFramerate(), 55) << "at once";
    quick->Dispose();
    EXPECT_EQ(Settle(), 30);
    // Has no handle to dispose; the wish runs out by itself and the rate falls back to 30.
    manager->OneShotUpper(50);
    Step();
    EXPECT_EQ(manager->DynamicFramerate(), 50);
    EXPECT_EQ(Settle(), 30);
    still->Dispose();
    Step();
    EXPECT_EQ(manager->DynamicFramerate(), 60);
}

TEST_F(FramerateManagerTest, ObjectsAskWhileTheyAreSwitchedOn) {
    Ref<SceneObject> screen = SceneObject::Create("Screen"), fountain = SceneObject::Create("Fountain");
    Ref<FramerateLower> still = screen->AddComponent<FramerateLower>();
    EXPECT_EQ(Settle(), 30);
    auto stiller = manager->RegisterLower(20, true);
    still->SetEnabled(false);
    // The disabled component no longer asks for its 30, so the manager's own request for 20
    // decides.
    EXPECT_EQ(Settle(), 20);
    fountain->AddComponent<FramerateUpper>();
    EXPECT_EQ(Settle(), 30);
    DestroyNow(fountain);
    EXPECT_EQ(Settle(), 20);
}

TEST_F(FramerateManagerTest, FollowsTheFingers) {
    manager->RegisterLower(20, true);
    struct Case {
        const char* name;
        TouchPhase phase;
        Vector2 delta;
        float framerate;
    };
    for (const Case& each :
         {Case{"comes down", TouchPhase::Began, {}, 60}, Case{"rests", TouchPhase::Stationary, {}, 30},
          Case{"trembles", TouchPhase::Moved, {1, 0}, 30}, Case{"moves", TouchPhase::Moved, {0, 2}, 60},
          Case{"leaves", TouchPhase::Ended, {0, 2}, 20}}) {
        SCOPED_TRACE(each.name);
        // The same touch is reported in each frame until the next case, so a settled value belongs
        // to its phase. A movement of 1 pixel counts as rest, one of 2 as a real move.
        fingers.touches = {{0, each.phase, {}, each.delta}};
        EXPECT_EQ(Settle(), each.framerate);
    }
}

TEST_F(FramerateManagerTest, OffersWhatTheDisplayCanShow) {
    struct Case {
        float display;
        std::vector<int> rates;
    };
    // A display of 59 Hz is treated as 60. Beyond that, common steps below the display's rate are
    // offered, and its own rate comes last.
    for (const Case& each : {Case{0, {20, 30, 60}}, Case{59, {20, 30, 60}}, Case{75, {20, 30, 60, 75}},
                             Case{144, {20, 30, 60, 90, 120, 144}}}) {
        SCOPED_TRACE(each.display);
        device.displayModes[0].refreshRate = each.display;
        Application::TellResize();
        std::vector<int> rates;
        for (int i = 0; i < manager->RefreshRateListCount(); i++)
            rates.push_back(manager->GetRefreshRateAt(i));
        EXPECT_EQ(rates, each.rates);
        EXPECT_EQ(FramerateManager::MaxRefreshRate(), rates.back());
    }
    manager->SetTargetFramerate(45);
    // The list is still that of the 144 Hz display. 45 is not in it and falls to index 1, which is
    // 30; index 7 is past the end and becomes the last entry.
    EXPECT_EQ(manager->CurrentRefreshRateListIndex(), 1);
    manager->SetCurrentRefreshRateListIndex(7);
    EXPECT_EQ(manager->TargetFramerate(), 144);
}

TEST_F(FramerateManagerTest, TheGameGoesOnBetweenFewPictures) {
    manager->SetTargetFramerate(8);
    Step();
    // Pictures come after whole numbers of updates. Here every second update is drawn, so the
    // wanted 8 becomes 10. With 40 updates per second, 40 / 8 = 5 is whole and 8 is met exactly.
    EXPECT_EQ(manager->RenderFramerate(), 10);
    std::int64_t before = Time::RenderedFrame();
    Step(20);
    EXPECT_EQ(Time::RenderedFrame() - before, 10);
    manager->RegisterLowerLimitUpdateFramerate(40, true);
    Step();
    EXPECT_EQ(manager->RenderFramerate(), 8);
}

}  // namespace
}  // namespace Zelk
