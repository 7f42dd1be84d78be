/*
 * Checks brains and virtual cameras together by running whole frames on a clock set by hand. The
 * fixture puts in the clock and creates one brain; a test then makes virtual cameras, calls Step
 * to let time pass and the frame loop update them, and looks at the pose and lens that come out.
 * The first update of a camera is not damped, so a single Step without any time is enough to put
 * it in its place.
 */
#include "engine/cameras/CameraBrain.h"

#include <gmock/gmock.h>

#include "engine/base/Time.h"
#include "engine/cameras/CameraComposer.h"
#include "engine/cameras/CameraFollow.h"
#include "engine/cameras/CameraSway.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::FloatNear;

void ExpectNear(Vector3 found, Vector3 wanted, float tolerance = 1e-3f) {
    EXPECT_LT(Distance(found, wanted), tolerance) << found.x << " " << found.y << " " << found.z << ", not "
                                                  << wanted.x << " " << wanted.y << " " << wanted.z;
}

/// Notes when it is asked, and pushes the picture aside.
class StageWitness final : public CameraExtension {
public:
    static const Type<StageWitness> type;
    std::vector<std::pair<CameraStage, float>> calls;
    Vector3 push;
    void AfterStage(const VirtualCamera&, CameraStage stage, CameraState& state, float dt) override {
        calls.emplace_back(stage, dt);
        // The push goes into the correction alone, so it should be seen in the picture but not in
        // the camera's transform.
        if (stage == CameraStage::Aim) state.positionCorrection += push;
    }
};
const Type<StageWitness> StageWitness::type{"StageWitness", CameraExtension::type};

class CameraBrainTest : public testing::Test {
protected:
    CameraBrainTest() {
        // The clock is replaced before the brain exists, so that time moves only when Step says
        // so.
        Clock::Replace(&clock);
        brain = SceneObject::Create("Camera")->AddComponent<CameraBrain>();
    }
    ~CameraBrainTest() override {
        // Members outlive the destructor's body, so the Ref is let go of by hand before the
        // shutdown.
        brain = nullptr;
        FrameLoop::Shutdown();
    }

    Ref<VirtualCamera> Make(const std::string& name, Vector3 position, int priority = 10) {
        // The component is enabled before its pose is set; that does no harm, as nothing is worked
        // out until the next update.
        Ref<VirtualCamera> camera = SceneObject::Create(name)->AddComponent<VirtualCamera>();
        camera->GetTransform()->SetPosition(position);
        camera->priority = priority;
        return camera;
    }
    void Step(float seconds = 0) {
        clock.Advance(seconds);
        FrameLoop::Step();
    }
    Vector3 Shown() const { return brain->GetTransform()->Position(); }

    ManualClock clock;
    Ref<CameraBrain> brain;
};

TEST_F(CameraBrainTest, ShowsTheHighestPriorityAndAmongEqualsTheLastActivated) {
    Ref<VirtualCamera> a = Make("a", {1, 0, 0}), b = Make("b", {2, 0, 0}), c = Make("c", {3, 0, 0}, 5);
    // Without blends each Step shows the chosen camera's position at once.
    brain->defaultBlend.style = CameraBlend::Style::Cut;
    std::vector<std::string> heard;
    Subscription listening = brain->OnActivated().Subscribe([&](const CameraBrain::Activated& change) {
        std::string text = change.outgoing ? change.outgoing->GetSceneObject()->Name() : "none";
        heard.push_back(text + " to " + change.incoming->GetSceneObject()->Name());
    });
    Step();
    // a and b share priority 10 and b was enabled later; c has only 5.
    ExpectNear(Shown(), {2, 0, 0});
    // Switching a off and on moves it to the end of the enabled list, past b.
    a->GetSceneObject()->SetActive(false);
    a->GetSceneObject()->SetActive(true);
    Step();
    ExpectNear(Shown(), {1, 0, 0});
    c->priority = 11;
    Step();
    ExpectNear(Shown(), {3, 0, 0});
    Destroy(c->GetSceneObject());
    Step();  // It exists until the end of this frame.
    Step();
    EXPECT_EQ(brain->Live(), a);
    // The last change has no outgoing camera, since c was gone by then.
    EXPECT_THAT(heard, ElementsAre("none to b", "b to a", "a to c", "none to a"));
}

