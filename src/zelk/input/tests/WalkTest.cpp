/*
 * Tests the walking camera of VirtualCameraManager by running a small physics scene frame by
 * frame. The fixture builds a floor, a main camera and a virtual camera standing for the eyes; a
 * test adds boxes, starts the walk, feeds sticks through Walk and then checks where the feet or
 * the shown picture ended up. Expected places follow from three numbers that fit throughout: about
 * 9 metres a second at full stick, eyes 1.7 metres above the feet, and a stop roughly 0.35 metres
 * short of a wall.
 */
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

/// Somebody stands in the middle of a large square and looks north.
class WalkTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        // The names have to be set before the first AddBox, which looks its layer up by name.
        Layers::SetNames({"Default", "UI", "Train", "Parts", "RailColliderNear", "RailCollider2", "Player"});
        // RailColliderNear is not in the list, so it never stops the player as a body, while
        // RailCollider2 does touch him.
        Physics::SetTouchingLayers(
            {{"Player", "Default"}, {"Player", "Train"}, {"Player", "Parts"}, {"Player", "RailCollider2"}});
        Ref<SceneObject> output = SceneObject::Create("Camera");
        output->SetTag("MainCamera");
        output->AddComponent<Camera>();
        // With a cut the picture takes over the pose of the eyes without a blend, so tests can
        // compare it right after a step.
        output->AddComponent<CameraBrain>()->defaultBlend.style = CameraBlend::Style::Cut;
        view = output->GetTransform();
        eyes = SceneObject::Create("Eyes")->AddComponent<VirtualCamera>();
        Put({0, 0, 0});
        // The floor is 2 metres thick around y = -1, so its top is at y = 0. It ends 50 metres
        // from the middle on each side.
        AddBox({0, -1, 0}, {100, 2, 100});
        manager = VirtualCameraManager::Instance();
        Step(3);
    }
    void TearDown() override {
        StepSeconds(1);  // A transition plays to its end.
        LibraryUiTest::TearDown();
        // Layers and their contacts are set through static calls and would otherwise still hold
        // for the tests that follow.
        Physics::SetTouchingLayers({});
        Layers::SetNames({"Default"});
    }

    static Ref<SceneObject> AddBox(Vector3 center, Vector3 size, std::string_view layer = "Default") {
        Ref<SceneObject> object = SceneObject::Create("Box");
        object->SetLayer(Layers::TryFind(layer));
        object->GetTransform()->SetPosition(center);
        object->AddComponent<BoxCollider>()->SetSize(size);
        if (layer == "RailColliderNear") object->GetComponent<BoxCollider>().SetTrigger(true);
        return object;
    }
    /// From west to east, 20 metres to the north.
    static void AddRails() {
        auto turn = [](const Ref<SceneObject>& box) {
            box->GetTransform()->SetRotation(Quaternion::Euler({0, 90, 0}));
        };
        // Turned by 90 degrees, the long side runs along x and the width along z: 14 metres around
        // z = 20 cover 13 to 27.
        turn(AddBox({0, 2.5f, 20}, {14, 6, 100}, "RailCollider2"));
        // The narrower box inside covers z = 16.5 to 23.5, which leaves a strip of 3.5 metres on
        // both sides that belongs to the outer box alone.
        turn(AddBox({0, 2.5f, 20}, {7, 6, 100}, "RailColliderNear"));
    }
    // Takes the place of the feet and moves the eyes, so that ExpectFeet can use the same
    // coordinates.
    void Put(Vector3 feet) { eyes->GetTransform()->SetPosition(feet + Vector3{0, 1.7f, 0}); }
    // Sends the stick anew before each step, also when it is zero. Sixty steps make a second and
    // the fraction is cut off: 0.017 seconds give 1.02, thus exactly one frame.
    void Walk(Vector2 stick, double seconds) {
        for (int i = 0; i < int(seconds * 60); i++) {
            manager->MoveLookAroundMovePosition(stick);
            Step();
        }
    }
    void ExpectFeet(Vector3 wanted, float tolerance = 0.1f) const {
        Vector3 found = manager->GetLookAroundMovePosition();
        EXPECT_LT(Distance(found, wanted), tolerance) << found.x << " " << found.y << " " << found.z;
    }

    // The transform of the main camera, which is what is finally shown; `eyes` is the virtual
    // camera whose pose the walk changes.
    Ref<Transform> view;
    Ref<VirtualCamera> eyes;
    Ref<VirtualCameraManager> manager;
};

