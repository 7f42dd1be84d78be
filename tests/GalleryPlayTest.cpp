/*
 * Visits the gallery by finger, by gamepad, on a tablet and in windows of several shapes, and
 * looks at cars from outside and inside. Tests call Open first, because everything else needs the
 * player, and then EnterGallery. Where the view is matters most: the camera's distance from the
 * origin tells inside, below 9, from outside, above 20. Car names, speeds and years are read from
 * the panels and compared with the sample data.
 */
#include <gtest/gtest.h>

#include "Player.h"
#include "engine/base/Log.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "game/master_data/tests/Samples.h"
#include "game/railway/TrainCoach.h"
#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;

namespace {

/// Looks at the trains of the gallery.
class GalleryPlayTest : public testing::Test {
protected:
    // The player comes first and the language is set afterwards, but still before the gallery is
    // opened and writes its texts.
    void Open(PixelSize screen = {640, 360}, Zelk::SystemLanguage language = Zelk::SystemLanguage::English) {
        player = std::make_unique<Player>("Option", screen);
        Zelk::LanguageSetting::Instance()->SetLanguage(language);
    }
    void EnterGallery() {
        Zelk::SceneTransitionManager::Instance()->PushScene("Gallary");
        player->WaitForScene("Gallary");
    }
    void WaitForCar() {
        // Car is asked first, as Middle would use a null reference without one. A car that is
        // still far from the origin does not count as arrived.
        player->WaitUntil("the car", [&] { return Car() && Length(Middle()) < 20; });
        player->Wait(20);
    }
    static Ref<TrainCoach> Car() {
        std::vector<Ref<TrainCoach>> cars = Scenes::FindAll<TrainCoach>();
        // While one car replaces another there may be two or none. Both give null, so WaitForCar
        // keeps waiting.
        return cars.size() == 1 ? cars[0] : nullptr;
    }
    static Vector3 Middle() { return Car()->GetTransform()->Position(); }
    /// From where the player looks.
    Vector3 Eye() const { return player->Find("Camera")->GetTransform()->Position(); }
    Vector3 Ahead() const { return player->Find("Camera")->GetTransform()->Forward(); }

