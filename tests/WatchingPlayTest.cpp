#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <map>
#include <set>

#include "FilmCritic.h"
#include "FullTown.h"
#include "HomeFolder.h"
#include "Player.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/tests/Allocations.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Mesh.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/lighting/Environment.h"
#include "engine/physics/Collider.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/layouts/MyFavoriteLayoutSaveData.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/EditState.h"
#include "game/layout/watching/AutoViewState.h"
#include "game/layout/watching/PhotograperViewState.h"
#include "game/layout/watching/PhotograperViewWhenEditState.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/layout/watching/TrainViewState.h"
#include "game/layout/watching/ViewState.h"
#include "game/master_data/MLayoutBase.h"
#include "game/master_data/tests/Samples.h"
#include "game/railway/IRail.h"
#include "game/railway/Structure.h"
#include "game/railway/StructureList.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/save_data/records/SaveDataManager.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;

namespace {

constexpr int greenValley = 3, playroom = 1;  // In the master data.

/// Finds what is drawn right before a camera, solid or not. Trains do not count: cameras ride in them.
class Sight {
public:
    /// Its name; empty when there is nothing.
    std::string Find(Vector3 from, Vector3 to) {
        for (const Renderer* renderer : Renderer::Enabled()) {
            if (!renderer->WorldBounds().Contains(to) || !renderer->DrawnMesh()) continue;
            if (renderer->GetSceneObject()->TryGetComponentInParents<TrainCoach>()) continue;
            Matrix4x4 toMesh = renderer->GetTransform()->WorldToLocal();
            float fraction = 0;
            Vector3 normal;
            if (FormOf(*renderer->DrawnMesh())
                    .Raycast(toMesh.Point(from), toMesh.Point(to), fraction, normal))
                return renderer->GetSceneObject()->Name();
        }
        return {};
    }

private:
    const CollisionMesh& FormOf(const Mesh& mesh) {
        Ref<CollisionMesh>& form = forms[&mesh];
        if (!form) {
            std::vector<int> indices;
            for (int i = 0; i < mesh.SubMeshCount(); i++)
                for (int index : mesh.Indices(i)) indices.push_back(index);
            form = New<CollisionMesh>(mesh.Positions(), indices);
        }
        return *form;
    }

    std::map<const Mesh*, Ref<CollisionMesh>> forms;
};

class WatchingPlayTest : public testing::Test {
protected:
    static LayoutMode& Layout() { return *Scenes::TryFindFirst<LayoutMode>(); }
    static bool IsTransitionNow() { return Zelk::SceneTransitionManager::Instance()->IsTransitionNow(); }

    void Open(int base) {
        LayoutMode::CreateParameters(base)->PushScene();
        player.WaitUntil("the layout", [] {
            return Scenes::TryFindFirst<LayoutMode>() && Layout().CurrentStateIs<LayoutMode::ViewState>() &&
                   !IsTransitionNow();
        });
        player.WaitSeconds(0.5);
    }

    template <class State>
    void WaitFor() {
        player.WaitUntil(typeid(State).name(), [] { return Layout().CurrentStateIs<State>(); });
        player.Wait(20);
    }
    /// Over the layout, away from the player.
    void TurnWheel(float notches) {
        Input::Send({InputEvent::Kind::MouseMove, 0, 0, {300, 200, 0}});
        Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, notches, 0}});
        player.WaitSeconds(1);
    }
    Ref<VirtualCamera> Live() const { return player.Get<CameraBrain>("Camera").Live(); }
    std::string LiveName() const { return Live()->GetSceneObject()->Name(); }

    /// With that photographer.
    Ref<PlacedModel> WalkFromEditor() {
        player.Tap("EditButton");
        WaitFor<LayoutMode::EditState>();
        Ref<PlacedModel> man;
        for (const Ref<PlacedModel>& model : Layout().PlacedModels())
            if (model->structure->Camera) man = model;
        Vector3 place = man->GetTransform()->Position();
        // He is small from up there.
        Zelk::VirtualCameraManager::Instance()->ChangeLookAt(place, 0);
        Layout().StartMapCamera();
        Zelk::VirtualCameraManager::Instance()->MapCameraZoomUp(Zelk::GetRendererBounds(man));
        player.WaitSeconds(1.5);
        Vector2 face = Camera::Main()->WorldToScreen(place + Vector3{0, 1.2f, 0}).Xy();
        player.Do(InputPlayer::Tap(face));
        player.WaitSeconds(0.4);
        player.Look("WalkSelected");
        player.Tap("SelectedModelUI/CameraButton");
        WaitFor<LayoutMode::PhotograperViewWhenEditState>();
        return man;
    }

    TemporaryDataFolder data;
    Player player{"SelectLayout", {640, 360}};
};

