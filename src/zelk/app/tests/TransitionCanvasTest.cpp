#include "engine/audio/AudioClip.h"
#include "engine/base/Text.h"
#include "engine/ui/events/PointerEvent.h"
#include "engine/ui/events/SendEvent.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/time/PerformanceInstrumentsManager.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/app/transitions/TransitionCanvas.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

/// Takes its time when everything has been updated, as drawing does.
class SlowPicture final : public Component {
public:
    static const Type<SlowPicture> type;
    Function<void()> draw;

private:
    void OnLateUpdate() override { draw(); }
};
const Type<SlowPicture> SlowPicture::type{"Zelk::Test::SlowPicture", Component::type, {}, {.order = 20000}};

class TransitionCanvasTest : public CaptureFixture {
protected:
    void SetUp() override {
        CaptureFixture::SetUp();
        ApplicationUtil::Initialize();
        TimeManager::Instance();
        MakeScene();
        Step(3);
    }

    /// Until something of it can be seen.
    Ref<TransitionCanvas> Play(const std::string& properties, const std::string& code) {
        TransitionCanvasParams params;
        params.transition = Shader::FromText(
            "shader Test\n" + properties + "\nfragment\nvoid main() { " + code + " }\n", "test.shader");
        params.fadeStartTime = 0;
        params.fadeoutTime = 10;
        Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
        canvas->Begin();
        for (int i = 0; i < 10 && !canvas->IsStartedFadeout(); i++) Step();
        Step();
        return canvas;
    }
    static Ref<Texture> Picture(const Ref<TransitionCanvas>& canvas) {
        return canvas->GetSceneObject()->GetComponent<RawImage>().GetTexture();
    }
};

TEST_F(TransitionCanvasTest, ShowsWhatTheShaderMakesOfTheScreenAndItsDepth) {
    squares[0]->GetTransform()->SetPosition({-50, -50, 600});
    Step();
    Play("texture _MainTex\ntexture _DepthTex",
         "result = vec4(texture(_DepthTex, uv).r > 0.3 ? vec3(1.0) : texture(_MainTex, uv).rgb, 1.0);");
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "WGBW");
    // It is a still.
    for (const Ref<MeshRenderer>& square : squares) square->SetEnabled(false);
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "WGBW");
}

TEST_F(TransitionCanvasTest, ABlurGrowsWithoutSteps) {
    Play(
        "texture _MainTex\ntexture _BluredTex",
        "result = vec4(10.0 * abs(textureLod(_MainTex, uv, 0.7) - textureLod(_MainTex, uv, 1.0)).rgb, 1.0);");
    Image frame = Graphics::ReadFrame();
    int brightest = 0;
    for (int i = 0; i < frame.Width() * frame.Height(); i++)
        brightest = std::max<int>(brightest, frame.Pixel(i % frame.Width(), i / frame.Width()).r);
    EXPECT_GT(brightest, 50);
}

TEST_F(TransitionCanvasTest, TellsItsPhasesAndATouchHurriesTheRest) {
    TransitionCanvasParams params;
    params.transition = "Zelk/SceneTransition/FadeTransitionShader";
    params.fadeingTime = 0.2f;
    params.skippable = TransitionCanvasParams::Skippable::Touch;
    Ref<AudioSource> bell = SceneObject::Create("Bell")->AddComponent<AudioSource>();
    params.audioSource = bell;
    auto play = [&](bool isTouched) {
        Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
        float usual = isTouched ? 0.5f : 0.8f;
        bell->SetVolume(usual);
        double begin = clock.Seconds();
        std::string heard;
        // In tenths of a second.
        auto hear = [&](const char* name, const Observable<>& phase) {
            phase.Subscribe(canvas, [&, name] {
                heard += Format("{0} {1}, ", name, int(std::lround((clock.Seconds() - begin) * 10)));
            });
        };
        hear("out", canvas->OnStartFadeout());
        hear("covered", canvas->OnEndFadeout());
        hear("in", canvas->OnStartFadein());
        hear("end", canvas->OnEndFadein());
        float softest = 1;
        canvas->OnFadeinProgress().Subscribe(canvas, [&](float) { softest = bell->Volume(); });
        canvas->Begin();
        for (int i = 0; i < 200 && canvas->IsTransitionNow(); i++) {
            Step();
            if (isTouched && canvas->IsEndedFadeout()) {
                PointerEvent touch;
                SendEvent(canvas->GetSceneObject(), &PressHandler::OnPointerDown, touch);
            }
        }
        EXPECT_LT(softest, 0.3f);
        EXPECT_EQ(bell->Volume(), usual);
        return heard;
    };
    EXPECT_EQ(play(false), "out 1, covered 6, in 9, end 14, ");
    EXPECT_EQ(play(true), "out 1, covered 6, in 7, end 8, ");
}