    TemporaryDataFolder data;  // The language is saved, too.
    // Declared after the data folder, so the game is gone before the folder is.
    std::unique_ptr<Player> player;
};

TEST_F(GalleryPlayTest, ACarTurnsUnderTheFingerAndCanBeEntered) {
    Open({1280, 720});
    EnterGallery();
    player->Look("GallerySeries");
    EXPECT_EQ(player->TextOf("Item0/Face/SeriesName"), "Scarlet");
    player->Tap("Item0");
    WaitForCar();
    player->Look("GalleryCar");
    EXPECT_EQ(player->TextOf("車両名"), "Scarlet head car");
    EXPECT_EQ(player->TextOf("最高速度"), "55km/h");
    EXPECT_EQ(player->TextOf("運航開始年"), "1962");

    Vector3 eye = Eye();
    player->Do(InputPlayer::Drag({640, 440}, {840, 440}, 10));
    player->Wait(10);
    player->Look("GalleryTurned");
    // The eye moves by more than 5 while its distance from the origin stays within 1: the camera
    // circles the car and does not come closer.
    EXPECT_GT(Distance(Eye(), eye), 5);
    EXPECT_NEAR(Length(Eye()), Length(eye), 1);

    player->Tap("ArrowR");
    WaitForCar();
    player->Look("GalleryMiddle");
    EXPECT_EQ(player->TextOf("車両名"), "Scarlet middle car");
    // The name fits several icons; the one that is found belongs to the head car.
    player->Tap("CarriageIcons/Content/Carriage(Clone)");
    WaitForCar();
    EXPECT_EQ(player->TextOf("車両名"), "Scarlet head car");

    player->Tap("SwitchButton");
    player->WaitSeconds(1);
    player->Look("GalleryCab");
    EXPECT_TRUE(player->TryFind("Outside"));
    EXPECT_FALSE(player->TryFind("Showroom"));
    EXPECT_FALSE(player->Sees("Details"));
    Vector3 cab = Eye(), ahead = Ahead();
    EXPECT_LT(Length(cab), 9);
    player->Do(InputPlayer::Drag({640, 360}, {840, 360}, 10));
    // Inside, the same drag turns the gaze while the eye stays in its seat, the reverse of the
    // view from outside.
    EXPECT_GT(Distance(Ahead(), ahead), 0.2f);
    EXPECT_NEAR(Distance(Eye(), cab), 0, 0.01f);
    player->Tap("ArrowR2");
    player->WaitSeconds(1.5);
    player->Look("GallerySeats");
    // The arrow moves to another seat, more than 3 away from the cab.
    EXPECT_GT(Distance(Eye(), cab), 3);

    // Back goes one level at a time: from the seats to the car outside, then to the list of
    // series, where no car is left.
    player->Tap("BackButton");
    player->Wait(30);
    player->Look("GalleryOutside");
    EXPECT_TRUE(player->Sees("SwitchButton"));
    EXPECT_GT(Length(Eye()), 20);
    player->Tap("BackButton");
    player->Wait(30);
    EXPECT_TRUE(player->Sees("Item0"));
    EXPECT_FALSE(Car());
    // A finger that slides in from the edge of the screen means back, too.
    player->Do(InputPlayer::Drag({3, 360}, {900, 360}, 10));
    player->WaitForScene("Option");
}

TEST_F(GalleryPlayTest, WithAGamepad) {
    Open();
    // Pressed before the gallery opens, so that the gamepad is already in use when the first
    // selection is made.
    player->Press(GamepadButton::Down);
    EnterGallery();
    player->Wait(20);
    player->Look("GalleryPadSeries");
    // Moves from the first series to the second, which is why the texts below speak of Little
    // Leaf.
    player->Press(GamepadButton::Right);
    player->Wait(40);
    player->Press(GamepadButton::A);
    WaitForCar();
    player->Look("GalleryPadCar");
    EXPECT_EQ(player->TextOf("Panel/Name"), "Little Leaf");
    Vector3 eye = Eye();
    player->Do(InputPlayer::MoveRightStick({1, 0}, 20));
    EXPECT_GT(Distance(Eye(), eye), 3);
    // The stick turns the view without taking the cursor off the car icons.
    EXPECT_EQ(EventSystem::Current()->Selected(), player->Find("Carriage(Clone)"));
    player->Press(GamepadButton::Y);
    player->WaitSeconds(0.5);
    player->Look("GalleryPadCab");
    EXPECT_LT(Length(Eye()), 9);
    EXPECT_EQ(EventSystem::Current()->Selected(), player->Find("ArrowR2")) << "the next seat";
    // Inside the car, this only leads out again; the list of series takes a further press, as the
    // end of this test shows.
    player->Press(GamepadButton::B);
    player->WaitSeconds(0.5);
    player->Look("GalleryPadBack");
    EXPECT_GT(Length(Eye()), 20);
    player->Press(GamepadButton::RightShoulder);
    WaitForCar();
    EXPECT_EQ(player->TextOf("車両名"), "Little Leaf middle car");
    // After a look inside, the cursor stands on the car that is shown.
    player->Press(GamepadButton::Y);
    player->WaitSeconds(0.5);
    player->Press(GamepadButton::B);
    player->WaitSeconds(0.5);
    player->Look("GalleryPadMiddle");
    EXPECT_EQ(player->TextOf("車両名"), "Little Leaf middle car");
    // Every icon has the same name, so the selection alone would not tell which car it is. The
    // active mark below it does.
    EXPECT_TRUE(Zelk::Find(EventSystem::Current()->Selected(), "%Now")->IsActive());
    player->Press(GamepadButton::B);
    player->Wait(30);
    EXPECT_TRUE(player->Sees("Item1"));
    player->Press(GamepadButton::B);
    player->WaitForScene("Option");
}

TEST_F(GalleryPlayTest, OnATabletInJapanese) {
    Open({1024, 768}, Zelk::SystemLanguage::Japanese);
    EnterGallery();
    player->Look("GalleryTabletSeries");
    player->Tap("Item0");
    WaitForCar();
    player->Look("GalleryTabletCar");
    // The year carries a Japanese ending here, where the English text is the bare number.
    EXPECT_EQ(player->TextOf("運航開始年"), "1962年");
}

TEST_F(GalleryPlayTest, TheCarLiesBetweenTheArrowsInEveryWindow) {
    Open();
    EnterGallery();
    player->Tap("Item0");
    WaitForCar();
    // Two upright and two wide shapes. Their widths all differ, so the pictures named after them
    // do not overwrite each other.
    for (PixelSize size : {PixelSize{480, 640}, {360, 640}, {640, 480}, {800, 360}}) {
        SCOPED_TRACE(std::to_string(size.width) + " x " + std::to_string(size.height));
        Device::Current().SetResolution(size, false);
        player->WaitSeconds(1.5);  // The zoom glides.
        player->Look("GalleryWindow" + std::to_string(size.width));
        // Projects the points of the car's mesh onto the screen and gives the corners of the area
        // they cover.
        auto [low, high] = Zelk::GetScreenRange(player->Get<Camera>("Camera"),
                                                *Zelk::GetMeshBoundsWorldPointsNonAlloc(Car()));
        // Compares the inner edges: the right one of the left arrow and the left one of the right
        // arrow.
        EXPECT_GT(low.x, player->Get<Button>("ArrowL").ScreenArea().Max().x);
        EXPECT_LT(high.x, player->Get<Button>("ArrowR").ScreenArea().x);
        // Keeps the car from passing by being tiny: in the window 360 wide it must cover more than
        // 90 pixels.
        EXPECT_GT(high.x - low.x, 0.25f * float(size.width));
    }
}

/// The first series has a car without a model, the second none at all.
TEST_F(GalleryPlayTest, WithoutACarThereAreStillItsFactsAndTheWayBack) {
    using namespace MasterData;
    Open();
    auto series = [](int id, const char* name) {
        return MakeRow<MTrainSeries>(id, [&](MTrainSeries& row) {
            // The priority follows the id, so "Lost" is Item0 and "Empty" is Item1.
            row.Priority = id;
            row.TrainCompanyId = 1;
            row.Name_en = name;
        });
    };
    // The car belongs to series 1 and names a model that does not exist; series 2 gets no car at
    // all.
    auto car = MakeRow<MTrain>(10, [](MTrain& row) {
        row.TrainSeriesId = 1;
        row.ModelName = "train_lost";
        row.Name_en = "Lost car";
    });
    // Replaces the whole sheet and must come before EnterGallery. The company with id 1 is
    // included because both series refer to it.
    player->AddContent("master/DataSheet.bytes",
                       DatabaseBuilder(RowResolver())
                           .Append(RowArray<MTrainSeries>{series(1, "Lost"), series(2, "Empty")})
                           .Append(RowArray<MTrain>{car})
                           .Append(MakeRows<MTrainCompany>({1}))
                           .Build());
    // Takes the errors about the lost model, which are expected here.
    Log::Listener quiet([](const Log::Entry&) {});
    EnterGallery();
    for (const char* name : {"Lost", "Empty"}) {
        SCOPED_TRACE(name);
        // Made a std::string so that the letters are compared and not two pointers.
        player->Tap(name == std::string("Lost") ? "Item0" : "Item1");
        // A fixed wait, because WaitForCar would wait for a car that never comes.
        player->Wait(60);
        player->Look(std::string("Gallery") + name);
        EXPECT_EQ(player->TextOf("Panel/Name"), name);
        EXPECT_FALSE(Car());
        EXPECT_FALSE(player->TryFind("ArrowL"));
        EXPECT_FALSE(player->TryFind("SwitchButton"));
        // The way back must work without a car, too, and the next round starts from the list.
        player->Tap("BackButton");
        player->Wait(30);
    }
    EXPECT_TRUE(player->Sees("Item1"));
}

}  // namespace