TEST_F(WalkTest, StairsLeadUpWithoutAJoltAndWallsEndTheWay) {
    // The tops are at 0.36, 0.72 and 1.08 metres, and the front edges at z = -4, -3 and -2, so he
    // meets one stair per metre.
    for (int i = 1; i <= 3; i++) AddBox({0, i * 0.36f - 0.18f, 5 + float(i)}, {4, 0.36f, 20});
    AddBox({0, 5, 12}, {20, 10, 1});
    manager->StartLookAroundMove();
    Put({0, 0, -10});
    float before = 1.7f, fastest = 0;
    for (int i = 0; i < 240; i++) {
        Walk({0, 1}, 0.017);
        fastest = std::max(fastest, std::abs(view->Position().y - before));
        before = view->Position().y;
        EXPECT_LT(Angle(view->Rotation(), {}), 0.1f);
    }
    // The wall begins at z = 11.5, and he stands on the third stair 0.35 metres before it.
    ExpectFeet({0, 1.08f, 11.15f});
    // The eyes may rise by at most a third of a stair in one frame; a jolt would show the whole
    // 0.36 at once.
    EXPECT_LT(fastest, 0.12f);
    EXPECT_NEAR(view->Position().y, 2.78f, 0.05f);
}

TEST_F(WalkTest, AJumpIsAsHighForOneStickAsForTwo) {
    manager->StartLookAroundMove();
    Walk({}, 0.1);
    for (int sticks : {1, 2}) {
        manager->JumpLookAroundMovePosition();
        float highest = 0;
        int frames = 0;
        do {
            // Two sticks mean two move calls in the same frame. Neither gravity nor the jump may
            // advance twice because of that.
            for (int i = 0; i < sticks; i++) manager->MoveLookAroundMovePosition({});
            Step();
            manager->JumpLookAroundMovePosition();  // In the air that does nothing.
            highest = std::max(highest, manager->GetLookAroundMovePosition().y);
        } while (!manager->IsGoundLookAroundMoveRotation() || frames++ < 5);
        EXPECT_NEAR(highest, 2.15f, 0.1f);
        // The loop asks for a jump in its last pass too; this lets him come to rest before the
        // next round.
        Walk({}, 2);
    }
}

TEST_F(WalkTest, ArrowKeysWalkAndSelectNothing) {
    Read(R"(
UI:
  +Canvas:
  each: {+TouchArea: , +Button: }
  Left: {rect: bottom-left 0 0 20 20}
  Right: {rect: bottom-left 60 0 20 20}
)");
    // Right lies beside the selected Left, so an arrow key that still moved the selection would
    // have somewhere to go.
    Get<Button>("Left").Select();
    manager->StartLookAroundMove();
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    StepSeconds(0.5);  // What is held before the scene has come does not count.
    Input::Send(InputEvent::FromText("key Right down"));
    StepSeconds(1);
    EXPECT_GT(manager->GetLookAroundMovePosition().x, 1);
    EXPECT_EQ(EventSystem::Current()->Selected(), UiTest::Find("Left"));
    // No event lets go of the key, so the input is reset by hand.
    Input::Reset();
}

