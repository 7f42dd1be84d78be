#include "engine/cameras/CameraBrain.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/rendering/passes/CopyPasses.h"
#include "zelk/rendering/passes/MainCameraPlayingOnlyRenderPassManager.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

std::string order;

/// Writes its object's name when its pass runs.
class Source final : public Component, public IPass {
public:
    static const Type<Source> type;
    void GetPasses(std::vector<RenderPassBase*>& passes) override {
        passes.push_back(&pass);
        if (std::exchange(makesOthers, false))
            for (int i = 0; i < 9; i++)
                MainCameraPlayingOnlyRenderPassManager::Instance()->Register(this)->BindTo(this);
    }
    /// Others register when it is asked for the first time.
    bool makesOthers = false;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(Source& source) : source(source) {}
        void Execute(PassContext&) override { order += source.GetSceneObject()->Name() + " "; }
        Source& source;
    };
    Pass pass{*this};
};
const Type<Source> Source::type{"Zelk::Test::Source", Component::type};

class PassesTest : public CaptureFixture {
protected:
    std::string PassesOfFrame() {
        order.clear();
        Step();
        return order;
    }
};

TEST_F(PassesTest, RegisteredSourcesServeTheMainCameraBeforeItsOwnOnes) {
    MakeScene();
    camera->GetSceneObject()->AddComponent<Source>();
    Ref<Camera> other = MakeCamera({.depth = 1});
    other->GetSceneObject()->SetName("Other");
    other->GetSceneObject()->AddComponent<Source>();
    Ref<Source> everywhere = SceneObject::Create("Registered")->AddComponent<Source>();

    EXPECT_EQ(PassesOfFrame(), "Camera Other ");
    everywhere->makesOthers = true;
    auto token = MainCameraPlayingOnlyRenderPassManager::Instance()->Register(everywhere, true);
    EXPECT_EQ(PassesOfFrame(), "Registered Camera Other ");
    token->SetEnabled(false);
    EXPECT_EQ(PassesOfFrame(), "Camera Other ");
    token->SetEnabled(true);
    DestroyNow(everywhere->GetSceneObject());
    EXPECT_EQ(PassesOfFrame(), "Camera Other ");
}

TEST_F(PassesTest, CopiesThePictureBeforeAndAfter) {
    MakeScene();
    Ref<RenderTexture> copy = New<RenderTexture>(32, 16), back = New<RenderTexture>(32, 16);
    Ref<AfterRenderCopyPass> after = camera->GetSceneObject()->AddComponent<AfterRenderCopyPass>();
    after->target = copy;
    Step();
    EXPECT_EQ(Quarters(copy), "RGBW");

    // The copy becomes the background of an empty picture.
    after->SetEnabled(false);
    for (const Ref<MeshRenderer>& square : squares) square->SetEnabled(false);
    Ref<BeforeRenderCopyPass> before = camera->GetSceneObject()->AddComponent<BeforeRenderCopyPass>();
    before->target = copy;
    Step();
    EXPECT_EQ(Quarters(Graphics::ReadFrame()), "RGBW");

    camera->targetTexture = back;
    camera->GetSceneObject()->AddComponent<ClearTargetPass>();
    Step();
    EXPECT_EQ(PixelOf(back), Color32(255, 0, 0, 0));
}

TEST_F(PassesTest, ACameraOfItsOwnStandsInForTheGames) {
    CameraHolder::Instance();
    Step();
    EXPECT_EQ(CameraHolder::Main(), CameraHolder::Dummy());
    EXPECT_TRUE(CameraHolder::Dummy()->IsEnabled());

    MakeScene();
    EXPECT_EQ(CameraHolder::Main(), camera);
    EXPECT_FALSE(CameraHolder::Dummy()->IsEnabled());
    camera->SetEnabled(false);
    EXPECT_EQ(CameraHolder::Main(), CameraHolder::Dummy());

    camera->GetSceneObject()->SetTag("");
    camera->GetSceneObject()->AddComponent<CameraBrain>();
    EXPECT_EQ(CameraHolder::Main(), CameraHolder::Dummy());
    camera->SetEnabled(true);
    EXPECT_EQ(CameraHolder::Main(), camera);
}

TEST_F(PassesTest, AMovingCameraWantsAllFrames) {
    MakeScene();
    CameraHolder::Instance();
    Step(2);
    EXPECT_EQ(FramerateManager::Instance()->UpperFramerate(), 0);
    for (auto move : {+[](Transform& transform) { transform.SetPosition({0, 0.001f, 0}); },
                      +[](Transform& transform) { transform.SetRotation(Quaternion::Euler({0, 1, 0})); }}) {
        move(*camera->GetTransform());
        Step();
        EXPECT_EQ(FramerateManager::Instance()->UpperFramerate(), 60);
        Step();
        EXPECT_EQ(FramerateManager::Instance()->UpperFramerate(), 0);
    }
}

}  // namespace
}  // namespace Zelk
