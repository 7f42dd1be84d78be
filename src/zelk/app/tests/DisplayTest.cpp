/*
 * Checks how the services for display, loading, links and permissions turn requests into device
 * calls. The fixture puts a recording device in place of the real one; a test changes its fields,
 * announces a resize where one is needed, and compares the calls written down. TakeCalls also
 * empties that record, so where it stands in a test decides which calls belong to which step. The
 * managers are singletons that live on between the steps of a test and are ended after it.
 */
#include "engine/base/Log.h"
#include "engine/device/RecordingDevice.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Button.h"
#include "zelk/app/device/AndroidUtil.h"
#include "zelk/app/device/NeverSleepManager.h"
#include "zelk/app/device/OpenURLButton.h"
#include "zelk/app/display/BlackScreen.h"
#include "zelk/app/display/DisplayAndroidExt.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/display/ScreenResolutionSettings.h"
#include "zelk/app/display/StatusBarManager.h"
#include "zelk/app/loading/BackgroundLoadingPriority.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class DisplayTest : public FrameFixture {
protected:
    // The recorder must be in place before a test first asks for a manager, since making one can
    // already call the device: in the phone test, Instance() alone leads to a SetResolution.
    DisplayTest() {
        Device::Replace(&device);
        DisplayAndroidExt::Reset();
    }
    // Singletons end first, while calls they make to the device still reach a living object. The
    // device is a member and dies after this body, so it has to be taken out of use here.
    ~DisplayTest() override {
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
        DisplayAndroidExt::Reset();
    }
    // Without a safe area the whole screen counts as usable. TellResize is what lets managers that
    // already exist notice the new values.
    void SetScreen(PixelSize size, Rect safeArea = {}) {
        device.screenSize = size;
        device.safeArea = safeArea;
        Application::TellResize();
    }

    RecordingDevice device;
};

TEST_F(DisplayTest, KnowsWhereTheUIMayBe) {
    struct Case {
        const char* name;
        PixelSize screen;
        Rect device;
        // Height in pixels that is taken off the bottom of the area.
        float banner;
        Rect area;
        // Fractions of the screen's size, counted from the bottom left.
        Vector2 anchorMin, anchorMax;
    };
    // With a notch and a banner, the area starts at 150 and ends at 1900 of 2000 pixels, which
    // gives the anchors 0.075 and 0.95. On the wide screen 900 * 16 / 9 = 1600 pixels are used for
    // the UI, so 200 of 2000 stay free on either side: 0.1 and 0.9. That limit touches the anchors
    // alone, while the reported area stays 2000 wide. A device area only 90 high is not believed,
    // and the full screen is used.
    const Case cases[] = {
        {"all of it", {1600, 900}, {}, 0, {0, 0, 1600, 900}, {0, 0}, {1, 1}},
        {"unknown", {1000, 2000}, {0, 0, 1000, 90}, 0, {0, 0, 1000, 2000}, {0, 0}, {1, 1}},
        {"wider than 16 to 9", {2000, 900}, {}, 0, {0, 0, 2000, 900}, {0.1f, 0}, {0.9f, 1}},
        {"a notch and a banner",
         {1000, 2000},
         {0, 0, 1000, 1900},
         150,
         {0, 150, 1000, 1750},
         {0, 0.075f},
         {1, 0.95f}},
    };
    Ref<RectTransform> rect = SceneObject::CreateRect("UI")->TryGetComponent<RectTransform>();
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        SetScreen(each.screen, each.device);
        ScreenResolutionManager::Instance()->SetAdBannerSpace(each.banner);
        EXPECT_EQ(ScreenResolutionManager::GetSafeArea(), each.area);
        EXPECT_EQ(ScreenResolutionManager::Instance()->SafeAreaResolution().Get(), Size2D(each.area.Size()));
        ScreenResolutionManager::ApplySafeArea(rect);
        EXPECT_TRUE(AreClose(rect->AnchorMin(), each.anchorMin));
        EXPECT_TRUE(AreClose(rect->AnchorMax(), each.anchorMax));
    }
}