TEST_F(TransitionCanvasTest, NobodyWaitsForAHookThatWasTakenBack) {
    TransitionCanvasParams params;
    params.transition = "Zelk/SceneTransition/FadeTransitionShader";
    Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
    bool isReady = false;
    auto never = [] { return false; };
    int started = 0;
    canvas->RemoveHook(canvas->OnStartFadeoutAsync([&]() -> Task<> {
        started++;
        co_return;
    }));
    canvas->OnFadinPred([&] { return isReady; });
    TransitionCanvas::HookId lost = canvas->OnFadinPred(never);
    canvas->RemoveHook(canvas->OnFadinAfterPred(never));
    canvas->Begin();
    Step(120);
    EXPECT_TRUE(canvas->IsEndedFadeout() && !canvas->IsStartedFadein());
    EXPECT_EQ(started, 0);
    canvas->RemoveHook(lost);
    Step(5);
    EXPECT_FALSE(canvas->IsStartedFadein()) << "the other one counts";
    isReady = true;
    Step(60);
    EXPECT_FALSE(canvas->IsTransitionNow());
}

TEST_F(TransitionCanvasTest, WhoeverBeginsAnewWhileHeListensHearsOnlyTheNewRun) {
    TransitionCanvasParams params;
    params.transition = "Zelk/SceneTransition/FadeTransitionShader";
    params.fadeoutTime = params.fadeingTime = params.fadeinTime = 0.05f;
    const char* all = "begin ready out covered in end ";
    for (int moment = 0; moment < 6; moment++) {
        Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
        std::string heard;
        bool isFirst = true;
        auto listen = [&](const Observable<>& stream, const char* name, int number) {
            stream.Subscribe(canvas, [&, name, number] {
                heard += name;
                if (number != moment || !std::exchange(isFirst, false)) return;
                heard.clear();
                canvas->Begin();
            });
        };
        listen(canvas->OnStartPreFadeout(), "begin ", 0);
        listen(canvas->OnEndPreFadeout(), "ready ", 1);
        listen(canvas->OnStartFadeout(), "out ", 2);
        listen(canvas->OnEndFadeout(), "covered ", 3);
        listen(canvas->OnStartFadein(), "in ", 4);
        listen(canvas->OnEndFadein(), "end ", 5);
        canvas->Begin();
        for (int i = 0; i < 200 && canvas->IsTransitionNow(); i++) Step();
        EXPECT_EQ(heard, all) << "begun anew at moment " << moment;
        EXPECT_TRUE(canvas->IsFree());
    }
}

TEST_F(TransitionCanvasTest, ASoundEndsWithItsTransition) {
    TransitionCanvasParams params;
    params.transition = "Zelk/SceneTransition/FadeTransitionShader";
    Ref<AudioSource> bell = SceneObject::Create("Bell")->AddComponent<AudioSource>();
    bell->SetClip(AudioClip::FromSamples("bell", std::vector<float>(48000 * 4)));
    params.audioSource = bell;
    for (int steps : {20, 60}) {
        Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
        canvas->Begin();
        Step(steps);
        EXPECT_TRUE(bell->IsPlaying());
        canvas->Cancel();
        Step(2);
        EXPECT_FALSE(bell->IsPlaying());
        EXPECT_EQ(bell->Volume(), 1);
        EXPECT_FALSE(AudioListener::TryGetCurrent());
    }
}

TEST_F(TransitionCanvasTest, TheSecondHalfBeginsWithWhatCoversTheScreen) {
    auto shader = [](const char* text) { return Shader::FromText(text, "test.shader"); };
    TransitionCanvasParams params;
    params.transition =
        shader("shader Cover\nfragment\nvoid main() { result = vec4(0.0, 1.0, 0.0, 1.0); }\n");
    params.fadeinTransition =
        shader("shader Still\ntexture _MainTex\nfragment\nvoid main() { result = texture(_MainTex, uv); }\n");
    params.fadeStartTime = params.fadeoutTime = 0;
    Ref<TransitionCanvas> canvas = SceneTransitionManager::Instance()->ReadyTransitionCanvas(params);
    canvas->Begin();
    int frames = 0;
    for (; canvas->IsTransitionNow(); frames++) {
        Step();
        if (canvas->IsStartedFadein() && !canvas->IsEndedFadein())
            EXPECT_EQ(Quarters(Graphics::ReadFrame()), "GGGG") << frames;
    }
    EXPECT_GT(frames, 20);
}