TEST_F(WatchingPlayTest, EveryViewByTouch) {
    HomeFolder home;
    Open(greenValley);
    EXPECT_TRUE(player.TryFind("FarCameraButton/Face/Now"));
    player.Look("WatchWhole");
    player.Tap("FarCameraButton");
    player.Wait(2);
    EXPECT_EQ(LiveName(), "CornerView");

    player.Tap("TrainCameraButton");
    WaitFor<LayoutMode::TrainViewState>();
    EXPECT_TRUE(player.TryFind("TrainCameraButton/Face/Now"));
    EXPECT_FALSE(player.TryFind("FarCameraButton/Face/Now"));
    EXPECT_EQ(LiveName(), "CabView");
    player.Look("WatchCab");
    player.Tap("ArrowL");
    player.Wait(3);
    EXPECT_EQ(LiveName(), "InteriorView");
    player.Look("WatchSeat");
    // Only around the player the windows are clear.
    for (const Ref<TrainController>& train : Layout().GetTrains())
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) {
            bool isHis = Live()->GetTransform()->IsChildOf(*car->GetTransform());
            Renderer& wall = **car->GetSceneObject()->GetComponentsInChildren<Renderer>().begin();
            EXPECT_EQ(wall.Properties().TryFind("_GlassBright") != nullptr, isHis);
        }
    player.Tap("ArrowR");
    player.Tap("ArrowR");
    player.Wait(3);
    EXPECT_EQ(LiveName(), "InteriorView") << "of the last car";

    player.Tap("AutoCameraButton");
    WaitFor<LayoutMode::AutoViewState>();
    player.Look("WatchFilm");
    for (int i = 0; i < 3; i++) {
        Ref<VirtualCamera> before = Live();
        player.Tap("AutoCameraButton");
        // It looks for a good one.
        player.WaitUntil("another view", [&] { return Live() != before; });
    }
    auto& film = Layout().GetState<LayoutMode::AutoViewState>();
    Ref<VirtualCamera> shown = Live();
    Allocations allocations;
    for (int i = 0; i < 100; i++) film.CanViewTrain(shown, false, false);
    EXPECT_EQ(allocations.Count(), 0);

    // He may have filmed out of a car, where the light is another one.
    Layout().SetTrainOuterLightingSetting();
    EnvironmentSettings outside = Environment::Current();
    Layout().SetTrainInnerLightingSetting();
    EXPECT_FALSE(Environment::Current() == outside);
    player.Tap("CameramanCameraButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    EXPECT_TRUE(Environment::Current() == outside);
    player.WaitSeconds(0.5);
    player.Look("WatchPhotographer");
    Vector3 start = Live()->GetTransform()->Position();
    player.Drag("Joystick", {0, 60}, 60);
    EXPECT_GT(Distance(Live()->GetTransform()->Position(), start), 1);
    player.Tap("JumpButton");
    player.Wait(10);
    EXPECT_GT(Live()->GetTransform()->Position().y, start.y + 0.1f);

    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    player.WaitSeconds(0.5);
    player.Look("WatchPhoto");
    for (std::size_t count : {1, 2}) {
        player.Tap("ShutterButton");
        player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
        player.Look("WatchPhotoTaken");
        EXPECT_EQ(home.CountPictures(), count);
        player.Tap("OKButton");
        player.WaitUntil("the keys", [&] { return player.Sees("ShutterButton"); });
        EXPECT_EQ(Engine::Time::Scale(), 1);
    }
    player.Tap("BackButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    player.WaitForTransition();

    player.Tap("EditButton");
    WaitFor<LayoutMode::EditState>();
    player.WaitSeconds(0.5);
    player.Tap("BackButton");
    WaitFor<LayoutMode::ViewState>();
    EXPECT_EQ(LiveName(), "FirstCamPosition");
}

TEST_F(WatchingPlayTest, APhotoThatCannotBeWrittenIsToldToThePlayer) {
    Open(greenValley);
    player.Do(Layout().ChangeTime(LayoutTime::Night));
    player.Tap("FarCameraButton");
    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    player.WaitSeconds(0.5);
    player.Look("WatchNightPhoto");
    // There is something in its place.
    std::filesystem::path place = Device::Current().CacheFolder() + "/sharedimage.png";
    std::filesystem::remove_all(place);
    std::filesystem::create_directories(place / "full");
    std::vector<std::string> log;
    {
        Log::Listener listener([&](const Log::Entry& entry) {
            if (entry.level != Log::Level::Information) log.push_back(entry.text);
        });
        player.Tap("ShutterButton");
        player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
    }
    EXPECT_FALSE(std::filesystem::exists(place)) << "takes room from the railway";
    EXPECT_EQ(log.size(), 1u);
    player.Look("WatchPhotoLost");
    player.Tap("OKButton");
    player.WaitUntil("the keys", [&] { return player.Sees("ShutterButton") && player.Sees("BackButton"); });
    EXPECT_EQ(Engine::Time::Scale(), 1);
}

TEST_F(WatchingPlayTest, WhoLooksAwayForAPhotoFindsHisTownAgain) {
    Open(greenValley);
    Quaternion before = Live()->GetTransform()->Rotation();
    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    player.WaitSeconds(0.5);
    player.Do(InputPlayer::Drag({200, 200}, {400, 200}));
    EXPECT_GT(Angle(before, Live()->GetTransform()->Rotation()), 20);
    player.Tap("BackButton");
    WaitFor<LayoutMode::ViewState>();
    player.WaitForTransition();
    EXPECT_LT(Angle(before, Live()->GetTransform()->Rotation()), 1);
}

TEST_F(WatchingPlayTest, TheDirectorFilmsWithoutThePlayersZoomAndLeavesHisView) {
    Open(greenValley);
    player.Tap("FarCameraButton");
    player.Wait(5);
    Vector3 own = Live()->GetTransform()->Forward();
    player.Do(InputPlayer::Drag({200, 200}, {300, 200}));
    TurnWheel(12);
    Vector3 left = Live()->GetTransform()->Forward();
    float fieldOfView = Camera::Main()->fieldOfView;
    EXPECT_GT(Distance(left, own), 0.1f);
    EXPECT_LT(fieldOfView, 25);

    player.Tap("AutoCameraButton");
    WaitFor<LayoutMode::AutoViewState>();
    player.Get<Camera>("Camera").SetEnabled(false);  // Much quicker.
    std::set<std::string> seen;
    for (int i = 0; i < 400 && !seen.contains("CornerView"); i++) {
        Layout().GetState<LayoutMode::AutoViewState>().NextCamera();
        player.Wait(2);
        seen.insert(LiveName());
        EXPECT_NEAR(Live()->State().lens.fieldOfView, Live()->lens.fieldOfView, 0.1f) << LiveName();
        if (LiveName() != "CornerView" || Live()->lookAt) continue;
        EXPECT_LT(Distance(Live()->GetTransform()->Forward(), own), 0.01f);
    }
    EXPECT_THAT(seen, testing::Contains("CornerView"));

    player.Get<Camera>("Camera").SetEnabled(true);
    player.Tap("FarCameraButton");
    WaitFor<LayoutMode::ViewState>();
    player.Tap("FarCameraButton");
    player.WaitSeconds(1);
    EXPECT_LT(Distance(Live()->GetTransform()->Forward(), left), 0.01f);
    EXPECT_NEAR(Camera::Main()->fieldOfView, fieldOfView, 0.5f);
}

TEST_F(WatchingPlayTest, APhotoFromASeatShowsWhatThePlayerSeesAndTheNextRideLooksAhead) {
    Open(greenValley);
    for (const Ref<TrainController>& train : Layout().GetTrains()) train->SetRunning(false);
    player.Tap("TrainCameraButton");
    WaitFor<LayoutMode::TrainViewState>();
    struct View {
        Quaternion rotation;
        float fieldOfView;
    };
    auto look = [&] {
        player.WaitSeconds(1);
        return View{Live()->GetTransform()->LocalRotation(), Camera::Main()->fieldOfView};
    };
    auto expectSame = [](const View& view, const View& wanted, const char* where) {
        EXPECT_LT(Angle(view.rotation, wanted.rotation), 1) << where;
        EXPECT_NEAR(view.fieldOfView, wanted.fieldOfView, 0.5f) << where;
    };
    View ahead = look();
    player.Do(InputPlayer::Drag({200, 200}, {400, 200}));
    TurnWheel(5);
    View turned = look();
    EXPECT_GT(Angle(ahead.rotation, turned.rotation), 20);
    EXPECT_LT(turned.fieldOfView, 0.8f * ahead.fieldOfView);

    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    expectSame(look(), turned, "in the photo");
    player.Tap("BackButton");
    WaitFor<LayoutMode::TrainViewState>();
    player.WaitForTransition();
    expectSame(look(), turned, "after it");
    player.Tap("ArrowL");
    player.Wait(3);
    player.Tap("ArrowR");
    expectSame(look(), ahead, "back from the next seat");
}

TEST_F(WatchingPlayTest, AWalkBeginsWithoutTheLongLensOfAPhoto) {
    Open(greenValley);
    player.Tap("CameramanCameraButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    player.WaitSeconds(0.5);
    float before = Camera::Main()->fieldOfView;
    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    player.WaitSeconds(0.5);
    TurnWheel(5);
    EXPECT_LT(Camera::Main()->fieldOfView, 0.8f * before);
    player.Tap("BackButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    player.WaitForTransition();
    EXPECT_NEAR(Camera::Main()->fieldOfView, before, 1);

    TurnWheel(5);
    EXPECT_LT(Camera::Main()->fieldOfView, 0.8f * before) << "as long as he walks";
    player.Tap("FarCameraButton");
    WaitFor<LayoutMode::ViewState>();
    player.Tap("CameramanCameraButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    player.WaitSeconds(0.5);
    EXPECT_NEAR(Camera::Main()->fieldOfView, before, 1);
}

TEST_F(WatchingPlayTest, APhotographerStaysWhereThePlayerHasLedHim) {
    Open(greenValley);
    Ref<PlacedModel> man = WalkFromEditor();
    Vector3 before = man->GetTransform()->Position();
    player.Drag("JoystickCamera", {60, 0}, 20);
    player.Drag("Joystick", {60, 0}, 40);
    player.Look("Walk");
    player.Tap("BackButton");
    WaitFor<LayoutMode::EditState>();
    player.Look("WalkOver");

    Vector3 after = man->GetTransform()->Position();
    EXPECT_GT(Distance(before, after), 1);
    EXPECT_NEAR(after.y, before.y, 0.3f);
    EXPECT_GE(Live()->GetTransform()->Rotation().ToEuler().x, 34.9f) << "as steep as any view of the map";
    // What is saved is how he stands.
    EXPECT_TRUE(Layout().changed);
    Quaternion saved = Quaternion::AngleAxis(man->rotation, man->normal);
    EXPECT_LT(Angle(saved, man->GetTransform()->Rotation()), 0.5f);
    EXPECT_NE(man->rotation, 330);
}

TEST_F(WatchingPlayTest, KeysCountWhileTheWalkerIsCarriedAcrossTheTracks) {
    Open(greenValley);
    player.Tap("CameramanCameraButton");
    WaitFor<LayoutMode::PhotograperViewState>();
    player.PutFinger(player.PlaceOf("Joystick"));
    player.MoveFinger(player.Finger() + Vector2{0, 40});
    player.WaitUntil("the tracks", IsTransitionNow);
    player.LiftFinger();
    player.Wait(5);
    ASSERT_TRUE(IsTransitionNow());
    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
}

TEST_F(WatchingPlayTest, EveryViewByGamepad) {
    using enum GamepadButton;
    auto press = [&](std::initializer_list<GamepadButton> buttons) {
        for (GamepadButton button : buttons) player.Press(button);
    };
    Open(greenValley);
    player.Press(Down);
    player.Wait(20);
    press({Right, Down, Left, Left, A});
    WaitFor<LayoutMode::TrainViewState>();
    press({RightShoulder});
    player.Wait(3);
    EXPECT_EQ(LiveName(), "InteriorView");
    press({LeftShoulder});
    player.Wait(3);
    EXPECT_EQ(LiveName(), "CabView");
    player.Look("PadCab");

    press({Left, A});
    WaitFor<LayoutMode::AutoViewState>();
    press({Right, Right, A});
    WaitFor<LayoutMode::PhotograperViewState>();
    player.Look("PadPhotographer");
    EXPECT_FALSE(player.TryFind("Joystick"));
    Vector3 start = Live()->GetTransform()->Position();
    player.Do(InputPlayer::MoveLeftStick({0, 1}, 60));
    EXPECT_GT(Distance(Live()->GetTransform()->Position(), start), 1);

    press({Right, Up, A});
    WaitFor<LayoutMode::TakePictureState>();
    player.WaitSeconds(0.5);
    EXPECT_EQ(EventSystem::Current()->Selected(), player.Find("ShutterButton"));
    player.Look("PadPhoto");
    press({B});
    WaitFor<LayoutMode::PhotograperViewState>();
}

TEST_F(WatchingPlayTest, TheBoardFillsAWindowThatChanges) {
    Open(greenValley);
    Vector3 start = Live()->GetTransform()->Position();
    for (PixelSize size : {PixelSize{480, 360}, {300, 400}, {640, 360}}) {
        Device::Current().SetResolution(size, false);
        player.Wait(3);
        float right = Camera::Main()->WorldToScreen({70, 0, 0}).x / float(size.width);
        EXPECT_GT(right, 0.85f) << size.width;
        EXPECT_LT(right, 0.95f) << size.width;
    }
    EXPECT_LT(Distance(Live()->GetTransform()->Position(), start), 0.1f);

    // It does so while the player looks elsewhere for a photo, too.
    for (PixelSize size : {PixelSize{480, 360}, {640, 360}}) {
        player.Tap("PhotographerModeButton");
        WaitFor<LayoutMode::TakePictureState>();
        player.WaitSeconds(0.5);
        player.Do(InputPlayer::Drag({200, 200}, {300, 100}));
        Device::Current().SetResolution(size, false);
        player.Wait(3);
        player.Tap("BackButton");
        WaitFor<LayoutMode::ViewState>();
        player.WaitForTransition();
        EXPECT_NEAR(Camera::Main()->WorldToScreen({70, 0, 0}).x / float(size.width), 0.9f, 0.05f)
            << size.width;
    }
    EXPECT_LT(Distance(Live()->GetTransform()->Position(), start), 0.1f);
}

TEST_F(WatchingPlayTest, APhotoOfTheFilmShowsWhatThePlayerHasSeen) {
    Open(greenValley);
    player.Tap("AutoCameraButton");
    WaitFor<LayoutMode::AutoViewState>();
    Ref<VirtualCamera> seen = Live();
    player.Tap("PhotographerModeButton");
    while (!Layout().CurrentStateIs<LayoutMode::TakePictureState>()) {
        Layout().GetState<LayoutMode::AutoViewState>().NextCamera();
        player.Wait();
    }
    EXPECT_EQ(Live(), seen);
    player.WaitSeconds(0.5);
    player.Tap("BackButton");
    WaitFor<LayoutMode::AutoViewState>();
    player.WaitUntil("another view", [&] { return Live() != seen; });
}

TEST_F(WatchingPlayTest, WhatRunsBesideATrainStaysOutsideOfTheHillForAPhoto) {
    Open(greenValley);
    player.Tap("AutoCameraButton");
    WaitFor<LayoutMode::AutoViewState>();
    for (int i = 0; i < 200 && !Live()->follow; i++) {
        Layout().GetState<LayoutMode::AutoViewState>().NextCamera();
        player.Wait(2);
    }
    ASSERT_TRUE(Live()->follow);
    player.Tap("PhotographerModeButton");
    WaitFor<LayoutMode::TakePictureState>();
    player.Get<Camera>("Camera").SetEnabled(false);  // Much quicker.
    const Ref<Transform>& eye = Live()->GetTransform();
    for (int i = 0; i < 3600 && Live()->follow; i++) {
        player.Wait();
        ASSERT_FALSE(
            Physics::OverlapAny(Solid::Sphere(eye->Position(), 1), {.layers = Layers::Mask({"Default"})}));
    }
    EXPECT_FALSE(Live()->follow);
    player.Get<Camera>("Camera").SetEnabled(true);
    player.WaitSeconds(0.5);
    player.Look("WatchBeforeTheHill");
}

TEST_F(WatchingPlayTest, HomeBeginsWithAViewThatLasts) {
    for (int base : {greenValley, playroom}) {
        MyFavoriteLayoutSaveData::Instance()->SetId(base);
        Zelk::SceneTransitionManager::Instance()->PushScene("Home");
        player.WaitForScene("Home");
        player.Look("HomeBegins" + std::to_string(base));
        EXPECT_EQ(LiveName(), "CornerView");
        player.WaitSeconds(5);
        EXPECT_EQ(LiveName(), "CornerView") << base;
    }
}

TEST_F(WatchingPlayTest, WhoWatchesGoesOnWithATownThatComesBack) {
    Open(greenValley);
    std::string errors, slot;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors += entry.text + "\n";
    });
    for (const char* view : {"AutoCameraButton", "TrainCameraButton", "CameramanCameraButton"})
        for (bool isPhoto : {false, true}) {
            SCOPED_TRACE(std::string(view) + (isPhoto ? " and a photo" : ""));
            player.Tap(view);
            player.WaitSeconds(1);
            const Zelk::State* watching = Layout().CurrentState();
            if (isPhoto) player.Tap("PhotographerModeButton");
            if (isPhoto) WaitFor<LayoutMode::TakePictureState>();
            Ref<TrainController> before = Layout().GetTrains().at(0);
            slot += "x";
            Zelk::SaveDataManager::Instance()->ChangeSlot(
                LayoutModeSaveDataManager::GetInstance(greenValley)->GetSaveDataNamespaceAndKey().nameSpace,
                slot);
            player.WaitUntil("the town", [&] { return !before && !IsTransitionNow(); });
            player.WaitSeconds(0.5);
            EXPECT_EQ(Layout().CurrentState(), watching);
            EXPECT_NE(LiveName(), "FirstCamPosition");
            player.Look("WatchCameBack" + slot);
            player.Tap("FarCameraButton");
            WaitFor<LayoutMode::ViewState>();
        }
    EXPECT_EQ(errors, "");
}

TEST_F(WatchingPlayTest, TheFilmAlsoLooksThroughThePhotographersEyes) {
    Open(greenValley);
    // On the meadow inside the loop, with their eyes on the track.
    constexpr int photographer = 601, count = 12;
    const IRail& rail = *Layout().Rails().at(0);
    for (int i = 0; i < count; i++) {
        Vector3 track = rail.GetPos(rail.Length() * float(i) / count);
        std::optional<Vector3> place = LayoutPlacing::CheckGround(track * 0.7f);
        if (!place) continue;
        player.Do([](LayoutMode::Toy man) -> Task<> {
            Layout().PlaceToy(co_await StructureList::Instance()->Instatiate(man.id), man);
        }({photographer, 0, 0, *place, Degrees(std::atan2(track.x, track.z)), Vector3::Up()}));
    }
    auto countGone = [] {
        return std::ranges::count_if(Layout().PlacedModels(), [](const Ref<PlacedModel>& model) {
            const SceneObject& toy = *model->GetSceneObject();
            return !toy.TryGetComponentInChildren<Renderer>()->IsEnabled() ||
                   !toy.TryGetComponentInChildren<Collider>()->IsEnabled();
        });
    };
    player.Tap("AutoCameraButton");
    WaitFor<LayoutMode::AutoViewState>();
    player.Get<Camera>("Camera").SetEnabled(false);  // Much quicker.
    std::set<const PlacedModel*> seeing;
    for (int i = 0; i < 200 && seeing.size() < 3; i++) {
        Layout().GetState<LayoutMode::AutoViewState>().NextCamera();
        player.Wait(20);
        Ref<PlacedModel> who = Live()->GetSceneObject()->TryGetComponentInParents<PlacedModel>();
        if (who) seeing.insert(who.Get());
        EXPECT_EQ(countGone(), who ? 1 : 0) << "Only who looks is not in his own way.";
    }
    EXPECT_EQ(seeing.size(), 3u);
    player.Get<Camera>("Camera").SetEnabled(true);
    player.Tap("FarCameraButton");
    WaitFor<LayoutMode::ViewState>();
    EXPECT_EQ(countGone(), 0);
}

TEST_F(WatchingPlayTest, ABridgeHidesItsTrainFromWhoStandsInTheWater) {
    Open(greenValley);
    Ref<TrainController> train = Layout().GetTrains().at(0);
    const Vector3 water{72, 0, 24};
    train->PlaceAt(train->Rail()->SearchMostNearPoint(water) + 50);
    player.Wait();
    Ref<VirtualCamera> camera = SceneObject::Create("Eye")->AddComponent<VirtualCamera>();
    camera->lookAt = train->GetTrainAtPos();
    auto& film = Layout().GetState<LayoutMode::AutoViewState>();
    for (float height : {0.5f, 4.f}) {
        camera->GetTransform()->SetPosition(water + Vector3::Up() * height);
        camera->Update(-1);
        EXPECT_EQ(film.CanViewTrain(camera, false, true), height > 1) << height;
    }
}

TEST_F(WatchingPlayTest, ATownThatComesBackToTheEditorIsUnchanged) {
    Open(greenValley);
    std::string errors, slot;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors += entry.text + "\n";
    });
    auto comeBack = [&] {
        Ref<PlacedModel> before = Layout().PlacedModels().front();
        slot += "y";
        Zelk::SaveDataManager::Instance()->ChangeSlot(
            LayoutModeSaveDataManager::GetInstance(greenValley)->GetSaveDataNamespaceAndKey().nameSpace,
            slot);
        player.WaitUntil("the town", [&] { return !before && !IsTransitionNow(); });
        player.WaitSeconds(0.5);
        EXPECT_TRUE(Layout().CurrentStateIs<LayoutMode::EditState>());
        EXPECT_FALSE(Layout().changed);
    };
    WalkFromEditor();
    comeBack();
    player.Tap("Train1Button");
    player.WaitSeconds(1);
    comeBack();
    EXPECT_EQ(errors, "");
}