TEST_F(WalkTest, AStickOnTheScreenTurnsHimAsFastAsOtherViews) {
    manager->StartLookAroundMove();
    for (int i = 0; i < 30; i++) {
        manager->RotateLookAroundMovePosition({1, 0});
        Step();
    }
    // Thirty frames are half a second, so a full stick turns him by about 100 degrees a second.
    EXPECT_NEAR(view->Rotation().ToEuler().y, 50, 2);
}

TEST_F(WalkTest, WhoFallsOffTheWorldBeginsAnew) {
    manager->MoveLookAroundMovePosition({0, 1});  // Before the walk nothing happens.
    manager->RotateLookAroundMovePosition({1, 0});
    manager->JumpLookAroundMovePosition();
    manager->LandLookAroundMoveRotation();
    EXPECT_EQ(eyes->GetTransform()->Position(), Vector3(0, 1.7f, 0));

    manager->StartLookAroundMove();
    // At 9 metres a second this makes about 52 metres, just past the edge of the floor at x = 50.
    Walk({1, 0}, 5.8);
    EXPECT_LT(manager->GetLookAroundMovePosition().y, -0.1f);
    while (manager->GetLookAroundMovePosition().y < -0.1f) Walk({}, 0.1);
    // The loop above ends only once he has been put back, and without a restart position of his
    // own that is where the walk began.
    ExpectFeet({0, 0, 0});

    manager->StartLookAroundMove([](LookAroundMoveState& state) {
        // The restart position is a pose of the eyes, therefore 1.7 metres high; the feet are
        // expected at y = 0.
        state.SetRestartPosition({{5, 1.7f, 5}, Quaternion::Euler({0, 90, 0})});
    });
    Put({0, -200, 0});
    Walk({}, 0.1);
    ExpectFeet({5, 0, 5});
    EXPECT_LT(Angle(view->Rotation(), Quaternion::Euler({0, 90, 0})), 0.1f);

    manager->StartNormalCamera();
    Vector3 place = eyes->GetTransform()->Position();
    // After the return to the normal camera the sticks must no longer move the eyes.
    Walk({0, 1}, 0.1);
    EXPECT_EQ(eyes->GetTransform()->Position(), place);
}

TEST_F(WalkTest, RailsCarryHimToTheFirstFreePlaceBeyond) {
    AddRails();
    AddBox({0, 4, 28}, {20, 0.3f, 3});  // A roof over the platform.
    manager->StartLookAroundMove();
    Walk({0, 1}, 1.6);  // Up to the rails, and the picture changes.
    Vector3 feet = manager->GetLookAroundMovePosition();
    EXPECT_GT(feet.z, 27);
    EXPECT_LT(feet.z, 30);
    // The top of the roof is at 4.15 metres, so this tells standing beneath it from standing on
    // it.
    EXPECT_LT(feet.y, 2);

    // A house is gone round.
    AddBox({0, 3, 12}, {20, 6, 4});
    Put({0, 0, 30});
    Walk({}, 1);
    // The 27 frames are worth about 4 metres, enough to reach the rails, which begin 3 metres away
    // at z = 27.
    Walk({0, -1}, 0.45);
    feet = manager->GetLookAroundMovePosition();
    // The house covers z = 10 to 14 and thus the near edge of the rails at 13, so the first free
    // place lies south of it.
    EXPECT_LT(feet.z, 9.9f);
    EXPECT_GT(feet.z, 6);
    EXPECT_LT(feet.y, 2);
}

TEST_F(WalkTest, BesideTheRailsHeStaysUntilHeWalksOntoThem) {
    AddRails();
    // This is within the outer box, which begins at z = 13, but before the inner one at 16.5.
    // Being there must not carry him across.
    Put({0, 0, 15});
    manager->StartLookAroundMove();
    Walk({}, 0.5);
    ExpectFeet({0, 0, 15});
    Walk({1, 0}, 0.5);
    ExpectFeet({4.5f, 0, 15}, 0.3f);
    Walk({-1, 0.25f}, 1.5);  // Along them, and a little towards them.
    // The slant alone would bring him to about z = 18.4. He is held just before the inner box and
    // slides on along it at full speed.
    ExpectFeet({-9, 0, 16.2f}, 0.3f);
    Walk({0, 1}, 0.3);
    EXPECT_GT(manager->GetLookAroundMovePosition().z, 27);
}