TEST_F(CameraBrainTest, BlendsInRealTimeFromWhatWasShownWhateverBecomesOfTheOldCamera) {
    Ref<VirtualCamera> old = Make("old", {0, 0, 0});
    old->lens.fieldOfView = 20;
    old->GetTransform()->SetRotation(Quaternion::Euler({50, 350, 0}));
    Step();
    brain->defaultBlend = {.style = CameraBlend::Style::EaseOut, .seconds = 1};
    Subscription listening = brain->OnActivated().Subscribe([&](const CameraBrain::Activated& change) {
        // The old camera is switched off and moved far away while the change is being announced.
        // The blend must not notice, because it starts from a copy of the last picture.
        change.outgoing->GetSceneObject()->SetActive(false);
        change.outgoing->GetTransform()->SetPosition({-500, 0, 0});
    });
    Ref<VirtualCamera> next = Make("next", {8, 0, 0});
    next->lens.fieldOfView = 60;
    next->GetTransform()->SetRotation(Quaternion::Euler({10, 150, 0}));
    // Game time stands still from here on, so only real time can carry the blend.
    Time::SetScale(0);

    Step();
    // No time has passed since the blend began, so the old picture still stands.
    ExpectNear(Shown(), {0, 0, 0});
    float before = 0;
    for (int i = 0; i < 4; i++) {
        Step(0.125f);
        EXPECT_GT(Shown().x, before);
        before = Shown().x;
        // Pitch goes from 50 to 10 while yaw goes from 350 to 150. Mixing the angles one by one
        // keeps the roll at 0.
        EXPECT_NEAR(brain->GetTransform()->Right().y, 0, 1e-4) << "The horizon tilts.";
    }
    EXPECT_GT(before, 4) << "It eases out: more than half of the way in half of the time.";
    EXPECT_LT(before, 8);
    EXPECT_TRUE(brain->IsBlending());
    Ref<Camera> output = brain->OutputCamera();
    // The field of view goes from 20 to 60 while x goes from 0 to 8, so it gains 5 degrees with
    // each metre.
    EXPECT_NEAR(output->fieldOfView, 20 + before * 5, 0.01);

    Step(0.3f);
    // The clock is now 1.1 seconds past the start of a blend that takes 1.
    Step(0.3f);
    EXPECT_FALSE(brain->IsBlending());
    ExpectNear(Shown(), {8, 0, 0});
    // Exactly 60, since after the blend the lens is taken over without mixing.
    EXPECT_EQ(output->fieldOfView, 60);
    Time::SetScale(1);
}

TEST_F(CameraBrainTest, ABlendGoesOnTheSameWayRoundWhenItsTargetTurns) {
    Make("old", {});
    Step();
    brain->defaultBlend = {.style = CameraBlend::Style::EaseOut, .seconds = 1};
    Ref<VirtualCamera> next = Make("next", {});
    for (int i = 0; i <= 50; i++) {
        // The target yaw runs from 155 to 205 and passes 180 on the way. Seen from yaw 0 the short
        // way round flips there: to 181 it is -179. A blend mixed anew from its start would swing
        // about; one that goes on from the last frame does not.
        next->GetTransform()->SetRotation(Quaternion::Euler({0, 155.f + float(i), 0}));
        Quaternion before = brain->GetTransform()->Rotation();
        Step(0.02f);
        EXPECT_LT(Angle(before, brain->GetTransform()->Rotation()), 15) << i;
    }
}

TEST_F(CameraBrainTest, ALongBlendComesToItsEnd) {
    Make("old", {});
    Step();
    brain->defaultBlend = {.style = CameraBlend::Style::EaseOut, .seconds = 20};
    Make("next", {8, 0, 0});
    Step();
    // 80 * 0.249 is 19.92, so 0.08 of the 20 seconds are left. So near the end the eased value can
    // round to 1 as a float, and the share must then be 1 rather than a division by zero.
    for (int i = 0; i < 80; i++) Step(0.249f);
    while (brain->IsBlending()) {
        Step(0.01f);
        ExpectNear(Shown(), {8, 0, 0});
    }
}

TEST_F(CameraBrainTest, UpdateNowCutsWithinTheFrame) {
    Make("a", {1, 0, 0});
    Step();
    brain->defaultBlend = {.style = CameraBlend::Style::Cut};
    Ref<VirtualCamera> b = Make("b", {2, 0, 0}, 30000);
    b->lens = {.isOrthographic = true, .orthographicSize = 3, .nearClip = 1};
    // This also marks b as settled, so UpdateNow shows this state without working it out again.
    b->Update(5);
    brain->UpdateNow();
    ExpectNear(Shown(), {2, 0, 0});
    EXPECT_TRUE(brain->OutputCamera()->isOrthographic);
    EXPECT_EQ(brain->OutputCamera()->orthographicSize, 3);
    EXPECT_EQ(brain->OutputCamera()->nearClip, 1);
}

TEST_F(CameraBrainTest, TheTransformIsThePoseUntilThereAreTargets) {
    Ref<VirtualCamera> camera = Make("a", {0, 0, 0});
    Ref<Transform> place = camera->GetTransform(), target = SceneObject::Create("target")->GetTransform();
    // The roll of 30 must survive, as nothing levels the horizon without a look-at target.
    Quaternion odd = Quaternion::Euler({10, 20, 30});
    place->SetPose({4, 5, 6}, odd);
    Step(0.1f);
    EXPECT_EQ(place->Position(), (Vector3{4, 5, 6}));
    EXPECT_NEAR(Angle(brain->GetTransform()->Rotation(), odd), 0, 0.1);

    // It turns with damping, keeps its place, and ends on the target with a level horizon.
    target->SetPosition({4, 5, -10});
    camera->lookAt = target;
    Step(0.1f);
    // With a damping of 0.5 seconds, a step of 0.1 makes up 1 - 0.01^0.2, about 60 % of the turn:
    // well under way, but not there.
    EXPECT_GT(Angle(place->Rotation(), odd), 10);
    EXPECT_GT(Distance(place->Forward(), Vector3{0, 0, -1}), 0.1);
    // Ten times the usual damping, so what is left of the turn is too small to measure.
    camera->Update(5);
    ExpectNear(place->Forward(), {0, 0, -1});
    ExpectNear(place->Up(), {0, 1, 0});
    EXPECT_EQ(place->Position(), (Vector3{4, 5, 6}));

    // Straight below it has any heading, so it keeps its own.
    place->SetRotation(Quaternion::Euler({80, 70, 0}));
    target->SetPosition({4, -100, 6});
    camera->Update(5);
    // Looking straight down, the top of the picture points along the heading, so the up vector
    // shows whether yaw 70 was kept.
    ExpectNear(place->Up(), Quaternion::Euler({0, 70, 0}) * Vector3::Forward());
}