TEST_F(DisplayTest, APhoneDrawsNoFinerThanTheEyeSees) {
    device.dpi = 480;
    const Ref<ScreenResolutionManager>& manager = ScreenResolutionManager::Instance();
    // The full 1080 x 2340 at 480 dpi is brought down to 320 dpi: 1080 * 320 / 480 = 720 and 2340
    // * 320 / 480 = 1560.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetResolution 720 x 1560 full screen"));
    EXPECT_EQ(manager->GetDPICount(), 10);
    // An index outside the list is moved to its nearest end, so -3 gives the coarsest step and 10,
    // one past the last, the finest.
    EXPECT_EQ(manager->GetDPIAt(-3), 120);
    EXPECT_EQ(manager->GetDPIAt(10), 480);
    EXPECT_EQ(manager->GetSizeAt(10), Size2D(1080, 2340));
    EXPECT_EQ(manager->GameResolution().Get(), Size2D(720, 1560));
    // 2.54 cm are one inch, so the result is the reduced 320 dpi and not the panel's own 480.
    EXPECT_FLOAT_EQ(ScreenResolutionManager::CMToScreen(2.54f), 320);
    EXPECT_TRUE(AreClose(ScreenResolutionManager::ScreenToCM({320, 640}), {2.54f, 5.08f}));
    EXPECT_FLOAT_EQ(ScreenResolutionManager::DpiRate(), 320 / 480.f);
    // 540 is half the panel's width of 1080, hence half of its 480 dpi.
    EXPECT_FLOAT_EQ(ScreenResolutionManager::CalcDPI(540), 240);
    EXPECT_FLOAT_EQ(ScreenResolutionManager::GetScreenMaxinumAspect(), 1560 / 720.f);

    // The UI stays finer than the game. Of two wishes in one frame the last counts.
    manager->ChangeResolution(0);
    manager->ChangeResolution(2);
    // The new size is not set inside the call. The picture goes black first, the device is called
    // in the next frame, and five frames later the black is gone.
    EXPECT_TRUE(BlackScreen::Instance()->IsBlack());
    Step();
    // Screen and game part here: 540 of 1080 pixels is 240 dpi for the UI, while 450 of 1080 is
    // 200 dpi for the game.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetResolution 540 x 1170 full screen"));
    EXPECT_EQ(manager->GameResolution().Get(), Size2D(450, 975));
    Step(5);
    EXPECT_FALSE(BlackScreen::Instance()->IsBlack());

    // A screen that may not change now keeps its size, and the game comes as near as it can.
    auto transition = manager->RegisterResolutionLock(true);
    manager->ChangeResolution(0);
    manager->ChangeResolution(9);
    // While the lock is held the screen's size is not touched, so there is nothing to hide behind
    // black. The game asks for the finest step but is cut to the 540 x 1170 that the screen has.
    EXPECT_FALSE(BlackScreen::Instance()->IsBlack());
    EXPECT_EQ(manager->GameResolution().Get(), Size2D(540, 1170));
    EXPECT_EQ(manager->ScreenResolution().Get(), Size2D(540, 1170));
    transition->Dispose();
    device.SetOrientation(Orientation::LandscapeLeft);
    // Drops whatever was recorded up to the turn, so that the check below sees just the last
    // change.
    device.TakeCalls();
    manager->ChangeResolution(9);
    Step();
    // On its side the screen has its width and height swapped: 1080 x 2340 becomes 2340 x 1080.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetResolution 2340 x 1080 full screen"));
}

TEST_F(DisplayTest, AWindowIsAsThePlayerWants) {
    device.isHandheld = false;
    device.displayModes = {{1, {1024, 768}, 60}};
    SetScreen({800, 600});
    const Ref<ScreenResolutionManager>& manager = ScreenResolutionManager::Instance();
    manager->ApplyFullScreen(true);
    EXPECT_THAT(device.TakeCalls(), IsEmpty());
    manager->ApplyFullScreen(false);
    ScreenResolutionSettings::Instance()->SetSize({640, 480});
    manager->ApplyFullScreen(false);
    EXPECT_EQ(manager->ScreenResolution().Get(), Size2D(640, 480));
    ScreenResolutionSettings::Instance()->SetFullScreen(true);
    manager->ApplyFullScreen(true);
    // Without a size in the settings the window takes the display's width and 100 pixels less than
    // its height: 768 - 100 = 668. Then the size from the settings is used, and full screen takes
    // the display mode's 1024 x 768.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetResolution 1024 x 668", "SetResolution 640 x 480",
                                                "SetResolution 1024 x 768 full screen"));
    // On another display.
    device.dpi = 160;
    SetScreen({1000, 700});
    // The resize has made the manager work out its list again, so the last step is now the new
    // display's 160 dpi.
    EXPECT_EQ(manager->GetDPIAt(99), 160);
    EXPECT_EQ(manager->GameResolution().Get(), Size2D(1000, 700));
}