TEST_F(WatchingPlayTest, WhoeverDragsTheMapKeepsSeeingTheBoard) {
    Open(greenValley);
    const Vector2 middle{320, 180};
    for (Vector2 corner : {Vector2{20, 60}, {620, 280}, {20, 280}, {620, 60}}) {
        for (int i = 0; i < 8; i++) {
            player.PutFinger(middle);
            player.MoveFinger(corner);
            player.LiftFinger();
        }
        player.Wait(3);
        Ray view{Live()->GetTransform()->Position(), Live()->GetTransform()->Forward()};
        EXPECT_TRUE(LayoutPlacing::FindPlace(view, nullptr)) << corner.x << " " << corner.y;
    }
}

TEST_F(WatchingPlayTest, InATunnelOneStillSeesTheCab) {
    Open(greenValley);
    player.Tap("TrainCameraButton");
    WaitFor<LayoutMode::TrainViewState>();
    Ref<TrainController> train = Layout().GetTrains().at(0);
    float tunnel = 0;
    while (!train->Rail()->IsWarp(tunnel)) tunnel++;
    train->PlaceAt(tunnel - 60);
    train->SetRunning(true);
    player.WaitUntil("the tunnel", [&] { return bool(player.TryFind("Darkness")); });
    Image seen = player.Look("Tunnel");
    auto brightness = [&](int x, int y) {
        Color32 pixel = seen.Pixel(x, y);
        return int(pixel.r) + pixel.g + pixel.b;
    };
    // The windscreen, the desk below it, and the frame on the outside of the curve.
    EXPECT_LT(brightness(200, 280), 80);
    EXPECT_GT(brightness(200, 20), 120);
    EXPECT_GT(brightness(92, 120), 120);
    player.WaitUntil("daylight", [&] { return !player.TryFind("Darkness"); });
}

