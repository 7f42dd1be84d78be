#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/physics/BoxCollider.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/Layers.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/input/cameras/FreeLookState.h"
#include "zelk/input/cameras/FreeRotate.h"
#include "zelk/input/cameras/GyroLookAroundState.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/LookAroundState.h"
#include "zelk/input/cameras/MapCameraState.h"
#include "zelk/input/cameras/ObliqueProection.h"
#include "zelk/input/cameras/ScreenPinchCamera.h"
#include "zelk/input/cameras/TranslateScaleCameraState.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/ui/effects/UIFollowTarget.h"
#include "zelk/ui/lists/UIFrame.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

void ExpectNear(Vector3 found, Vector3 wanted, float tolerance = 0.01f) {
    EXPECT_LT(Distance(found, wanted), tolerance) << found.x << " " << found.y << " " << found.z << ", not "
                                                  << wanted.x << " " << wanted.y << " " << wanted.z;
}

/// A camera ten metres before a tower.
class VirtualCamerasTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        SetScreen(640, 360);
        Layers::SetNames({"Default", "UI", "Train", "Rail", "Parts", "RailCollider2", "Player"});
        output = SceneObject::Create("Camera")->AddComponent<Camera>();
        output->GetSceneObject()->SetTag("MainCamera");
        output->GetSceneObject()->AddComponent<CameraBrain>()->defaultBlend.style = CameraBlend::Style::Cut;
        tower = SceneObject::Create("Tower")->GetTransform();
        tower->SetPosition({0, 2, 10});
        main = Make("Main", {0, 2, 0}, 20);
        main->lookAt = tower;
        manager = VirtualCameraManager::Instance();
        Step(3);
    }
    void TearDown() override {
        LibraryUiTest::TearDown();
        Input::Reset();
    }

    static Ref<VirtualCamera> Make(const char* name, Vector3 position, int priority = 10) {
        Ref<VirtualCamera> camera = SceneObject::Create(name)->AddComponent<VirtualCamera>();
        camera->GetTransform()->SetPosition(position);
        camera->priority = priority;
        return camera;
    }
    static Ref<SceneObject> MakeSolid(const Bounds& box) {
        Ref<SceneObject> solid = SceneObject::Create("Solid");
        solid->SetLayer(Layers::TryFind("Parts"));
        solid->GetTransform()->SetPosition(box.center);
        solid->AddComponent<BoxCollider>()->SetSize(box.Size());
        return solid;
    }
    static void Send(const std::string& event) { Input::Send(InputEvent::FromText(event)); }
    void Touch(const char* what, Vector2 finger) {
        Send("touch 0 " + std::string(what) + " " + std::to_string(finger.x) + " " +
             std::to_string(finger.y));
        Step();
    }
    /// A finger that rests at the end.
    void Drag(Vector2 way, int frames = 20) {
        auto at = [&](int i) {
            Vector2 place = Vector2{320, 180} + way * (float(i) / float(frames));
            return std::to_string(place.x) + " " + std::to_string(place.y);
        };
        Send("touch 0 down " + at(0));
        for (int i = 1; i <= frames; i++) {
            Step();
            Send("touch 0 move " + at(i));
        }
        Step(10);
        Send("touch 0 up " + at(frames));
        Step(30);
    }
    /// Two fingers, most of the way in one frame.
    void Pinch(Vector2 fromA, Vector2 toA, Vector2 fromB, Vector2 toB) {
        auto at = [](Vector2 place) { return std::to_string(place.x) + " " + std::to_string(place.y); };
        Send("touch 1 down " + at(fromA));
        Send("touch 2 down " + at(fromB));
        Step(3);
        for (float t : {0.3f, 1.f}) {
            Send("touch 1 move " + at(Mix(fromA, toA, t)));
            Send("touch 2 move " + at(Mix(fromB, toB, t)));
            Step(2);
        }
        Send("touch 1 up " + at(toA));
        Send("touch 2 up " + at(toB));
        Step(2);
    }
    Vector3 Place() const { return output->GetTransform()->Position(); }
    Vector3 Seen() const { return output->GetTransform()->Forward(); }
    /// Above 0 when it looks up.
    float Steepness() const { return Degrees(std::asin(Seen().y)); }

    Ref<Camera> output;
    Ref<Transform> tower;
    Ref<VirtualCamera> main;
    Ref<VirtualCameraManager> manager;
};

TEST_F(VirtualCamerasTest, TheOneOnTopGetsItsOwnPriorityBack) {
    Ref<VirtualCamera> a = Make("A", {1, 0, 0}, 3), b = Make("B", {2, 0, 0}, 4);
    b->GetSceneObject()->SetActive(false);
    manager->SetTopPriority(a);
    manager->SetTopPriority(b);
    manager->SetTopPriority(a);  // All in one frame.
    EXPECT_FALSE(b->GetSceneObject()->IsActive());
    Step();
    ExpectNear(output->GetTransform()->Position(), {1, 0, 0});

    // The brain itself goes on to another one.
    a->GetSceneObject()->SetActive(false);
    Step(2);
    EXPECT_EQ(a->priority, 3);
    EXPECT_EQ(manager->ActiveVC(), main);

    int cuts = 0;
    manager->OnChangeCamera().Subscribe(this->main, [&cuts] { cuts++; });
    manager->ChangeCamera(b, 0);
    ExpectNear(output->GetTransform()->Position(), {2, 0, 0});
    EXPECT_EQ(cuts, 1);
    manager->ResetTopPriority();
    Step();
    EXPECT_EQ(b->priority, 4);
    EXPECT_FALSE(b->GetSceneObject()->IsActive());
    ExpectNear(output->GetTransform()->Position(), {0, 2, 0});
}

