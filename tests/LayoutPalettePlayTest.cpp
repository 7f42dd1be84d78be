#include <gtest/gtest.h>

#include "Player.h"
#include "TownBuilder.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/elements/TabUI.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/PartsUI.h"
#include "game/railway/IRail.h"
#include "game/railway/Rail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;

namespace {

/// Builds with what the palettes offer.
class LayoutPalettePlayTest : public testing::Test {
protected:
    explicit LayoutPalettePlayTest(const char* base = "Layout06_pA") : player(base, {640, 360}) {
        player.WaitUntil("the layout", [&] { return player.Sees("EditButton"); });
        layout = Scenes::TryFindFirst<LayoutMode>();
        player.WaitSeconds(0.5);
        player.Tap("EditButton");
        player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
        player.WaitSeconds(0.5);
    }

    void Open(const char* button) {
        player.Tap(button);
        builder.WaitForPalette();
    }
    void Open(GamepadButton button) {
        player.Press(GamepadButton::Down);  // Takes it up.
        player.WaitSeconds(0.5);
        player.Press(button);
        builder.WaitForPalette();
    }
    void OpenTab(const std::string& category) {
        for (const Ref<TabUI>& tab : Scenes::FindAll<TabUI>())
            if (tab->Category() == category)
                player.Do(
                    InputPlayer::Tap(layout->uicam->WorldToScreen(tab->GetTransform()->Position()).Xy(), 3));
        player.WaitSeconds(0.5);
    }
    static Vector2 SeenAt(Vector3 place) { return Camera::Main()->WorldToScreen(place).Xy(); }
    std::string Ban() const { return player.TryFind("BanMark") ? player.TextOf("Message") : ""; }

    Player player;
    TownBuilder builder{player};
    Ref<LayoutMode> layout;
};

TEST_F(LayoutPalettePlayTest, HousesByTouch) {
    auto count = [&] { return int(layout->PlacedModels().size()); };
    int before = count();
    Open("StructureButton");
    player.Look("PaletteHouses");

    Ref<PartsUI> house = builder.Cards()[1];
    player.PutFinger(builder.PlaceOf(house));
    player.WaitSeconds(0.3);
    EXPECT_EQ(player.TextOf("PartsInfo"), "Sunny Cottage");
    player.Look("PaletteHold");
    float place = builder.PlaceOf(house).x;
    player.MoveFinger(player.Finger() - Vector2{60, 0});
    EXPECT_NEAR(builder.PlaceOf(house).x, place - 60, 2) << "scrolls";
    player.MoveFinger(player.Finger() + Vector2{0, 50});
    player.Look("PaletteLift");
    builder.LetGo();

    builder.Take(house);
    builder.CarryTo(SeenAt({0, 0, 30}));
    EXPECT_EQ(Ban(), Zelk::TextUtil::Localized("text/そこには置けません")) << "on the track";
    player.Look("PaletteBan");
    builder.LetGo();
    EXPECT_EQ(count(), before);

    const Vector2 meadow{205, 215};
    builder.Take(house);
    builder.CarryTo(meadow);
    EXPECT_EQ(Ban(), "");
    player.Look("PaletteCarry");
    builder.LetGo();
    ASSERT_EQ(count(), before + 1);
    EXPECT_LT(Distance(SeenAt(layout->PlacedModels().back()->GetTransform()->Position()), meadow), 3);
    EXPECT_TRUE(layout->changed);
    player.Look("PalettePlaced");

    builder.Take(house);
    builder.CarryTo(meadow + Vector2{20, 0});
    player.MoveFinger({300, 10});
    player.WaitSeconds(0.3);
    player.Look("PaletteBack");
    builder.LetGo();
    EXPECT_EQ(count(), before + 1) << "put back";
    EXPECT_EQ(int(Scenes::FindAll<PlacedModel>(true).size()), before + 1);
}

TEST(LayoutPaletteEndPlayTest, TheGameMayEndWhileAToyIsCarried) {
    struct Carrying : LayoutPalettePlayTest {
        void TestBody() override {
            Open("StructureButton");
            builder.Take(builder.Cards()[1]);
            builder.CarryTo({320, 200});
        }
    };
    std::string errors;
    Log::Listener log([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors += entry.text + "\n";
    });
    std::make_unique<Carrying>()->TestBody();
    EXPECT_EQ(errors, "");
}

TEST_F(LayoutPalettePlayTest, TheWayBackStaysWhileTheFingerScrolls) {
    Open("StructureButton");
    auto touchToy = [&] {
        for (const Ref<PartsUI>& card : builder.Cards())
            if (Vector2 place = builder.PlaceOf(card); place.x > 250) return player.PutFinger(place);
    };
    struct Swipe {
        const char* name;
        float way;  // In pixels.
        int frames;
    };
    for (const Swipe& swipe : {Swipe{"quick", 150, 5}, {"short", 40, 5}, {"slow", 100, 40}}) {
        SCOPED_TRACE(swipe.name);
        touchToy();
        Vector2 start = player.Finger();
        for (int i = 1; i <= swipe.frames; i++) {
            player.MoveFinger(start - Vector2{swipe.way * float(i) / float(swipe.frames), 0}, 1);
            ASSERT_TRUE(player.TryFind("BackButtonUp")) << "in frame " << i;
        }
        player.LiftFinger();
        player.WaitSeconds(0.5);
        EXPECT_TRUE(player.TryFind("BackButtonUp"));
    }
    // The hand that has just taken a toy may lean on it.
    Vector2 back = player.PlaceOf("BackButtonUp");
    touchToy();
    for (const char* what : {"down", "up"}) {
        Input::Send(InputEvent::FromText(Format("touch 5 {0} {1} {2}", what, back.x, back.y)));
        player.Wait(2);
    }
    player.LiftFinger();
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.TryFind("BackButtonUp"));
}