struct Film {
    std::string name;
    int base;  // 0 for the staff roll, behind which a train runs.
    LayoutTime time;
};

/// WATCH_MINUTES makes each film longer than a glance.
class FilmTest : public WatchingPlayTest, public testing::WithParamInterface<Film> {
protected:
    struct Review {
        double seconds = 0;
        int views = 0;
        FilmCritic::Faults faults = {};
        std::map<std::string, double> seen = {};  // Seconds of each camera.

        double SecondsInTrains() const {
            double sum = 0;
            for (const char* seat : {"CabView", "InteriorView"})
                if (auto found = seen.find(seat); found != seen.end()) sum += found->second;
            return sum;
        }
    };

    static bool IsGlance() { return !std::getenv("WATCH_MINUTES"); }

    /// One that passes the other, and the cameras beside that.
    static void AddTrain(int base) {
        Ref<LayoutModeSaveDataManager> layouts = LayoutModeSaveDataManager::GetInstance(base);
        auto layout = std::make_shared<LayoutModeSaveDataManager::SaveData>();
        layout->SetStructures(layouts->Load(base)->StructuresDecoded());
        layout->trains = layouts->Load(base)->trains;
        layout->trains.push_back({11, {8, 9, 9}});
        layouts->Save(layout);
    }

    void StartFilm(std::size_t toys = 0) {
        Zelk::Xor128::Instance().SetSeed(std::int32_t(GetParam().base * 10 + int(GetParam().time)));
        if (GetParam().base == 0) {
            Zelk::SceneTransitionManager::Instance()->PushScene("Staffroll");
            player.WaitUntil("the film", [&] { return player.TryFind("TrainViewer") && !IsTransitionNow(); });
            return WaitFor<LayoutMode::AutoViewState>();
        }
        Open(GetParam().base);
        FillTown(player, toys);
        player.Do(Layout().ChangeTime(GetParam().time));
        player.Tap("AutoCameraButton");
        WaitFor<LayoutMode::AutoViewState>();
        player.WaitUntil("a view", [&] { return LiveName() != "FirstCamPosition"; });
        player.Find("LayoutUI")->SetActive(false);
    }