TEST_F(VirtualCamerasTest, ALongLensCutsNothingOpenThatStandsBesideTheEye) {
    auto nearClipAt = [&](float fieldOfView) {
        main->lens.fieldOfView = fieldOfView;
        Step(3);
        return output->nearClip;
    };
    EXPECT_FLOAT_EQ(nearClipAt(120), 0.01f);
    // Far away, nothing may flicker.
    EXPECT_FLOAT_EQ(nearClipAt(10), 1);
    EXPECT_FLOAT_EQ(nearClipAt(2), 2);

    struct Case {
        const char* name;
        Bounds solid;
    };
    const Vector3 eye = main->GetTransform()->Position();
    for (const Case& each : {Case{"a wall", {eye + Vector3{0, 0, 0.85f}, {2, 2, 0.5f}}},
                             {"below a roof", {eye + Vector3{0, 0.8f, 0}, {3, 0.2f, 3}}},
                             {"in a car", {eye, {1.6f, 2, 8}}}}) {
        SCOPED_TRACE(each.name);
        Ref<SceneObject> solid = MakeSolid(each.solid);
        for (float fieldOfView : {60, 20, 10, 2, 1}) EXPECT_LT(nearClipAt(fieldOfView), 0.35f) << fieldOfView;
        DestroyNow(solid);
    }
}

TEST_F(VirtualCamerasTest, TheAimSlidesToItsTargetAndStaysWithIt) {
    Ref<Transform> train = SceneObject::Create("Train")->GetTransform();
    train->SetPosition({10, 2, 0});
    manager->ChangeLookAt(train, 1);
    ExpectNear(manager->GetLookAtPosition(), {0, 2, 10});
    StepSeconds(0.5);
    EXPECT_GT(manager->GetLookAtPosition().x, 5);
    StepSeconds(1);
    ExpectNear(manager->GetLookAtPosition(), {10, 2, 0});
    train->SetPosition({10, 2, 5});
    ExpectNear(manager->GetLookAtPosition(), {10, 2, 5});
    manager->UnchainLookAt();
    train->SetPosition({});
    ExpectNear(manager->GetLookAtPosition(), {10, 2, 5});

    Ref<Transform> first = main->lookAt;
    for (int i = 0; i < 4; i++) manager->ChangeLookAt(Vector3{0, float(i), 10}, 0);
    EXPECT_EQ(main->lookAt, first);
    ExpectNear(Seen(), Normalized(Vector3{0, 1, 10}));
}

TEST_F(VirtualCamerasTest, TheOrbitKeepsItsDistanceAndGivesTheCameraBack) {
    int operated = 0;
    manager->OnOperating().Subscribe(main, [&operated] { operated++; });
    manager->StartFreeLook([](FreeLookState& state) { state.SetResetTransform(true); });
    Step();
    ExpectNear(output->GetTransform()->Position(), {0, 2, 0});
    EXPECT_EQ(operated, 0);
    Drag({200, 0});
    EXPECT_GT(Distance(output->GetTransform()->Position(), {0, 2, 0}), 2);
    EXPECT_NEAR(Distance(output->GetTransform()->Position(), tower->Position()), 10, 0.01f);
    ExpectNear(Seen(), Normalized(tower->Position() - output->GetTransform()->Position()));
    EXPECT_GT(operated, 0);
    for (float way : {-170.f, 170.f}) {
        for (int i = 0; i < 8; i++) Drag({0, way});
        EXPECT_NEAR(Steepness(), way < 0 ? -50 : 65, 1) << way;
    }

    manager->TranslateFreeLook({5, 2, 10}, 0.5f);
    StepSeconds(1);
    EXPECT_NEAR(Distance(output->GetTransform()->Position(), {5, 2, 10}), 10, 0.01f);
    manager->StartNormalCamera();
    Step();
    ExpectNear(output->GetTransform()->Position(), {0, 2, 0});
    EXPECT_EQ(main->lookAt, tower);
}