TEST_F(LayoutPalettePlayTest, CarsByTouch) {
    Open("Train1Button");
    TrainController& train = *layout->Rails()[0]->Train();
    int before = train.GetCount();
    std::vector<Vector2> cars;
    for (const Ref<TrainCoach>& coach : train.GetTrainCoachs())
        cars.push_back(SeenAt(coach->GetTransform()->LocalToWorld().Point({0, 1, coach->Length / 2})));
    player.Look("PaletteCars");
    builder.Take(builder.Cards()[0]);
    builder.CarryTo(cars.back());
    EXPECT_EQ(Ban(), "This car cannot be the last one");
    player.Look("PaletteCarBan");
    builder.CarryTo(cars[1]);
    EXPECT_EQ(Ban(), "");
    player.Look("PaletteCar");
    builder.LetGo();
    EXPECT_EQ(train.GetCount(), before + 1);
    player.Look("PaletteCoupled");

    Vector2 bin = player.PlaceOf("TrainDeleteButton");
    player.PutFinger(builder.PlaceOf(builder.Cards()[0]));
    player.WaitSeconds(0.5);
    EXPECT_FALSE(player.TryFind("TrainDeleteButton"));
    EXPECT_FALSE(player.TryFind("BackButtonUp"));
    player.Do(InputPlayer::Tap(bin));
    EXPECT_EQ(train.GetCount(), before + 1) << "with the other hand";
    player.LiftFinger();
    player.WaitSeconds(0.5);
    player.Tap("TrainDeleteButton");
    player.WaitSeconds(0.5);
    EXPECT_EQ(train.GetCount(), 0);
    player.Look("PaletteNoTrain");
    builder.Take(builder.Cards()[0]);
    builder.CarryTo(cars[1]);
    player.Look("PaletteNewCar");
    EXPECT_EQ(Ban(), "");
    builder.LetGo();
    EXPECT_EQ(train.GetCount(), 2) << "its tail comes by itself";
    player.Look("PaletteNewTrain");
}