    /// Expects no picture from inside of anything.
    Review Watch(double glance) {
        Review review{.seconds = IsGlance() ? glance : 60 * std::atof(std::getenv("WATCH_MINUTES"))};
        Camera& camera = player.Get<Camera>("Camera");
        camera.SetEnabled(false);  // Its place is enough, and much quicker.
        Sight sight;
        FilmCritic critic;
        Ref<VirtualCamera> shown;
        int age = 0;  // Of the latest view, in frames.
        for (int i = 0; i < int(review.seconds * 60); i++, age++) {
            player.Wait();
            if (Live() != shown) {
                review.views++;
                shown = Live();
                age = 0;
            }
            review.seen[LiveName()] += 1 / 60.0;
            if (std::getenv("PICTURES") && (age == 60 || age == 240)) {
                camera.SetEnabled(true);
                player.Wait();
                std::string number = std::to_string(10000 + review.views).substr(1);
                player.Look(GetParam().name + number + (age == 60 ? "a" : "b") + LiveName());
                camera.SetEnabled(false);
            }
            if (i % (60 / FilmCritic::often)) continue;
            critic.See(shown, camera, Layout());
            for (Vector2 point : {Vector2{.5f, .5f}, {.2f, .2f}, {.8f, .2f}, {.2f, .8f}, {.8f, .8f}}) {
                Ray ray = camera.ViewportToRay(point);
                EXPECT_EQ(sight.Find(ray.origin, ray.origin + Normalized(ray.direction) * 1.5f), "")
                    << LiveName() << " after " << i / 60 << " seconds, " << age << " frames after the cut";
            }
        }
        review.faults = critic.Found();
        if (IsGlance()) return review;
        std::printf("%s: %d views, a train in %.0f %% of the pictures", GetParam().name.c_str(), review.views,
                    100 * critic.ShareWithTrain());
        auto tell = [](const char* what, const std::vector<std::string>& found) {
            std::printf("\n  %zu %s:", found.size(), what);
            for (const std::string& view : found) std::printf(" %s", view.c_str());
        };
        tell("shorter than 2.5 seconds", review.faults.glimpses);
        tell("again soon", review.faults.repeats);
        tell("end at a wall", review.faults.walls);
        tell("end without a train", review.faults.lost);
        tell("stop at once", review.faults.stops);
        std::printf("\n  in seconds:");
        for (const auto& [name, seconds] : review.seen) std::printf(" %s %.0f", name.c_str(), seconds);
        std::printf("\n");
        return review;
    }
};