TEST_F(VirtualCamerasTest, LookingAroundWorksOnATrainThatEnds) {
    Ref<SceneObject> train = SceneObject::Create("Train");
    main->GetTransform()->SetParent(train->GetTransform());
    manager->StartLookAround([](LookAroundState& state) { state.SetClamp(30); });
    Step();
    ExpectNear(Seen(), {0, 0, 1});
    train->GetTransform()->SetPosition({0, 0, 100});
    Step(2);
    ExpectNear(output->GetTransform()->Position(), {0, 2, 100});
    ExpectNear(Seen(), {0, 0, 1});

    for (int i = 0; i < 6; i++) Drag({250, 0});
    EXPECT_NEAR(Degrees(std::atan2(Seen().x, Seen().z)), -30, 1);
    ExpectNear(output->GetTransform()->Position(), {0, 2, 100});
    for (int i = 0; i < 8; i++) Drag({0, -170});
    EXPECT_NEAR(Steepness(), 50, 1);

    // Behind a dialog nothing moves.
    Vector3 before = Seen();
    auto dialog = InputMonitor::Instance()->RegisterDialog(true);
    Drag({0, 170});
    ExpectNear(Seen(), before);
    dialog->Dispose();

    // It goes on looking there, seen from the train.
    manager->StartNormalCamera();
    train->GetTransform()->SetPosition({0, 0, 200});
    Step(2);
    ExpectNear(Seen(), before);
    Ref<Transform> aim = main->lookAt, pivot = manager->Pivot();
    Destroy(train);
    Step(2);
    EXPECT_TRUE(aim && pivot);
    manager->StartLookAround();  // Without a camera.
    Drag({100, 0});
}

TEST_F(VirtualCamerasTest, AViewStaysAsThePlayerHasLeftItWhateverHeLooksAtNext) {
    for (bool isCarried : {false, true}) {
        SCOPED_TRACE(isCarried);
        Ref<SceneObject> train = SceneObject::Create("Train");
        Ref<VirtualCamera> left = Make("Left", {0, 2, 0}, 1), seat = Make("Seat", {0, 2, 0}, 1);
        seat->GetTransform()->SetParent(train->GetTransform());
        if (isCarried) left->GetTransform()->SetParent(SceneObject::Create("Places")->GetTransform());
        manager->ChangeCamera(left, 0);
        manager->StartLookAround();
        Drag({200, 0});
        Vector3 before = left->GetTransform()->Forward();
        EXPECT_LT(before.x, -0.1f);
        for (int i = 0; i < 5; i++) {
            manager->ChangeCamera(seat, 0);
            manager->StartLookAround();
            train->GetTransform()->SetPosition({0, 0, -20.f * float(i)});
            Step();
        }
        ExpectNear(left->GetTransform()->Forward(), before);
        manager->ChangeCamera(left, 0);
        Step();
        ExpectNear(Seen(), before);
    }
}

TEST_F(VirtualCamerasTest, AViewThatIsLentComesBackAsItWasLeftBefore) {
    struct Hand {
        const char* name;
        Function<void(bool resets)> start;
    };
    const Hand hands[] = {
        {"looks around",
         [&](bool resets) {
             manager->StartLookAround([=](LookAroundState& state) { state.SetResetTransform(resets); });
         }},
        {"circles",
         [&](bool resets) {
             manager->StartFreeLook([=](FreeLookState& state) { state.SetResetTransform(resets); });
         }},
        {"flies",
         [&](bool resets) {
             manager->StartLookAroundMove(
                 [=](LookAroundMoveState& state) { state.SetFloating(true).SetResetTransform(resets); });
         }},
        {"tilts the device",
         [&](bool resets) {
             manager->StartGyroLookAround(
                 [=](GyroLookAroundState& state) { state.SetResetTransform(resets); });
         }},
        {"slides", [&](bool resets) {
             manager->StartTranslateScaleCameraState(
                 [=](TranslateScaleCameraState& state) { state.SetResetTransform(resets); });
         }}};
    for (bool isCarried : {false, true}) {
        if (isCarried) main->GetTransform()->SetParent(SceneObject::Create("Places")->GetTransform());
        for (const Hand& owner : hands)
            for (const Hand& guest : hands) {
                SCOPED_TRACE(std::string(owner.name) + ", then " + guest.name +
                             (isCarried ? ", carried" : ""));
                main->GetTransform()->SetPosition({0, 2, 0});
                main->lookAt = tower;
                owner.start(false);
                Drag({120, 0});
                manager->StartNormalCamera();
                Step();
                Vector3 place = Place(), seen = Seen();
                // As often as one likes.
                for (float way : {-200.f, 150.f}) {
                    guest.start(true);
                    Drag({way, 20});
                    manager->StartNormalCamera();
                    Step(2);
                    ExpectNear(Place(), place);
                    ExpectNear(Seen(), seen);
                }
            }
    }
}

TEST_F(VirtualCamerasTest, WhatFollowsAThingOnTheScreenIsThereInTheSameFrame) {
    main->lookAt = nullptr;
    Read(R"(
UI:
  +Canvas:
  Name: {rect: centre 0 0 4 4, +UIFollowTarget: {target: Tower}}
  Frame: {rect: centre 0 0 5 5, +UIFrame: }
)");
    Ref<Transform> name = Scenes::TryFindFirst<UIFollowTarget>()->GetTransform();
    Ref<UIFrame> frame = Scenes::TryFindFirst<UIFrame>();
    frame->SetTarget(tower->GetSceneObject());
    Step(2);
    for (float x : {1.f, -2.f, 3.f}) {
        main->GetTransform()->SetPosition({x, 2, 0});
        frame->MakeLateUpdateRetarget();
        Step();
        float seen = output->WorldToScreen(tower->Position()).x;
        EXPECT_GT(std::abs(seen - 320), 20);
        EXPECT_NEAR(name->Position().x, seen, 0.1f) << x;
        EXPECT_NEAR(frame->ScreenArea().Center().x, seen, 0.1f) << x;
    }
}