TEST_F(LayoutPalettePlayTest, WithAnEmptyHandThePlayerSeesTheWholeTrain) {
    auto place = [] { return Scenes::TryFindFirst<Rail>()->StartCamera->GetTransform()->Position(); };
    Vector3 rest = place();
    Open("Train1Button");
    TrainController& train = *layout->Rails()[0]->Train();
    auto expectTrain = [&](const std::string& name) {
        player.WaitSeconds(0.7);
        player.Look("PaletteTrain" + name);
        float palette = player.PlaceOf("PartsUIBG").y;
        for (const Ref<TrainCoach>& coach : train.GetTrainCoachs())
            for (float end : {0.f, coach->Length}) {
                Vector2 seen = SeenAt(coach->GetTransform()->LocalToWorld().Point({0, 1, end}));
                EXPECT_TRUE(seen.x > 20 && seen.x < 620 && seen.y > palette && seen.y < 340)
                    << name << " " << seen.x << " " << seen.y;
            }
    };
    auto touch = [&](const char* what, Vector2 at) {
        Input::Send(InputEvent::FromText(Format("touch 5 {0} {1} {2}", what, at.x, at.y)));
        player.Wait(2);
    };
    expectTrain("AtFirst");

    builder.Take(builder.Cards()[0]);
    builder.CarryTo({320, 200});
    touch("down", {100, 250});
    for (float x : {150.f, 250.f, 400.f, 550.f}) touch("move", {x, 200});
    touch("up", {550, 200});
    player.Look("PaletteTrainSlid");
    player.MoveFinger({300, 10});
    player.WaitSeconds(0.3);
    builder.LetGo();
    expectTrain("PutBack");

    player.Tap("TrainDeleteButton");
    player.WaitSeconds(0.5);
    builder.Take(builder.Cards()[0]);
    builder.CarryTo({60, 190});
    builder.LetGo();
    ASSERT_EQ(train.GetCount(), 2);
    expectTrain("AtTheEnd");

    // Who is in a hurry leaves nothing behind.
    builder.Take(builder.Cards()[0]);
    builder.CarryTo(SeenAt(train.GetTrainCoachs()[1]->GetTransform()->Position()));
    player.LiftFinger();
    player.Wait(10);
    player.Tap("BackButtonUp");
    player.WaitSeconds(1);
    EXPECT_LT(Distance(place(), rest), 0.01f);
}

TEST_F(LayoutPalettePlayTest, HousesByGamepad) {
    auto count = [&] { return int(layout->PlacedModels().size()); };
    auto selected = [] { return EventSystem::Current()->Selected(); };
    int before = count();
    Open(GamepadButton::X);
    player.Press(GamepadButton::Up);
    ASSERT_TRUE(selected() && selected()->TryGetComponent<TabUI>());
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.3);
    EXPECT_EQ(builder.Cards()[0]->ItemId(), 201) << "shops";
    player.Press(GamepadButton::Down);
    Ref<SceneObject> card = selected();
    ASSERT_TRUE(card && card->TryGetComponent<PartsUI>());
    player.Look("PalettePad");

    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.TryFind("SelectedModelUI"));
    player.Press(GamepadButton::B);
    player.WaitSeconds(0.5);
    EXPECT_FALSE(player.TryFind("SelectedModelUI"));
    EXPECT_EQ(selected(), card);

    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    player.Look("PalettePadCarry");
    player.Do(InputPlayer::MoveLeftStick({0, 0.5f}, 57));
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    EXPECT_NE(Ban(), "") << "on the track";
    EXPECT_EQ(count(), before) << "stays in the hand";
    player.Look("PalettePadBan");
    player.Do(InputPlayer::MoveLeftStick({-0.42f, -0.35f}, 43));
    player.Press(GamepadButton::RightShoulder);
    player.WaitSeconds(0.3);
    player.Look("PalettePadMoved");
    EXPECT_EQ(Ban(), "");
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    player.Look("PalettePadPlaced");
    ASSERT_EQ(count(), before + 1);
    EXPECT_EQ(layout->PlacedModels().back()->rotation, 170);
    EXPECT_EQ(selected(), card);
}

TEST_F(LayoutPalettePlayTest, BesideTheBoardAToyIsWhereThePlayerLooks) {
    player.Press(GamepadButton::Down);  // Takes it up.
    player.WaitSeconds(0.5);
    player.Do(InputPlayer::MoveLeftStick({0, 1}, 90));
    Open(GamepadButton::X);
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    player.Look("PaletteBesideBoard");
    EXPECT_NE(Ban(), "");
    Vector3 place = builder.Cards().front()->SelectedObject()->GetTransform()->Position();
    EXPECT_LT(Distance(SeenAt(place), player.PlaceOf("Center")), 5);
}

TEST_F(LayoutPalettePlayTest, CarsByGamepad) {
    Open(GamepadButton::LeftShoulder);
    TrainController& train = *layout->Rails()[0]->Train();
    int before = train.GetCount();
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    player.Look("PalettePadCar");
    EXPECT_EQ(Ban(), "");
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    EXPECT_EQ(train.GetCount(), before + 1);
    player.Look("PalettePadCoupled");
}