class FilmPlayTest : public FilmTest {};

TEST_P(FilmPlayTest, HasNoPictureFromInsideOfAnything) {
    if (GetParam().base != 0) AddTrain(GetParam().base);
    StartFilm();
    Review review = Watch(25);
    EXPECT_LE(review.faults.glimpses.size(), std::size_t(review.views / 50));
    if (IsGlance()) return;
    EXPECT_GT(review.seconds / review.views, 3) << "seconds for each view";
    // A train that runs alone is in the tunnel for longer.
    EXPECT_LT(review.seen["FirstCamPosition"], review.seconds / (GetParam().base == 0 ? 5 : 20))
        << "seconds of the whole layout";
}

class FullTownPlayTest : public FilmTest {};

TEST_P(FullTownPlayTest, IsFilmedLikeASmallOne) {
    constexpr std::size_t toys = 200;
    StartFilm(toys);
    Review review = Watch(90);
    // A few rides may come soon after each other.
    EXPECT_LT(review.SecondsInTrains(), review.seconds / (IsGlance() ? 2 : 3));
    for (const auto* found :
         {&review.faults.glimpses, &review.faults.repeats, &review.faults.walls, &review.faults.lost})
        EXPECT_LE(found->size(), std::size_t(1 + review.views / 50));
    EXPECT_THAT(review.faults.stops, testing::IsEmpty());
}