TEST_F(WalkTest, WhereNothingIsBeyondRailsAreAWall) {
    AddRails();
    // Together with the first rails this fills z = 13 to 55, past the end of the floor at 50.
    AddBox({0, 2.5f, 40}, {100, 6, 30}, "RailCollider2");
    manager->StartLookAroundMove();
    // Its top is 7 metres below the floor, too deep to count as a place beyond the rails.
    AddBox({0, -8, 60}, {100, 2, 8});  // What the world stands on.
    Walk({0, 1}, 2.5);
    ExpectFeet({0, 0, 12.64f});
}

TEST_F(WalkTest, InAJumpHisEyesStayBelowARoof) {
    constexpr float roof = 2.4f;
    AddBox({0, roof + 0.1f, 0}, {20, 0.2f, 20});
    manager->StartLookAroundMove();
    Walk({}, 0.1);
    EXPECT_NEAR(view->Position().y, 1.7f, 0.01f);
    manager->JumpLookAroundMovePosition();
    float highest = 0;
    for (int i = 0; i < 60; i++) {
        Walk({}, 0.017);
        highest = std::max(highest, view->Position().y);
    }
    // Shows that he did jump; a free jump would lift the eyes to about 3.85 metres.
    EXPECT_GT(highest, 2);
    EXPECT_LT(highest, roof - 0.1f) << "which is nearer than a camera sees";
}

TEST_F(WalkTest, WhoFloatsFliesWhereHeLooks) {
    AddRails();
    AddBox({0, 5, 12}, {20, 10, 1});
    manager->StartLookAroundMove();  // Who has walked before flies through walls, too.
    manager->StartNormalCamera();
    eyes->GetTransform()->SetRotation(Quaternion::Euler({-30, 0, 0}));
    manager->StartLookAroundMove([](LookAroundMoveState& state) { state.SetFloating(true).SetHeight(2); });
    manager->JumpLookAroundMovePosition();
    Walk({0, 1}, 2);
    Walk({}, 1);
    Vector3 place = eyes->GetTransform()->Position();
    // Two seconds make 18 metres along a view raised by 30 degrees: 9 up and 15.6 ahead. Neither
    // the jump nor the set height adds to that, and the wall at z = 12 does not hold him.
    EXPECT_NEAR(place.y, 1.7f + 9, 0.2f);
    EXPECT_NEAR(place.z, 15.6f, 0.3f);
}

TEST_F(WalkTest, WhatHeGoesRoundStaysInView) {
    Bounds model{{0, 2, 20}, {3, 2, 4}};
    manager->StartLookAroundMove(
        [&](LookAroundMoveState& state) { state.SetFloating(true).SetSubject(model); });
    for (Vector2 stick : {Vector2{1, 0}, {0, 1}, {-1, 1}, {0, -1}, {-1, 0}})
        for (int i = 0; i < 200; i++) {
            // The axes are swapped, so that turning and moving pull in different directions in the
            // same frame.
            manager->RotateLookAroundMovePosition({stick.y, stick.x});
            Walk(stick, 0.017);
            Vector3 way = model.center - view->Position();
            // It sees 20 degrees to each side. The middle stays within half of that.
            ASSERT_LT(Angle(Quaternion::LookRotation(way), view->Rotation()), 15)
                << stick.x << " " << stick.y;
            ASSERT_GT(Length(way), 5);
            // He begins about 20 metres away, and the five directions follow each other without a
            // new start, so drift would add up.
            ASSERT_LT(Length(way), 21);
        }
}

}  // namespace
}  // namespace Zelk