TEST_F(VirtualCamerasTest, TheNextStateTakesTheViewAsItIsInTheMiddleOfATurn) {
    manager->StartLookAround();
    Step();
    Send("touch 0 down 320 180");
    for (int x = 320; x < 520; x += 20) {
        Step();
        Send("touch 0 move " + std::to_string(x) + " 180");
    }
    Step();
    for (int i = 0; i < 3; i++) {
        Vector3 before = Seen();
        if (i == 0) manager->StartLookAroundMove();
        if (i == 1) manager->StartGyroLookAround();
        if (i == 2) manager->StartFreeLook();
        Step();
        EXPECT_LT(Distance(Seen(), before), 0.1f) << i;
    }
}

TEST_F(VirtualCamerasTest, TheMapSlidesTurnsAndTiltsOverItsGround) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 20, -20}, Quaternion::Euler({45, 0, 0}));
    manager->StartMapCamera();
    // However finely the game draws, fingers go the same way.
    TemporaryChange drawingLess(ScreenPicture::Scale(), &ScreenPicture::SetScale);
    ScreenPicture::SetScale(0.5f);
    Step(2);
    ExpectNear(Place(), {0, 20, -20});
    // The ground follows the finger.
    Drag({100, 0}, 10);
    EXPECT_NEAR(output->WorldToScreen({0, 0, 0}).x, 320 + 100, 12);
    Drag({0, 50}, 10);
    EXPECT_NEAR(output->WorldToScreen({0, 0, 0}).y, 180 + 50, 12);
    Drag({0, -50}, 10);
    EXPECT_NEAR(Place().y, 20, 0.01f);
    float x = Place().x;

    // Very fast, and yet not through the ground.
    for (int i = 0; i < 3; i++) Pinch({310, 180}, {120, 180}, {330, 180}, {520, 180});
    EXPECT_NEAR(Length(Place() - Vector3{x, 0, 0}), 1, 0.1f);
    for (int i = 0; i < 6; i++) Pinch({160, 180}, {260, 180}, {480, 180}, {380, 180});
    EXPECT_GT(Place().y, 10);
    EXPECT_LT(Length(Place() - Vector3{x, 0, 0}), 401);

    for (float way : {100.f, -100.f}) {
        for (int i = 0; i < 16; i++) Pinch({260, 180}, {260, 180 + way}, {380, 180}, {380, 180 + way});
        EXPECT_NEAR(Steepness(), way > 0 ? -35 : -85, 0.5f);
    }

    // A thing that is too small to fill the view lets the fingers zoom again in the end.
    manager->MapCameraZoomUp({{x, 0, 0}, Vector3::One() * 0.001f});
    Step(60);
    EXPECT_LT(Place().y, 2);
    for (int i = 0; i < 3; i++) Pinch({160, 180}, {260, 180}, {480, 180}, {380, 180});
    EXPECT_GT(Place().y, 3);
    manager->MapCameraZoomUp({{x, 0, 0}, Vector3::One() * 4});
    Step(60);
    EXPECT_GT(Place().y, 8);
}

TEST_F(VirtualCamerasTest, TheMapFliesCalmlyToWhatThePlayerHoldsWhereverThatIs) {
    for (Vector3 toy : {Vector3{0, 0, 0}, {14, 0, 3}, {0, 0, 60}, {-80, 0, 0}, {3, 0, -45}}) {
        SCOPED_TRACE(std::to_string(toy.x) + " " + std::to_string(toy.z));
        main->lookAt = nullptr;
        main->GetTransform()->SetPose({0, 20, -20}, Quaternion::Euler({45, 0, 0}));
        manager->StartMapCamera();
        Step(2);
        const Bounds box{toy + Vector3{0, 2, 0}, {2, 2, 2}};
        auto seen = [&] { return output->WorldToViewport(toy); };
        auto isSeen = [&] {
            return seen().z > 0 && std::abs(seen().x - 0.5f) < 0.5f && std::abs(seen().y - 0.5f) < 0.5f;
        };
        manager->KeepInMapView(toy);
        manager->MapCameraZoomUp(box);
        bool wasSeen = false;
        for (int i = 0; i < 120; i++) {
            Vector3 before = Place();
            manager->KeepInMapView(toy);
            Step();
            EXPECT_LT(Distance(Place(), before), 0.4f * Distance(before, toy)) << i;
            EXPECT_GT(Place().y, 3) << i;
            EXPECT_TRUE(isSeen() || !wasSeen) << i;
            wasSeen = isSeen();
        }
        EXPECT_LT(Distance(seen().Xy(), {0.5f, 0.5f}), 0.01f);
        MinMax range = GetScreenRange(*output, box);
        EXPECT_NEAR((range.max.y - range.min.y) / 360, 0.5f, 0.11f);
    }
}

