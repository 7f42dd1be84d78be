#include "engine/base/Log.h"
#include "engine/base/tests/Allocations.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/rendering/capture/ScreenCopyRenderTexture.h"
#include "zelk/rendering/capture/ScreenWithUICopyManager.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

class ScreenCopyTest : public CaptureFixture {
protected:
    static int Copies() { return ScreenCopyManager::Instance()->GetRenderedChangedCounter().Counter(); }
    static bool IsPublished() {
        return Graphics::Globals().IsKeywordOn("ZELK_SCREEN_TEXTURE") &&
               Graphics::Globals().IsKeywordOn("ZELK_SCREEN_BLURED_TEXTURE");
    }
};

TEST_F(ScreenCopyTest, CopiesAsOftenAsTheMostDemandingWants) {
    MakeScene();
    Ref<ScreenCopyManager> manager = ScreenCopyManager::Instance();
    Step(3);
    EXPECT_EQ(Copies(), 0);
    EXPECT_FALSE(IsPublished());

    auto slow = manager->Register(10, true);
    Step(60);  // One second.
    EXPECT_NEAR(Copies(), 10, 1);
    EXPECT_TRUE(IsPublished());
    int before = Copies();
    auto fast = manager->Register(-1, true);
    Step(30);
    EXPECT_EQ(Copies(), before + 30);

    fast->Dispose();
    slow->SetEnabled(false);
    before = Copies();
    Step(30);
    EXPECT_EQ(Copies(), before);
    EXPECT_FALSE(IsPublished());
    EXPECT_EQ(Graphics::Globals().GetTexture("_Zelk_ScreenTex"), Texture::White());
}

TEST_F(ScreenCopyTest, CopiesKeepTheirRateAtUnevenFrames) {
    MakeScene();
    for (int fps : {60, 30, 20}) {
        auto wish = ScreenCopyManager::Instance()->Register(fps, true);
        int before = Copies();
        // 10 seconds; a frame takes between 12 and 21 ms.
        for (int frame = 0; frame < 600; frame++) {
            clock.Advance((frame * 7 % 10 - 4.5) / 1000);
            Step();
        }
        EXPECT_NEAR(Copies() - before, 10 * fps, 3) << fps;
        wish->Dispose();
    }
}

TEST_F(ScreenCopyTest, EachLevelIsBlurredMore) {
    SetScreen(401, 199);
    MakeScene();
    ScreenCopyManager::Instance()->Register(60, true);
    Step();
    Ref<RenderTexture> copy = ScreenCopyManager::Instance()->GetRenderTarget().Raw();
    EXPECT_EQ(Graphics::Globals().GetTexture("_Zelk_ScreenTex"), copy);
    EXPECT_EQ(Size2D(copy->Width(), copy->Height()), Size2D(404, 200));

    // How much of a row is neither red nor green.
    float mixed[3];
    for (int level = 0; level < 3; level++) {
        Ref<RenderTexture> part = New<RenderTexture>(404 >> level, 200 >> level);
        CommandBuffer commands;
        commands.CopyTexture(copy, 0, level, part, 0, 0);
        Graphics::Execute(commands);
        EXPECT_EQ(Quarters(part), "RGBW") << level;
        std::vector<Color> pixels = part->ReadColors();
        auto isMixed = [](Color color) { return color.r > 0.02f && color.g > 0.02f; };
        auto row = pixels.begin() + 20 * part->Width();
        mixed[level] = float(std::count_if(row, row + part->Width(), isMixed)) / float(part->Width());
    }
    EXPECT_LT(mixed[0], 0.01f);
    EXPECT_GT(mixed[1], mixed[0]);
    EXPECT_GT(mixed[2], 2 * mixed[1]);
}

