#include <sys/resource.h>

#include <csignal>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/RecordingDevice.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/rendering/capture/ScreenShotManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"
#include "zelk/rendering/capture/ScreenWithUICopyRenderTexture.h"
#include "zelk/rendering/capture/UIHiddenManager.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/rendering/passes/GraphicsUtil.h"
#include "zelk/rendering/sharing/Downscaling.h"
#include "zelk/rendering/sharing/Gallary.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

class ScreenShotTest : public CaptureFixture {
protected:
    /// Black pictures over quarters of the scene: an ordinary one at the bottom left, a marked one at the
    /// bottom right, and one at the top left that is only in pictures.
    void MakeUI() {
        canvas = SceneObject::CreateRect("UI");
        canvas->AddComponent<Canvas>();
        Cover("Ordinary", {0, 0});
        Cover("Marked", {0.5f, 0})->AddComponent<WithoutScreenshot>();
        Ref<SceneObject> inverted = Cover("Inverted", {0, 0.5f});
        inverted->SetActive(false);
        inverted->AddComponent<WithoutScreenshot>()->invert = true;
        inverted->SetActive(true);
        Step();
        ASSERT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
    }
    Ref<SceneObject> Cover(std::string_view name, Vector2 corner) {
        Ref<SceneObject> object = SceneObject::CreateRect(name, canvas->GetTransform());
        Ref<Picture> picture = object->AddComponent<Picture>();
        picture->SetColor(Color::Black());
        picture->GetRect().SetAnchorMin(corner);
        picture->GetRect().SetAnchorMax(corner + Vector2{0.5f, 0.5f});
        picture->GetRect().SetSizeDelta({});
        return object;
    }

    struct Shot {
        Ref<Texture2D> picture;
        bool isOver = false;
    };
    static Task<> Take(std::shared_ptr<Shot> shot, CancellationToken token, ScreenShotUI ui, bool isSlow) {
        try {
            Ref<ScreenShotManager> manager = ScreenShotManager::Instance();
            shot->picture = isSlow ? co_await manager->StartScreenShotSlowShutter(token, ui)
                                   : co_await manager->StartScreenShot(token, ui);
        } catch (const OperationCancelled&) {
        }
        shot->isOver = true;
    }
    static std::shared_ptr<Shot> Start(ScreenShotUI ui, CancellationToken token = {}, bool isSlow = false) {
        auto shot = std::make_shared<Shot>();
        Take(shot, token, ui, isSlow).Forget();
        return shot;
    }
    std::string QuartersOf(const std::shared_ptr<Shot>& shot) {
        for (int i = 0; i < 100 && !shot->isOver; i++) Step();
        return shot->picture ? Quarters(shot->picture->Pixels()) : "none";
    }

    Ref<SceneObject> canvas;
};