TEST_F(VirtualCamerasTest, WhatFingersTouchOfTheMapStaysBelowThem) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 20, -20}, Quaternion::Euler({45, 0, 0}));
    // A tower that ends right before the camera.
    Ref<SceneObject> roof = SceneObject::Create("Roof");
    roof->SetLayer(Layers::TryFind("Parts"));
    roof->GetTransform()->SetPosition({0, 8, 0});
    roof->AddComponent<BoxCollider>()->SetSize({4, 16, 4});
    manager->StartMapCamera();
    Step(2);
    auto seen = [this](Vector3 place) { return output->WorldToScreen(place).Xy(); };
    auto groundAt = [this](Vector2 pixel) {
        Ray ray = output->ScreenToRay(pixel);
        return ray.At(ray.origin.y / -ray.direction.y);
    };
    for (Vector2 way : {Vector2{120, 0}, Vector2{-90, 60}, Vector2{10, -60}}) {
        // Without the way up to the begin of a drag.
        Vector3 touched = groundAt({320, 180});
        Drag(way);
        EXPECT_LT(Distance(seen(touched), Vector2{320, 180} + way), 14) << way.x;
    }

    // Far from the middle, where nothing stands.
    Vector3 between = groundAt({120, 100});
    float height = Place().y;
    Pinch({100, 100}, {20, 100}, {140, 100}, {220, 100});
    EXPECT_LT(Distance(seen(between), {120, 100}), 8);
    EXPECT_LT(Place().y, 0.5f * height);
    EXPECT_GT(Place().y, 0.2f * height);
}

TEST_F(VirtualCamerasTest, TheMapGoesRoundHousesAndIsThenAsNearAsBefore) {
    struct Way {
        const char* name;
        Vector2 finger;  // In each frame.
        Vector3 toHouse;
        float height;
    };
    constexpr float low = 5;
    for (const Way& way :
         {Way{"into its front", {0, -8}, {0, 0, 12}, 8}, Way{"backwards", {0, 8}, {0, 0, -12}, 8},
          Way{"into its side", {-8, 0}, {12, 0, 0}, 8}, Way{"a tower", {0, -8}, {0, 0, 12}, 30}}) {
        SCOPED_TRACE(way.name);
        main->lookAt = nullptr;
        main->GetTransform()->SetPose({0, low, 0}, Quaternion::Euler({45, 0, 0}));
        Bounds walls{way.toHouse + Vector3{0, way.height / 2, 0}, {4, way.height / 2, 4}};
        Ref<SceneObject> house = MakeSolid(walls);
        manager->StartMapCamera();
        Step(2);
        Vector3 before = Place();
        float highest = 0;
        for (int i = 0; i < 20 && Dot(Place(), way.toHouse) < 3 * Dot(way.toHouse, way.toHouse); i++) {
            Vector2 finger{320, 180};
            Touch("down", finger);
            for (int frame = 0; frame < 18; frame++) {
                finger += way.finger;
                Touch("move", finger);
                EXPECT_FALSE(walls.Contains(Place())) << Place().x << " " << Place().y << " " << Place().z;
                EXPECT_LT(Distance(Place(), before), 2.5f) << "no jump";
                before = Place();
                highest = std::max(highest, Place().y);
            }
            Touch("up", finger);
        }
        EXPECT_GT(highest, low + 1);
        StepSeconds(3);
        EXPECT_NEAR(Place().y, low, 0.01f);
        EXPECT_NEAR(Steepness(), -45, 0.1f);
        DestroyNow(house);
    }
}

TEST_F(VirtualCamerasTest, BesideAHouseTheMapStaysBelowTheFinger) {
    int lost = 0;  // Frames.
    for (Vector2 way : {Vector2{0, -70}, Vector2{0, 70}, Vector2{-90, 0}, Vector2{90, 40}}) {
        main->lookAt = nullptr;
        main->GetTransform()->SetPose({0, 5, 0}, Quaternion::Euler({45, 0, 0}));
        auto toHouse = Vector3{-way.x, 0, -way.y} * (7 / Length(way));
        Ref<SceneObject> house = MakeSolid({toHouse + Vector3{0, 4, 0}, {3, 4, 3}});
        manager->StartMapCamera();
        Step(2);
        for (int i = 0; i < 4; i++) {
            Vector2 finger{320, 180};
            Touch("down", finger);
            finger += way * 0.3f;
            Touch("move", finger);
            Ray ray = output->ScreenToRay(finger);
            Vector3 touched = ray.At(ray.origin.y / -ray.direction.y);
            for (int frame = 0; frame < 12; frame++) {
                finger += way * 0.1f;
                Touch("move", finger);
                lost += Distance(output->WorldToScreen(touched).Xy(), finger) > 14;
            }
            StepSeconds(1);
            EXPECT_LT(Distance(output->WorldToScreen(touched).Xy(), finger), 14)
                << way.x << " " << way.y << ", drag " << i;
            Touch("up", finger);
        }
        DestroyNow(house);
    }
    // Only on its way to the other side does the camera leave what is held.
    EXPECT_LT(lost, 38);
}