TEST_F(DisplayTest, TheStatusBarFillsTheRoomAboveTheGame) {
    StatusBarManager::Instance();
    EXPECT_THAT(device.TakeCalls(), IsEmpty());
    SetScreen({1000, 2000}, {0, 0, 1000, 1940});
    SetScreen({1000, 2000}, {0, 0, 1000, 1930});
    // The room above is 2000 - 1940 = 60 pixels, then 70. The second resize changes nothing about
    // the flags, so it leaves no second call.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetWindowFlags 2048 of 3072"));
    SetScreen({2000, 1000}, {60, 0, 1940, 940});
    // Again 60 pixels are free above, but the screen is now wider than high, and the other of the
    // two bits in 3072 is set.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetWindowFlags 1024 of 3072"));
}

TEST_F(DisplayTest, FindsTheBestFineMode) {
    Log::Listener quiet([](const Log::Entry&) {});
    device.displayModes = {{1, {1920, 1080}, 120}, {2, {3840, 2160}, 30}, {3, {2160, 3840}, 60},
                           {4, {3840, 2160}, 60},  {5, {5120, 2880}, 60}, {6, {4096, 2160}, 0}};
    EXPECT_FALSE(DisplayAndroidExt::IsSupported4KMode());
    // Before the modes are collected this must have no effect: the record below holds no call for
    // it.
    DisplayAndroidExt::Set4KMode(true);
    DisplayAndroidExt::CollectDisplayModes();
    // Collecting again replaces the list instead of adding to it, so there are 6 modes and not 12.
    DisplayAndroidExt::CollectDisplayModes();
    EXPECT_EQ(DisplayAndroidExt::DisplayModes().size(), 6u);
    DisplayAndroidExt::Set4KMode(true);
    DisplayAndroidExt::Set4KMode(false);
    // Mode 3 wins with 60 Hz over the 30 Hz of mode 2; the larger mode 5 and mode 6 with its rate
    // of 0 are passed over. Going back picks mode 1, whose 1920 x 1080 is turned upright for
    // SetResolution.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetDisplayMode 3", "SetResolution 2160 x 3840 full screen",
                                                "SetDisplayMode 1", "SetResolution 1080 x 1920 full screen"));
}

TEST_F(DisplayTest, StaysBrightWhileSomethingIsWatched) {
    auto film = NeverSleepManager::Instance()->Register(true);
    film->Dispose();
    // Sleep is allowed to begin with, forbidden while the request is enabled, and allowed again
    // once it is disposed.
    EXPECT_THAT(device.TakeCalls(), ElementsAre("SetMaySleep true", "SetMaySleep false", "SetMaySleep true"));
}

TEST_F(DisplayTest, LoadsAsFastAsTheFirstRequestSays) {
    LoadingPriority before = Assets::GetLoadingPriority();
    auto manager = BackgroundLoadingPriority::Instance();
    manager->Register(LoadingPriority::Low);
    // Registered without being enabled, so the request has no effect yet.
    EXPECT_EQ(Assets::GetLoadingPriority(), before);
    auto first = manager->Register(LoadingPriority::High, true);
    auto second = manager->Register(LoadingPriority::High, true);
    // The second request is still enabled and keeps the priority high. The old value returns only
    // when the last one is gone.
    first->Dispose();
    EXPECT_EQ(Assets::GetLoadingPriority(), LoadingPriority::High);
    second->Dispose();
    EXPECT_EQ(Assets::GetLoadingPriority(), before);
    // The returned handle is dropped, yet the request stays in force. Ending the manager is then
    // what restores the old priority.
    manager->Register(LoadingPriority::High, true);
    EXPECT_EQ(Assets::GetLoadingPriority(), LoadingPriority::High);
    SingletonUtil::FinishAll();
    EXPECT_EQ(Assets::GetLoadingPriority(), before);
}

TEST_F(DisplayTest, AButtonOpensItsLink) {
    Ref<SceneObject> object = SceneObject::CreateRect("Help");
    object->AddComponent<OpenURLButton>()->URL = "https://example.com/help";
    // The component gets a frame to start before the click. The test adds no Button itself and
    // relies on OpenURLButton to bring one.
    Step();
    object->TryGetComponent<Button>()->Click();
    EXPECT_THAT(device.TakeCalls(), ElementsAre("OpenLink https://example.com/help"));
}

TEST_F(DisplayTest, KnowsWhatThePhoneAllows) {
    // The device knows permissions by their full names, so the check has to put
    // "android.permission." before the name of the enum value.
    device.permissions = {"android.permission.ACCESS_FINE_LOCATION"};
    EXPECT_TRUE(AndroidUtil::CheckSelfPermission(AndroidPermission::ACCESS_FINE_LOCATION));
    EXPECT_FALSE(AndroidUtil::CheckSelfPermission(AndroidPermission::READ_EXTERNAL_STORAGE));
}

}  // namespace
}  // namespace Zelk