TEST_F(ScreenShotTest, LeavesOutWhatIsAsked) {
    MakeScene();
    MakeUI();
    EXPECT_EQ(QuartersOf(Start(ScreenShotUI::None)), "..BW");
    EXPECT_EQ(QuartersOf(Start(ScreenShotUI::Recommended)), ".G.W");
    EXPECT_EQ(QuartersOf(Start(ScreenShotUI::All)), "RGBW");
    // Also when this frame is drawn already.
    std::shared_ptr<Shot> late;
    Subscription end = FrameLoop::OnEndOfFrame().First().Subscribe([&] { late = Start(ScreenShotUI::All); });
    Step();
    EXPECT_EQ(QuartersOf(late), "RGBW");
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(ScreenShotTest, HidesWhatAppearsBeforeThePictureIsTaken) {
    MakeScene();
    MakeUI();
    auto appear = [&] {
        canvas = SceneObject::CreateRect("Late");
        canvas->AddComponent<Canvas>();
        Cover("Marked", {0.5f, 0})->AddComponent<WithoutScreenshot>();
    };
    for (auto [ui, shown] : {std::pair(ScreenShotUI::All, "RGBW"), {ScreenShotUI::Recommended, ".G.W"}}) {
        auto shot = Start(ui);
        // In a scene that has just been loaded, and after all updates.
        Scenes::Create("Next");
        appear();
        auto last = [](auto appear) -> Task<> {
            co_await WaitAfterLateUpdate();
            appear();
        };
        last(appear).Forget();
        EXPECT_EQ(QuartersOf(shot), shown);
        Step();
        EXPECT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
    }
}

TEST_F(ScreenShotTest, IsUprightAtEverySize) {
    MakeScene();
    for (Size2D size : {Size2D(64, 36), Size2D(37, 91), Size2D(301, 7), Size2D(1281, 719)}) {
        SetScreen(size.width, size.height);
        auto shot = Start(ScreenShotUI::All);
        EXPECT_EQ(QuartersOf(shot), "RGBW") << size.width << " x " << size.height;
        EXPECT_EQ(Size2D(shot->picture->Width(), shot->picture->Height()), size);
    }
}

TEST_F(ScreenShotTest, LeavesOutTheBordersOfTheDevice) {
    RecordingDevice device;
    device.screenSize = {640, 320};
    device.safeArea = {80, 160, 480, 120};
    Device::Replace(&device);
    MakeScene();
    auto shot = Start(ScreenShotUI::None);
    EXPECT_EQ(QuartersOf(shot), "BWBW");
    EXPECT_EQ(Size2D(shot->picture->Width(), shot->picture->Height()), Size2D(480, 120));
    Device::Replace(nullptr);
}

TEST_F(ScreenShotTest, PicturesTakenTogetherDoNotDisturbEachOther) {
    MakeScene();
    MakeUI();
    auto all = Start(ScreenShotUI::All), none = Start(ScreenShotUI::None),
         marked = Start(ScreenShotUI::Recommended);
    EXPECT_EQ(QuartersOf(marked), ".G.W");
    EXPECT_EQ(QuartersOf(all), "RGBW");
    EXPECT_EQ(QuartersOf(none), "..BW");
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
}

TEST_F(ScreenShotTest, ShowsTheUIAgainWhenItIsCancelled) {
    MakeScene();
    MakeUI();
    for (ScreenShotUI ui : {ScreenShotUI::Recommended, ScreenShotUI::All})
        for (bool isSlow : {false, true}) {
            CancellationSource source;
            auto shot = Start(ui, source.Token(), isSlow);
            Step();
            source.Cancel();
            EXPECT_EQ(QuartersOf(shot), "none");
            Step();
            EXPECT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
            EXPECT_EQ(Time::Scale(), 1);
        }
}

TEST_F(ScreenShotTest, ABlackScreenAndAPictureEachGiveBackWhatTheyHide) {
    MakeScene();
    MakeUI();
    auto black = UIHiddenManager::Instance()->Register(true);
    WithoutScreenshot::Hide();
    black->SetEnabled(false);
    black->SetEnabled(true);
    WithoutScreenshot::Hide();
    WithoutScreenshot::Show();
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");
    black->Dispose();
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "..BW");
}

TEST_F(ScreenShotTest, ASlowShutterAveragesLight) {
    MakeScene();
    auto shot = Start(ScreenShotUI::None, {}, true);
    EXPECT_EQ(QuartersOf(shot), "RGBW");
    squares[0]->SharedMaterials()[0]->SetColor("_Color", Color32(90, 90, 90));
    shot = Start(ScreenShotUI::None, {}, true);
    QuartersOf(shot);
    EXPECT_NEAR(shot->picture->Pixels().Pixel(4, 4).g, 90, 1);
}

TEST_F(ScreenShotTest, AllWaysToCopyTheFrameAreUpright) {
    MakeScene();
    std::shared_ptr<IScreenWithUICopyRenderTexture> ways[] = {
        std::make_shared<ScreenWithUICopyRenderTexture>(), std::make_shared<ScreenWithUIReadRenderTexture>(),
        std::make_shared<ScreenWithUIDirectReadRenderTexture>()};
    for (const auto& way : ways) {
        way->CaptureAsync(0.5f).Forget();
        EXPECT_TRUE(way->IsRendering());
        Step();
        EXPECT_FALSE(way->IsRendering());
        Ref<RenderTexture> shown = New<RenderTexture>(32, 16);
        Graphics::Blit(way->GetTexture(), shown);
        EXPECT_EQ(Quarters(shown), "RGBW");
        way->Dispose();
        EXPECT_EQ(way->GetTexture(), nullptr);
    }
}

TEST_F(ScreenShotTest, CountsCopiesOfTheFrameForEachSetOfWishes) {
    MakeScene();
    Ref<ScreenWithUICopyManager> manager = ScreenWithUICopyManager::Instance();
    auto copies = [&] { return manager->GetRenderedChangedCounter().Counter(); };
    auto all = manager->Register(-1, true);
    Step(60);
    EXPECT_EQ(copies(), 60);
    auto slow = manager->Register(20, true);
    Step(60);
    EXPECT_NEAR(copies(), 20, 1);
    manager->Register(30, true);
    EXPECT_EQ(copies(), 0);
    Step(60);
    EXPECT_NEAR(copies(), 30, 1);

    // At the end of a frame its copy is there at once, and there is only one.
    int before = -1, after = -1;
    Subscription request;
    Subscription late = FrameLoop::OnEndOfFrame().First().Subscribe([&] {
        request = manager->RequestRender([&](const Ref<Texture>&) { before = copies(); });
        request = manager->RequestRender([&](const Ref<Texture>&) { after = copies(); });
    });
    Step();
    EXPECT_GE(before, 0);
    EXPECT_EQ(after, before);
    EXPECT_TRUE(Graphics::Globals().IsKeywordOn("ZELK_SCREEN_TEXTURE_WITH_UI"));
}