/// Of every board that there is. Asked for before the game runs.
std::vector<Film> AllFilms() {
    std::vector<Film> films;
    auto database = MasterData::Load(Files::Read(Assets::FolderOfProgram() + "/master/DataSheet.bytes"));
    for (const MLayoutBase& base : database->MLayoutBaseTable().All()) {
        if (base.LayoutBaseId == 0) continue;
        std::string name(base.ModelName);
        films.push_back({name + "ByDay", base.LayoutBaseId, LayoutTime::Daytime});
        films.push_back({name + "ByNight", base.LayoutBaseId, LayoutTime::Night});
    }
    return films;
}

/// Light hides nothing.
std::vector<Film> FilmsByDay() {
    std::vector<Film> films = AllFilms();
    std::erase_if(films, [](const Film& film) { return film.time != LayoutTime::Daytime; });
    return films;
}

constexpr auto nameOfFilm = [](const auto& info) { return info.param.name; };
INSTANTIATE_TEST_SUITE_P(Staffroll, FilmPlayTest, testing::Values(Film{"Staffroll", 0, LayoutTime::Daytime}),
                         nameOfFilm);
INSTANTIATE_TEST_SUITE_P(Films, FilmPlayTest, testing::ValuesIn(AllFilms()), nameOfFilm);
INSTANTIATE_TEST_SUITE_P(Films, FullTownPlayTest, testing::ValuesIn(FilmsByDay()), nameOfFilm);

}  // namespace