TEST_F(CameraBrainTest, ComposesTheTargetWhereItIsWanted) {
    Ref<VirtualCamera> camera = Make("a", {0, 30, 0});
    camera->lookAt = SceneObject::Create("target")->GetTransform();
    camera->lookAt->SetPosition({20, 0, 35});
    Ref<CameraComposer> composer = camera->GetSceneObject()->AddComponent<CameraComposer>();
    // Left of the middle and above it, so both the yaw and the pitch have to allow for the place.
    composer->place = {0.25f, 0.7f};
    Step();
    // Projecting the target through the output camera tests the aim and the lens together.
    Vector3 seen = brain->OutputCamera()->WorldToViewport({20, 0, 35});
    EXPECT_THAT(seen.x, FloatNear(0.25f, 1e-3f));
    EXPECT_THAT(seen.y, FloatNear(0.7f, 1e-3f));
    EXPECT_NEAR(camera->GetTransform()->Right().y, 0, 1e-4);
}

TEST_F(CameraBrainTest, FollowsTheSameWayAtEveryFrameRate) {
    Ref<Transform> train = SceneObject::Create("train")->GetTransform();
    auto follow = [&](int frames) {
        train->SetPose({}, Quaternion::Euler({30, 90, 10}));
        Ref<VirtualCamera> camera = Make("a", {100, 100, 100});
        camera->follow = train;
        Ref<CameraFollow> step = camera->GetSceneObject()->AddComponent<CameraFollow>();
        step->offset = {8, 3, 2};
        step->damping = 1;
        // It begins in its place, and turns only with the heading.
        Step();
        // At yaw 90 the camera's 8 to the right become -8 in z and its 2 ahead become 2 in x.
        // Pitch 30 and roll 10 of the train leave no trace.
        ExpectNear(camera->GetTransform()->Position(), {2, 3, -8});
        train->SetPosition({10, 0, 0});
        // The same quarter of a second, either in one step or cut into many.
        for (int i = 0; i < frames; i++) Step(0.25f / frames);
        return camera->GetTransform()->Position().x;
    };
    float once = follow(1);
    // The goal moves from x 2 to 12. After a quarter of the damping time 0.01^0.25, about 0.316,
    // of the way is left, so x is near 8.84.
    EXPECT_NEAR(once, 2 + 10 * (1 - std::pow(0.01f, 0.25f)), 1e-3);
    EXPECT_NEAR(follow(25), once, 1e-2);
}

TEST_F(CameraBrainTest, ExtensionsHearEachStageAndTheirCorrectionsDoNotAddUp) {
    Ref<VirtualCamera> camera = Make("a", {1, 2, 3});
    Ref<StageWitness> witness = camera->GetSceneObject()->AddComponent<StageWitness>();
    // Each axis sways by 0.01 at most, which makes no more than about 0.0173 in all and fits the
    // tolerance of 0.02 below.
    camera->GetSceneObject()->AddComponent<CameraSway>()->metres = 0.01f;
    witness->push = {0, 5, 0};
    Step(0.1f);
    ASSERT_EQ(witness->calls.size(), 4u);
    EXPECT_EQ(witness->calls[0], std::pair(CameraStage::Body, -1.f)) << "Nothing is damped at first.";
    EXPECT_EQ(witness->calls[3].first, CameraStage::Finalize);
    Step(0.1f);
    // Calls 0 to 3 belong to the first frame, so 4 is the body stage of the second, now with the
    // real step.
    EXPECT_NEAR(witness->calls[4].second, 0.1, 1e-5);
    EXPECT_EQ(camera->GetTransform()->Position(), (Vector3{1, 2, 3}));
    // 2 + 5 is 7 after two frames as well; a push that piled up would have reached 12.
    ExpectNear(Shown(), {1, 7, 3}, 0.02f);
    EXPECT_NE(Shown(), (Vector3{1, 7, 3}));

    witness->SetEnabled(false);
    Step(0.1f);
    // Two frames of four stages make 8, and the disabled witness hears nothing of the third.
    EXPECT_EQ(witness->calls.size(), 8u);
    ExpectNear(Shown(), {1, 2, 3}, 0.02f);
}

}  // namespace
}  // namespace Engine