TEST_F(ScreenShotTest, WhoeverAsksAgainGetsThePictureOfTheNextFrame) {
    MakeScene();
    Ref<ScreenWithUICopyManager> manager = ScreenWithUICopyManager::Instance();
    int called = 0, awaited = 0, alsoAwaited = 0, errors = 0;
    Log::Listener listener([&](const Log::Entry&) { errors++; });
    Function<void()> ask = [&] {
        auto again = [&](const Ref<Texture>&) {
            if (++called < 100) ask();
            throw Error("Asking alone works.");
        };
        manager->RequestRender(again).Detach();
    };
    auto wait = [](Ref<ScreenWithUICopyManager> manager, int* awaited) -> Task<> {
        while (*awaited < 100) {
            co_await manager->WaitRenderAsync();
            ++*awaited;
        }
    };
    for (bool isFrameOver : {false, true}) {
        called = awaited = alsoAwaited = errors = 0;
        auto begin = [&] {
            ask();
            wait(manager, &awaited).Forget();
            wait(manager, &alsoAwaited).Forget();
        };
        Subscription end;
        if (isFrameOver)
            end = FrameLoop::OnEndOfFrame().First().Subscribe(begin);
        else
            begin();
        for (int frame = 1; frame <= 3; frame++) {
            Step();
            EXPECT_EQ(called, frame) << isFrameOver;
            EXPECT_EQ(awaited, frame) << isFrameOver;
            EXPECT_EQ(alsoAwaited, frame) << isFrameOver;
            EXPECT_EQ(errors, frame) << isFrameOver;
        }
        called = awaited = alsoAwaited = 100;
        Step();
    }
}

TEST_F(ScreenShotTest, SavesPicturesWhereThePlayerFindsThem) {
    RecordingDevice device;
    Device::Replace(&device);
    Ref<Texture2D> picture = New<Texture2D>(4, 4);
    EXPECT_TRUE(Gallary::SaveToCameraRoll(picture));
    std::vector<std::string> calls = device.TakeCalls();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_THAT(calls[0], testing::MatchesRegex("ShareFile .*ScreenShot_....-..-.._..-..-..\\.png.*"));
    EXPECT_TRUE(Files::List(device.TemporaryFolder()).empty());

    Log::Listener listener([](const Log::Entry&) {});
    device.canLeave = false;
    EXPECT_FALSE(Gallary::SaveToCameraRoll(picture));

    // Onto a full disk.
    device.canLeave = true;
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit full{20, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(Gallary::SaveToCameraRoll(picture));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(Files::List(device.TemporaryFolder()).empty());
    Device::Replace(nullptr);
}

TEST_F(ScreenShotTest, MakesPicturesSmallEnoughToSend) {
    for (auto [size, small] : {std::pair(Size2D(1920, 1080), Size2D(800, 450)),
                               {{1080, 2220}, {389, 800}},
                               {{799, 500}, {799, 500}},
                               {{9000, 2}, {800, 1}},
                               {{2, 9000}, {1, 800}}}) {
        Ref<Texture2D> sent = Downscaling::Downscale(New<Texture2D>(size.width, size.height));
        EXPECT_EQ(Size2D(sent->Width(), sent->Height()), small);
    }
    Ref<Texture2D> shownOnly = New<Texture2D>(1600, 900);
    shownOnly->ApplyAndForget();
    EXPECT_EQ(Downscaling::Downscale(shownOnly)->Height(), 450);
}

TEST_F(ScreenShotTest, KnowsWhatTheFrameBufferCanDo) {
    MakeScene();
    for (Size2D size : {Size2D(64, 64), {1, 5}, {64, 4}, {1, 1}, {3000, 7}}) {
        SetScreen(size.width, size.height);
        Task<> check = GraphicsUtil::CheckSupport();
        Step();
        EXPECT_TRUE(check.IsDone());
        EXPECT_TRUE(GraphicsUtil::IsSupportedVTF());
        EXPECT_TRUE(GraphicsUtil::IsSupportedFramebufferAlpha()) << size.width << " x " << size.height;
        EXPECT_TRUE(GraphicsUtil::IsSupportedDirectCopyFramebuffer());
        if (size == Size2D(64, 64)) EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");
    }
}

}  // namespace
}  // namespace Zelk
