#include "zelk/input/cameras/DragRotator.h"

#include <gmock/gmock.h>

#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "engine/input/PointerSource.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/input/cameras/CameraOperationSettings.h"
#include "zelk/input/touch/TouchPanel.h"

#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

/// A finger before a camera.
class DragRotatorTest : public FrameFixture {
protected:
    DragRotatorTest() {
        Device::Replace(&device);
        device.screenSize = {640, 360};
        eye = SceneObject::Create("Camera")->AddComponent<Camera>();
        eye->GetSceneObject()->SetTag("MainCamera");
        panel = SceneObject::Create("Panel")->AddComponent<TouchPanel>();
        panel->GetSceneObject()->SetActive(false);  // The test says when a finger rests.
        rotator.SetRotationTarget(eye->GetTransform());
    }
    ~DragRotatorTest() override {
        SingletonUtil::FinishAll();
        Device::Replace(nullptr);
    }

    /// Frame after frame by one step.
    void Drag(Vector2 step, int frames) {
        event.position = {320, 180};
        panel->OnPointerDown(event);
        for (int i = 0; i < frames; i++) {
            Step();
            event.position += step;
            panel->OnDrag(event);
            rotator.Update(&panel->FingerData(0));
        }
        panel->OnPointerUp(event);
    }
    Vector3 Angles() const { return eye->GetTransform()->Rotation().ToEuler(); }

    RecordingDevice device;
    Ref<Camera> eye;
    Ref<TouchPanel> panel;
    PointerEvent event;
    CameraLookAroundRotator rotator;
};

TEST_F(DragRotatorTest, TheWorldFollowsTheFingerAndSpinsOn) {
    Drag({10, 0}, 5);
    float atRelease = Angles().y;
    EXPECT_GT(atRelease, 180);  // To the left.
    EXPECT_TRUE(rotator.IsOperating());
    Step();
    rotator.Update(nullptr);
    EXPECT_TRUE(rotator.IsMoving());
    int frames = 0;
    for (; rotator.IsMoving() && frames < 1000; frames++) {
        Step();
        rotator.Update(nullptr);
    }
    EXPECT_NEAR(frames / 64.f, 2, 0.1f);
    EXPECT_LT(Angles().y, atRelease);

    // A slow finger lets nothing spin.
    rotator.Stop();
    Drag({0.5f, 0}, 8);
    rotator.Update(nullptr);
    EXPECT_FALSE(rotator.IsMoving());
}

TEST_F(DragRotatorTest, StaysWithinItsLimits) {
    eye->GetTransform()->SetRotation(Quaternion::Euler({0, 350, 0}));
    rotator.SetRotationTarget(eye->GetTransform());
    rotator.sideClamp = 30;
    rotator.upClamp = 10;
    for (int i = 0; i < 20; i++) rotator.Update(*eye->GetTransform(), {10, 0});
    EXPECT_NEAR(Angles().y, 20, 0.01f);
    for (int i = 0; i < 20; i++) rotator.Update(*eye->GetTransform(), {0, 10});
    EXPECT_NEAR(Angles().x, 350, 0.01f);
    rotator.Update(*eye->GetTransform(), {});
    EXPECT_FALSE(rotator.IsOperating());
}

TEST_F(DragRotatorTest, ThePlayerMayTurnItRound) {
    struct Case {
        bool inverts, isInversed, looksUp;
    };
    for (Case each :
         {Case{false, false, false}, {true, false, true}, {false, true, true}, {true, true, false}}) {
        eye->GetTransform()->SetRotation({});
        rotator.Inversed = each.isInversed;
        CameraOperationSettings::Instance()->SetInvertUpAndDown(each.inverts);
        Drag({0, 5}, 3);
        EXPECT_EQ(Angles().x > 180, each.looksUp) << each.inverts << each.isInversed;
    }
}

TEST_F(DragRotatorTest, AThingIsPushedAtItsSurface) {
    Ref<Transform> globe = SceneObject::Create("Globe")->GetTransform();
    globe->SetPosition({0, 0, 10});
    ObjectRotator pushed;
    pushed.SetTarget(globe, 2);
    pushed.YAxisOnly = true;
    panel->OnPointerDown(event);
    for (int i = 0; i < 6; i++) {
        Step();
        event.position += Vector2{10, 3};
        panel->OnDrag(event);
        pushed.Update(&panel->FingerData(0));
    }
    Vector3 angles = globe->Rotation().ToEuler();
    EXPECT_GT(angles.y, 180);
    EXPECT_NEAR(angles.x, 0, 1e-3f);
}

}  // namespace
}  // namespace Zelk