TEST_F(TransitionCanvasTest, TheLatestLiesAboveThoseThatStillPlay) {
    auto play = [&](const char* colour) { return Play("", Format("result = vec4({0}, 1.0);", colour)); };
    auto shown = [] { return Quarters(Graphics::ReadFrame()); };
    Ref<TransitionCanvas> first = play("1.0, 0.0, 0.0");
    EXPECT_EQ(shown(), "RRRR");
    play("0.0, 1.0, 0.0");
    EXPECT_EQ(shown(), "GGGG");
    first->Finish();
    Step(2);
    EXPECT_EQ(play("0.0, 0.0, 1.0"), first) << "they are used again";
    EXPECT_EQ(shown(), "BBBB");
    Ref<TransitionCanvas> last = play("1.0, 1.0, 1.0");
    EXPECT_EQ(shown(), "WWWW");
    last->Finish();
    Step(2);
    EXPECT_EQ(shown(), "BBBB") << "the others keep their order";
}

TEST_F(TransitionCanvasTest, DrawsLessFinelyWhereDrawingTakesLong) {
    SetScreen(64, 32);
    double milliseconds = 16;
    SceneObject::Create("Slow")->AddComponent<SlowPicture>()->draw = [&] {
        clock.Advance(milliseconds / 1000);
    };
    PerformanceInstrumentsManager::Instance();
    Step(10);
    Ref<TransitionCanvas> canvas = Play("texture _MainTex", "result = texture(_MainTex, uv);");
    EXPECT_EQ(Picture(canvas)->Width(), 64);
    milliseconds = 40;
    Step(10);
    EXPECT_NEAR(Picture(canvas)->Width(), 32, 1);
    milliseconds = 400;
    Step(10);
    EXPECT_EQ(Picture(canvas)->Width(), 12);
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");
    milliseconds = 1;  // Never finer again in the same run.
    Step(10);
    EXPECT_EQ(Picture(canvas)->Width(), 12);
}

TEST_F(TransitionCanvasTest, WhatItLeavesOfTheOldPictureStaysSharp) {
    SetScreen(64, 32);
    SceneObject::Create("Slow")->AddComponent<SlowPicture>()->draw = [&] { clock.Advance(0.4); };
    PerformanceInstrumentsManager::Instance();
    // Narrower than anything that the small picture could show.
    squares[0]->GetTransform()->SetLocalScale({0.1f, 1, 1});
    Step(10);
    Image before = Graphics::ReadFrame();
    Ref<TransitionCanvas> canvas =
        Play("number _OldStays = 0", "result = vec4(0.0, 0.0, 0.0, uv.y > 0.5 ? 1.0 : 0.0);");
    EXPECT_EQ(Picture(canvas)->Width(), 12);
    for (const Ref<MeshRenderer>& square : squares) square->SetEnabled(false);
    Step();
    Image during = Graphics::ReadFrame();
    int rowsOfOld = 0, rowsOfNew = 0;
    for (int y = 0; y < before.Height(); y++) {
        bool isSame = true, isCovered = true;
        for (int x = 0; x < before.Width(); x++) {
            isSame &= LetterOf(during.Pixel(x, y)) == LetterOf(before.Pixel(x, y));
            isCovered &= LetterOf(during.Pixel(x, y)) == '.';
        }
        rowsOfOld += isSame;
        rowsOfNew += isCovered;
    }
    EXPECT_GE(rowsOfOld, 12);
    EXPECT_GE(rowsOfNew, 12);
}

TEST_F(TransitionCanvasTest, APictureThatMovesStaysSharpInSlowFrames) {
    SetScreen(64, 32);
    SceneObject::Create("Slow")->AddComponent<SlowPicture>()->draw = [&] { clock.Advance(0.4); };
    PerformanceInstrumentsManager::Instance();
    Step(10);
    Ref<TransitionCanvas> canvas =
        Play("texture _MainTex\nnumber _StaysFine = 1", "result = texture(_MainTex, uv);");
    EXPECT_EQ(Picture(canvas)->Width(), 64);
}

}  // namespace
}  // namespace Zelk