TEST_F(VirtualCamerasTest, TheMapStaysWhereAnythingElseHasPutIt) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 5, 0}, Quaternion::Euler({45, 0, 0}));
    MakeSolid({{0, 10, 9}, {4, 10, 4}});
    manager->StartMapCamera();
    Step(2);
    Send("touch 0 down 320 300");
    for (int y = 290; y >= 60; y -= 10) {
        Step();
        Send("touch 0 move 320 " + std::to_string(y));
    }
    Step(2);
    // On its way round the tower, too.
    Vector3 elsewhere{40, 5, -20};
    main->GetTransform()->SetPosition(elsewhere);
    Step();
    Send("touch 0 up 320 60");
    StepSeconds(2);
    ExpectNear(Place(), elsewhere);
}

TEST_F(VirtualCamerasTest, TheMapKeepsNothingOfAWallBehindIt) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 5, 0}, Quaternion::Euler({45, 0, 0}));
    Bounds wall{{0, 4, -3}, {20, 4, 2}};
    MakeSolid(wall);
    manager->StartMapCamera();
    Step(2);
    for (int i = 0; i < 3; i++) {
        Pinch({200, 180}, {250, 180}, {440, 180}, {390, 180});
        StepSeconds(2);
        EXPECT_FALSE(wall.Contains(Place()));
        EXPECT_GT(Distance(Place(), {0, 5, 0}), 0.5f);
        Pinch({250, 180}, {200, 180}, {390, 180}, {440, 180});
        StepSeconds(2);
        ExpectNear(Place(), {0, 5, 0}, 0.1f);
    }
}

TEST_F(VirtualCamerasTest, TheMapZoomsOutOfAHillAsFarAsElsewhere) {
    main->lookAt = nullptr;
    for (float height : {4.8f, 7.f}) {
        main->GetTransform()->SetPose({0, 5, 0}, Quaternion::Euler({45, 0, 0}));
        Ref<SceneObject> hill = MakeSolid({{0, height / 2, 40}, {40, height / 2, 30}});
        hill->SetLayer(Layers::TryFind("Default"));
        manager->StartMapCamera();
        Step(2);
        for (int i = 0; i < 10 && Place().z < 14; i++) Drag({0, -150}, 10);
        StepSeconds(2);
        Vector3 before = Place();
        Send("mouse move 320 180");
        auto turnWheel = [this](const std::string& notch) {
            for (int i = 0; i < 8; i++) {
                Send("wheel 0 " + notch);
                Step(4);
            }
            StepSeconds(2);
        };
        turnWheel("-1");
        EXPECT_GT(Place().y, before.y + 7) << height;
        turnWheel("1");
        EXPECT_LT(Distance(Place(), before), 1) << height;
        DestroyNow(hill);
    }
}

TEST_F(VirtualCamerasTest, AMapThatHoldsSomethingHigherThanItsEyeDoesNotCreep) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 5, 0}, Quaternion::Euler({80, 0, 0}));
    MakeSolid({{0, 2, 0}, {1, 2, 1}});  // There the tilt leads.
    manager->StartMapCamera();
    Step(2);
    float pixels = ScreenUnitExt::Convert(2, ScreenUnit::CM, ScreenUnit::Pixel);
    for (auto [what, y] :
         {std::pair{"down", 60.f}, {"move", 72}, {"move", 72 + pixels}, {"up", 72 + pixels}}) {
        for (const char* finger : {"0 ", "1 "})
            Send(std::string("touch ") + finger + what + (*finger == '0' ? " 300 " : " 340 ") +
                 std::to_string(y));
        manager->KeepInMapView({0, 7, 10});
        Step();
    }
    StepSeconds(2);
    EXPECT_LT(Place().z, -3);
}

TEST_F(VirtualCamerasTest, TheMapTiltsAsFarSlowlyAsQuickly) {
    main->lookAt = nullptr;
    for (int frames : {60, 6}) {
        main->GetTransform()->SetPose({0, 20, -5}, Quaternion::Euler({70, 0, 0}));
        manager->StartMapCamera();
        Step(2);
        float before = Steepness(), pixels = ScreenUnitExt::Convert(2, ScreenUnit::CM, ScreenUnit::Pixel);
        auto send = [this](const char* what, float y) {
            for (int finger : {0, 1})
                Send("touch " + std::to_string(finger) + " " + what + " " +
                     std::to_string(300 + 40 * finger) + " " + std::to_string(y));
            Step();
        };
        send("down", 100);
        for (int i = 0; i <= frames; i++) send("move", 112 + pixels * float(i) / float(frames));
        send("up", 112 + pixels);
        EXPECT_NEAR(Steepness() - before, 2 * 8, 4) << frames;
    }
}

TEST_F(VirtualCamerasTest, AViewStandsWhenItsFingerDoes) {
    manager->StartLookAround();
    Step();
    Send("touch 0 down 320 180");
    for (int x = 320; x < 520; x += 20) {
        Step();
        Send("touch 0 move " + std::to_string(x) + " 180");
    }
    Step(4);
    Vector3 before = Seen();
    Step(30);
    ExpectNear(Seen(), before, 1e-4f);

    // A dialog comes in the middle of the next drag.
    for (int x = 500; x > 400; x -= 20) {
        Send("touch 0 move " + std::to_string(x) + " 180");
        Step();
    }
    auto dialog = InputMonitor::Instance()->RegisterDialog(true);
    Send("touch 0 up 400 180");
    Step(3);
    before = Seen();
    dialog->Dispose();
    Step(30);
    ExpectNear(Seen(), before, 1e-4f);
}