TEST_F(ScreenCopyTest, StillPicturesWaitForTheNextCopy) {
    ScreenPicture::SetScale(0.5f);
    SetScreen(80, 40);
    MakeScene();
    ScreenCopyRenderTexture sharp;
    ScreenBluredCopyRenderTexture soft;
    ScreenStrongBluredCopyRenderTexture strong;
    std::optional<ScreenCopyRenderTexture> dropped(std::in_place);
    sharp.Capture(1);
    soft.Capture(1);
    strong.Capture(0.5f);
    dropped->Capture(1);
    dropped.reset();
    Step();
    EXPECT_EQ(Quarters(sharp.Texture()), "....");  // Nobody wants copies yet.

    ScreenCopyManager::Instance()->Register(60, true);
    Step();
    EXPECT_EQ(Quarters(sharp.Texture()), "RGBW");
    EXPECT_EQ(Quarters(soft.Texture()), "RGBW");
    EXPECT_EQ(Quarters(strong.Texture()), "RGBW");
    EXPECT_EQ(sharp.Texture()->Width(), 40);
    EXPECT_EQ(soft.Texture()->Width(), 20);
    EXPECT_EQ(strong.Texture()->Width(), 5);

    for (const Ref<MeshRenderer>& square : squares) square->SetEnabled(false);
    Step();
    EXPECT_EQ(Quarters(sharp.Texture()), "RGBW");
}

TEST_F(ScreenCopyTest, RequestsAreServedOnceAndInTurn) {
    MakeScene();
    Ref<ScreenCopyManager> manager = ScreenCopyManager::Instance();
    manager->Register(-1, true);

    int first = 0, second = 0;
    Subscription later, inside, failing;
    later = manager->RequestRender([&](const ScreenCopy&) {
        first++;
        inside = manager->RequestRender([&](const ScreenCopy&) { second++; });
    });
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    failing = manager->RequestRender([](const ScreenCopy&) { throw Error("too late"); });
    Step();
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 0);
    Step(3);
    EXPECT_EQ(first, 1);
    EXPECT_EQ(second, 1);
    EXPECT_EQ(logged, std::vector<std::string>{"A request for a copy of the screen: too late"});
}

Task<> PaintRed(Ref<RenderTexture> target) {
    ScreenCopy copy = co_await ScreenCopyManager::Instance()->WaitRenderAsync();
    copy.commands->Blit(*copy.target, target);
}

TEST_F(ScreenCopyTest, TasksAddToTheCommandsOfACopy) {
    MakeScene();
    ScreenCopyManager::Instance()->Register(-1, true);
    Ref<RenderTexture> target = New<RenderTexture>(32, 16), never = New<RenderTexture>(32, 16);
    PaintRed(target).Forget();
    Step();
    EXPECT_EQ(Quarters(target), "RGBW");
    PaintRed(never).Forget();  // Ends with the manager, in silence.
}

TEST_F(ScreenCopyTest, CopiesTheDepth) {
    MakeScene();
    squares[0]->GetTransform()->SetPosition({-50, -50, 600});
    Step();
    ScreenCopyDepthRenderTexture depth;
    depth.Capture(0.5f);
    EXPECT_EQ(depth.Texture()->Width(), 16);
    std::vector<Color> pixels = depth.Texture()->ReadColors();
    EXPECT_NEAR(pixels[2 * 16 + 4].r, 0.6f, 0.001f);
    EXPECT_NEAR(pixels[2 * 16 + 12].r, 0.06f, 0.001f);
    depth.Dispose();
    EXPECT_EQ(depth.Texture(), nullptr);
}

TEST_F(ScreenCopyTest, ASteadyFrameAllocatesNothing) {
    // The driver takes memory as it likes.
    GraphicsDevice::Shutdown();
    MakeScene();
    CameraHolder::Instance();
    ScreenCopyManager::Instance()->Register(-1, true);
    ScreenWithUICopyManager::Instance()->Register(-1, true);
    Step(20);
    Allocations allocations;
    Step(10);
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(Copies(), 30);
    GraphicsDevice::Start();
}

}  // namespace
}  // namespace Zelk