TEST_F(LayoutPalettePlayTest, ACarInTheHandIsSeenInItsGap) {
    auto middleOf = [](const TrainCoach& car) {
        return car.GetTransform()->LocalToWorld().Point({0, 0, car.Length / 2});
    };
    Ref<TrainController> train;
    auto expectGap = [&](const std::string& name) {
        player.WaitSeconds(1);
        player.Look("PaletteGap" + name);
        EXPECT_EQ(Ban(), "") << name;
        const TrainCoach& held = builder.Cards()[0]->SelectedObject()->GetComponent<TrainCoach>();
        float nearest = 1000;
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs())
            if (car.Get() != &held) nearest = std::min(nearest, Distance(middleOf(*car), middleOf(held)));
        EXPECT_NEAR(nearest, held.Length, 0.05f * held.Length) << name;
    };
    Open(GamepadButton::LeftShoulder);
    train = layout->Rails()[0]->Train();
    for (int i = train->GetCount(); i < 7; i++) {
        player.Press(GamepadButton::A);
        expectGap("Pad" + std::to_string(i));
        player.Press(GamepadButton::A);
        player.WaitSeconds(1);
        EXPECT_EQ(train->GetCount(), i + 1);
    }

    // A car that may not go there has no gap.
    auto places = [&] {
        std::vector<Vector3> all;
        for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) all.push_back(middleOf(*car));
        return all;
    };
    OpenTab("Little Leaf");
    std::vector<Vector3> before = places();
    builder.Take(builder.Cards()[0]);
    builder.CarryTo(SeenAt(before[3]));
    player.WaitSeconds(1);
    player.Look("PaletteNoGap");
    EXPECT_EQ(Ban(), "This car belongs to another train");
    std::vector<Vector3> now = places();
    ASSERT_EQ(now.size(), before.size());
    for (std::size_t i = 0; i < now.size(); i++) EXPECT_LT(Distance(now[i], before[i]), 0.1f) << i;
    builder.LetGo();

    player.Tap("TrainDeleteButton");
    player.WaitSeconds(0.5);
    OpenTab("Scarlet");
    builder.Take(builder.Cards()[0]);
    builder.CarryTo(SeenAt(before[3]));
    builder.LetGo();
    player.WaitSeconds(1);
    for (float share : {0.1f, 0.5f, 0.9f}) {
        const TrainCoach& head = *train->GetTrainCoachs().front();
        builder.Take(builder.Cards()[0]);
        builder.CarryTo(SeenAt(head.GetTransform()->LocalToWorld().Point({0, 0, share * head.Length})));
        expectGap("Finger" + std::to_string(int(share * 10)));
        builder.LetGo();
        player.WaitSeconds(1);
    }
}

TEST_F(LayoutPalettePlayTest, SidewaysAGamepadStaysOnTheCards) {
    auto selected = [] { return EventSystem::Current()->Selected(); };
    auto card = [](std::size_t index) { return TownBuilder::Cards()[index]->GetSceneObject(); };
    auto hold = [&](GamepadButton button) { player.Do(InputPlayer::Press(button, 120)); };
    Open(GamepadButton::LeftShoulder);
    hold(GamepadButton::Right);
    EXPECT_EQ(selected(), card(0)) << "not the bin";
    player.Press(GamepadButton::Up);
    for (int i = 0; i < 3; i++) {
        EXPECT_TRUE(selected()->TryGetComponent<TabUI>()) << i;
        player.Press(GamepadButton::Right);
    }
    EXPECT_EQ(selected(), player.Find("TrainDeleteButton")) << "for who wants it";
    player.Press(GamepadButton::B);
    player.WaitSeconds(0.5);

    player.Press(GamepadButton::X);
    builder.WaitForPalette();
    std::size_t last = TownBuilder::Cards().size() - 1;
    ASSERT_GT(last, 1u);
    player.Press(GamepadButton::Right);
    EXPECT_EQ(selected(), card(1));
    hold(GamepadButton::Right);
    EXPECT_EQ(selected(), card(last));
    player.Press(GamepadButton::Left);
    EXPECT_EQ(selected(), card(last - 1));
    hold(GamepadButton::Left);
    EXPECT_EQ(selected(), card(0));
}

/// On a board where high-speed trains cannot run.
class PlayroomPalettePlayTest : public LayoutPalettePlayTest {
protected:
    PlayroomPalettePlayTest() : LayoutPalettePlayTest("Layout01_bBsBpB") {}
};

TEST_F(PlayroomPalettePlayTest, IsTooSmallForTheExpress) {
    Open("Train1Button");
    OpenTab("Skywind");
    builder.Take(builder.Cards()[0]);
    builder.CarryTo({320, 200});
    EXPECT_EQ(Ban(), "High-speed trains cannot run here");
    player.Look("PaletteExpress");
    builder.LetGo();
}

}  // namespace