TEST_F(VirtualCamerasTest, ACameraThatGoesInThePlayersHandTakesTheHandWithIt) {
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    manager->StartFreeLook();
    Step();
    DestroyNow(manager->Pivot()->GetSceneObject());
    DestroyNow(main->GetSceneObject());
    main = Make("Next", {3, 2, 1});
    Drag({100, 0});
    ExpectNear(Place(), {3, 2, 1});
    ExpectNear(Seen(), {0, 0, 1});
    EXPECT_EQ(logged, "");
}

TEST_F(VirtualCamerasTest, ThePlayersHandStaysWhenAnotherSceneGoes) {
    Ref<Scene> here = Scenes::Active(), other = Scenes::Create("Other");
    Scenes::SetActive(other);
    manager->StartLookAround();
    Scenes::SetActive(here);
    DestroyNow(other);
    Step(2);
    ExpectNear(Seen(), {0, 0, 1});
    Drag({100, 0});
    EXPECT_LT(Seen().x, -0.1f);
}

TEST_F(VirtualCamerasTest, ACameraOnItsWayIsAimedMeanwhile) {
    manager->MoveCamera({5, 2, 0}, 1);
    StepSeconds(0.3);
    manager->ChangeLookAt(Vector3{0, 2, 5}, 0);
    StepSeconds(0.3);
    Ref<VirtualCamera> other = Make("Other", {0, 9, 0}, 1);
    manager->ChangeCamera(other, 0);
    manager->StartMapCamera();
    StepSeconds(1);
    ExpectNear(main->GetTransform()->Position(), {5, 2, 0});
    manager->ChangeCamera(main, 0);
    manager->MoveCamera({0, 2, 0}, 1);
    StepSeconds(0.3);
    manager->StartMapCamera();
    Vector3 taken = main->GetTransform()->Position();
    StepSeconds(1);
    ExpectNear(main->GetTransform()->Position(), taken);
}

TEST_F(VirtualCamerasTest, TheMapCanBeSlidToItsEdgesFromFarAway) {
    main->lookAt = nullptr;
    main->GetTransform()->SetPose({0, 200, -200}, Quaternion::Euler({45, 0, 0}));
    manager->StartMapCamera([](MapCameraState& state) { state.SetBounds({{}, {60, 1000, 60}}); });
    Step(2);
    Drag({0, 1}, 10);
    EXPECT_LT(Distance(Place(), {0, 200, -200}), 30) << "no jump";
    for (int i = 0; i < 10; i++) Drag({0, 100}, 10);
    ExpectNear(Place(), {0, 200, -260});
}

TEST_F(VirtualCamerasTest, TwoFingersSlideAFlatViewWithinItsLimits) {
    manager->StartTranslateScaleCameraState([](TranslateScaleCameraState& state) {
        state.SetTranslateLimit(0.3f, 1).SetScaleLimit(0.5f, 2).SetResetTransform(true);
    });
    Pinch({260, 180}, {320, 180}, {380, 180}, {440, 180});
    EXPECT_LT(Place().x, -0.01f);
    for (int i = 0; i < 10; i++) Pinch({160, 180}, {300, 180}, {280, 180}, {420, 180});
    ExpectNear(Place(), {-0.3f, 2, 0});
    ExpectNear(Seen(), {0, 0, 1});
    for (int i = 0; i < 10; i++) Pinch({160, 180}, {260, 180}, {480, 180}, {380, 180});
    EXPECT_EQ(manager->GetFollowZoomScale(), 2);
    for (int i = 0; i < 20; i++) Pinch({260, 180}, {160, 180}, {380, 180}, {480, 180});
    EXPECT_EQ(manager->GetFollowZoomScale(), 0.5f);
    manager->StartNormalCamera();
    Step();
    EXPECT_EQ(manager->GetFollowZoomScale(), 1);
    ExpectNear(Place(), {0, 2, 0});
    EXPECT_EQ(main->lookAt, tower);
}

TEST_F(VirtualCamerasTest, TheViewFollowsTheDevice) {
    EXPECT_EQ(GyroLookAroundState::R2L({0.1f, 0.2f, 0.3f, 0.9f}), (Quaternion{-0.1f, -0.3f, -0.2f, 0.9f}));
    manager->StartGyroLookAround();
    StepSeconds(1);
    ExpectNear(Seen(), {0, 0, 1});  // Without a gyroscope, too.
    manager->StartNormalCamera();

    Send("turn 0 0 0");
    Step();
    manager->StartGyroLookAround();
    StepSeconds(1);
    ExpectNear(Seen(), {0, 0, 1}, 0.05f);
    for (int i = 0; i < 60; i++) {
        Send("turn 0 -45 0");  // To the right.
        Step();
    }
    Send("turn 0 0 0");
    StepSeconds(1);
    EXPECT_NEAR(Degrees(std::atan2(Seen().x, Seen().z)), 45, 3);
}

TEST_F(VirtualCamerasTest, TheZoomShowsTheTargetInItsSizeOrFollowsThePinchToItsLimits) {
    manager->SetFollowZoomSize(2);
    StepSeconds(3);
    EXPECT_NEAR(output->fieldOfView, 2 * Degrees(std::atan(0.1f)), 0.05f);
    manager->SetUnfollowZoom();
    StepSeconds(3);
    EXPECT_NEAR(output->fieldOfView, 40, 0.05f);

    auto scaleUntilItStops = [this](float factor) {
        for (int i = 0; i < 100; i++) {
            manager->MultFollowZoomScale(factor);
            Step();
        }
        StepSeconds(3);
        return output->fieldOfView;
    };
    EXPECT_NEAR(scaleUntilItStops(1.2f), 100, 0.01f);
    EXPECT_TRUE(manager->IsPinchUpperLimit());
    EXPECT_LT(manager->GetFollowZoomScale(), 3.1f);  // So the way back begins at once.
    EXPECT_NEAR(scaleUntilItStops(0.8f), 0.5f, 0.01f);
    EXPECT_TRUE(manager->IsPinchLowerLimit());
}

TEST_F(VirtualCamerasTest, AZoomIsResetForOnePictureOnly) {
    KinomaFollowZoom2& zoom = *SceneObject::Create("Zoom")->AddComponent<KinomaFollowZoom2>();
    zoom.Scale = 0.5f;
    zoom.ResetZoom();
    float before = 60;
    for (int i = 0; i < 3; i++) {
        CameraState state;
        state.lens.fieldOfView = 60;
        zoom.AfterStage(*main, CameraStage::Body, state, 0.1f);
        EXPECT_LT(state.lens.fieldOfView, before - 1) << i;
        before = state.lens.fieldOfView;
    }
}

TEST_F(VirtualCamerasTest, AShakeFades) {
    manager->Shake(1, 0.5f, 20);
    float farthest[2] = {};
    for (int i = 0; i < 80; i++) {
        Step();
        float& reach = farthest[i >= 40];
        reach = std::max(reach, Distance(output->GetTransform()->Position(), {0, 2, 0}));
    }
    EXPECT_GT(farthest[0], 0.1f);
    EXPECT_LT(farthest[0], 0.9f);
    EXPECT_LT(farthest[1], farthest[0] / 3);
    ExpectNear(output->GetTransform()->Position(), {0, 2, 0}, 1e-5f);
}

TEST_F(VirtualCamerasTest, AFingerTurnsAFreeCameraFromWhereItLooks) {
    main->lookAt = nullptr;
    main->GetTransform()->SetRotation(Quaternion::Euler({-10, 0, 0}));
    Ref<FreeRotate> free = main->GetSceneObject()->AddComponent<FreeRotate>();
    Step();
    Drag({0, 3}, 1);
    EXPECT_NEAR(Steepness(), 10, 3);
    for (int i = 0; i < 10; i++) Drag({0, 170}, 10);
    EXPECT_NEAR(Steepness(), -80, 0.1f);
    free->LookAt({10, 2, 0});
    Step();
    ExpectNear(Seen(), {1, 0, 0});
}

TEST_F(VirtualCamerasTest, AShiftedLensKeepsWhatIsAtItsDistance) {
    Read(
        "Shifted: {position: [0, 2, 0], +ObliqueProection: {horizontal: 0.4, vertical: -0.3, distance: 10}}");
    Ref<Camera> shifted =
        Scenes::TryFindFirst<ObliqueProection>()->GetSceneObject()->TryGetComponent<Camera>();
    Ref<Component> shift = shifted->GetSceneObject()->TryGetComponent(ObliqueProection::type);
    shift->SetEnabled(false);
    shift->SetEnabled(true);  // From where it stands now.
    Step(2);
    ExpectNear(shifted->WorldToViewport({0, 2, 10}), {0.5f, 0.5f, 10});
    EXPECT_GT(std::abs(shifted->WorldToViewport({0, 2, 20}).x - 0.5f), 0.05f);
}

TEST_F(VirtualCamerasTest, APushedPictureGlidesOnAndComesToRest) {
    main->GetSceneObject()->SetActive(false);
    output->isOrthographic = true;
    output->GetTransform()->SetPose({0, 0, -10}, {});
    output->GetSceneObject()->AddComponent<ScreenPinchCamera>();
    Step(2);
    auto place = [this] { return output->GetTransform()->Position().x; };
    Send("touch 0 down 320 180");
    for (int x = 320; x >= 200; x -= 20) {
        Step();
        Send("touch 0 move " + std::to_string(x) + " 180");
    }
    Step();
    Send("touch 0 up 200 180");
    FrameLoop::Step();  // Takes no time.
    float released = place();
    EXPECT_GT(released, 2);
    StepSeconds(3);
    float rest = place();
    EXPECT_GT(rest, released + 1);
    EXPECT_TRUE(std::isfinite(rest));
    Step(30);
    EXPECT_NEAR(place(), rest, 0.01f);

    // A finger that rests stops it.
    Drag({-120, 0}, 6);
    released = place();
    Step(30);
    EXPECT_NEAR(place(), released, 0.01f);
}

}  // namespace
}  // namespace Zelk
