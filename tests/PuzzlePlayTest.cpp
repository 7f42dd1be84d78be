#include <gmock/gmock.h>

#include <algorithm>

#include "KitBuilder.h"
#include "Player.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/ModelPartsBase.h"
#include "game/puzzle/PuzzleClearTimeSaveData.h"
#include "game/puzzle/PuzzleMode.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/app/scenes/SceneLoader.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;
using Card = KitBuilder::Card;

namespace {

/// Puts kits together.
class PuzzlePlayTest : public testing::Test {
protected:
    static Zelk::SceneTransitionManager& Manager() { return *Zelk::SceneTransitionManager::Instance(); }
    static const PuzzleModeModelPlacedManager& Registry() {
        return *PuzzleModeModelPlacedManager::Instance();
    }
    void WaitForKit() {
        player.WaitUntil("the kit", [&] { return bool(player.TryFind("MenuButton/ReturnButton")); });
        player.WaitForTransition();
    }
    void Open(const std::string& kit, int id, int difficulty) {
        PuzzleMode::CreateParameters(kit, id, difficulty)->PushScene();
        WaitForKit();
    }
    void Press(const std::string& button) {
        player.Tap(button);
        player.Wait(2);  // States change at the end of a frame.
        player.WaitForTransition();
    }

    /// Begins a kit with a corner that is seen from a fixed place. The corner's parts come next.
    const std::string cornerKit = R"(
Kit:
  +ModelPartsBase: {CameraOrthoSize: 4}
  Corner:
    +ModelParts: {}
    +ModelPartsBase: {UIPriority: 1, FixedViewCamera: View}
    View: {position: [0, 1.5, -7], rotation: [6, 0, 0], +VirtualCamera: {priority: -20, lens: {fieldOfView: 34}}})";
    Player player{"Option", {480, 270}};
    KitBuilder builder{player};
};

TEST_F(PuzzlePlayTest, AFirstKitFromItsBoxToItsTime) {
    Manager().PushScene("SelectPuzzle");
    player.WaitForTransition();
    player.Look("SelectKit");
    Press("Content/Item(Clone)");
    player.Look("SelectDifficulty");
    Press("EasyButton");
    player.Look("SelectPuzzleNone");
    EXPECT_EQ(player.TextOf("ClearTimeText"), "--:--:--");
    player.Tap("Content/Item0");
    WaitForKit();
    player.Look("PuzzleOpen");

    Card floor = builder.Choose(true);
    builder.Carry(floor, {30, 0});
    player.Look("PuzzleBeside");
    builder.LetGo(20);
    EXPECT_EQ(builder.Choose(true), floor) << "beside its place";
    builder.Solve(2);
    player.Look("PuzzleWalls");
    std::size_t left = builder.Cards().size();
    Press("UndoButton");
    EXPECT_EQ(builder.Cards().size(), left + 1);
    player.Look("PuzzleUndo");
    Press("RedoButton");
    EXPECT_EQ(builder.Cards().size(), left);

    player.Tap("HintButton");
    player.WaitSeconds(1);
    EXPECT_EQ(Graphics::Globals().GetFloat("_PartsBlurHint"), 1);
    player.Look("PuzzleHint");
    player.Tap("RotateRightButton");
    player.Wait(20);
    Press("ViewButton");
    player.Wait(5);
    player.Look("PuzzleView");
    Press("ReturnButton");
    Press("ZoomButton");
    Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, 3, 0}});
    player.Wait(20);
    player.Look("PuzzleZoom");
    Vector3 middle = Registry().CurrentBase()->GetTransform()->Parent()->Position();
    EXPECT_NEAR(Camera::Main()->WorldToScreen(middle).y, 135, 5) << "half of it is out of view";
    Press("ReturnButton");
    builder.Solve();
    player.WaitSeconds(3);
    player.Look("PuzzleResult");
    std::string time = player.TextOf("TimeText");
    EXPECT_NE(time, "00:00:00");
    EXPECT_EQ(time.substr(0, 6), "00:00:");
    player.Tap("ResultView/ReturnButton");
    player.WaitUntil("the choice", [&] { return bool(player.TryFind("ClearTimeText")); });
    player.WaitForTransition();
    player.Look("SelectPuzzleTime");
    EXPECT_EQ(player.TextOf("ClearTimeText"), time);
    Press("BackButton");
    EXPECT_TRUE(player.Sees("EasyButton"));
    player.WaitSeconds(Input::doubleClick);
    Press("BackButton");
    EXPECT_TRUE(player.Sees("Content/Item(Clone)"));
}

TEST_F(PuzzlePlayTest, AKitWithTurnedPartsAndASubAssembly) {
    Open("PuzzleHouse_normal", 2, 2);
    player.Press(GamepadButton::Down);
    auto isHeard = [] {
        MirokAudioManager& audio = *MirokAudioManager::Instance();
        return std::ranges::any_of(
            audio.GetSceneObject()->GetComponentsInChildren<AudioSource>(),
            [&](auto& source) { return source->IsPlaying() && source->Clip() == audio.GetClip("s_push"); });
    };
    // True when a tab opens, which is heard.
    auto pull = [&](GamepadAxis trigger) {
        player.WaitSeconds(1);
        bool hasOpened = false;
        for (float value : {1.f, 0.f}) {
            Input::Send({InputEvent::Kind::GamepadMove, 0, int(trigger), {value, 0, 0}});
            player.Wait(2);
            hasOpened |= isHeard();
        }
        player.WaitForTransition();
        return hasOpened;
    };
    EXPECT_TRUE(pull(GamepadAxis::RightTrigger));
    EXPECT_FALSE(pull(GamepadAxis::RightTrigger)) << "It was the last one.";
    player.Look("NormalHouse");
    std::vector<Card> cards = builder.Cards();
    auto terrace = std::ranges::find_if(cards, [](const auto& card) { return card->IsSilhouette(); });
    ASSERT_NE(terrace, cards.end());
    EXPECT_TRUE(pull(GamepadAxis::LeftTrigger));
    player.Look("NormalTerrace");
    EXPECT_FALSE((*terrace)->GetSceneObject()->IsActive());
    builder.Solve();
    player.WaitUntil("the result", [&] { return bool(player.TryFind("TimeText")); });
    EXPECT_GT(PuzzleClearTimeSaveData::Instance()->GetTime(2), 0);
}

TEST_F(PuzzlePlayTest, ALargeKitWithACabAndAFinishView) {
    Open("PuzzleScarlet_hard", 6, 3);
    // The way through the tabs is free.
    builder.OpenTab("Kit");
    builder.OpenTab("Pantograph");
    for (int i = 0; !builder.Cards().empty() && !HasFailure(); i++) {
        builder.PlaceNext();
        if (i % 6 == 0) player.Look("Hard" + std::to_string(i));
    }
    player.WaitUntil("the result", [&] { return bool(player.TryFind("TimeText")); });
    player.Look("HardResult");
    player.WaitUntil("the finished kit", [&] { return player.Sees("ShutterButton"); });
    player.Look("HardFinish");
    player.Tap("ShutterButton");
    player.WaitForTransition();
    player.Tap("ShutterButton");  // The same photo.
    player.WaitUntil("the photo", [&] { return player.Sees("OKButton"); });
    player.Wait(30);
    player.Look("HardPhoto");
    player.Tap("OKButton");
    player.WaitUntil("the way back", [&] { return player.Sees("MenuButton/ReturnButton"); });
    EXPECT_EQ(Time::Scale(), 1);
    player.WaitUntil("the sticks", [&] { return player.Sees("Joystick"); });
    player.Press(GamepadButton::Left);
    player.WaitUntil("none for a gamepad, which has its own", [&] { return !player.TryFind("Joystick"); });
}

TEST_F(PuzzlePlayTest, AKitWithAGamepad) {
    player.Press(GamepadButton::Down);
    Open("PuzzleHouse_easy", 1, 1);
    while (!builder.Cards().empty() && !HasFailure()) {
        Card card = builder.Choose(true);
        auto selected = [] { return EventSystem::Current()->Selected(); };
        for (int i = 0; i < 12 && selected() != card->GetSceneObject(); i++) {
            bool isRight =
                selected() && selected()->GetTransform()->Position().x < card->GetTransform()->Position().x;
            player.Press(isRight ? GamepadButton::Right : GamepadButton::Left);
            player.Wait(4);
        }
        ASSERT_EQ(selected(), card->GetSceneObject());
        player.Press(GamepadButton::A);
        player.Wait(9);
        player.Look("PadCarry" + std::to_string(builder.Cards().size()));
        for (int i = 0; i < 100; i++) {
            Vector2 way = card->BelongsAt() - card->SeenAt();
            if (Length(way) < 6) break;
            player.Do(InputPlayer::MoveLeftStick(way / std::max(Length(way), 14.f), 1));
        }
        player.Press(GamepadButton::A);
        player.Wait(4);
        EXPECT_TRUE(Registry().IsPlaced(card->Parts())) << card->Parts()->GetSceneObject()->Name();
    }
    player.WaitUntil("the result", [&] { return bool(player.TryFind("TimeText")); });
    player.Wait(20);
    player.Look("PadResult");
    player.Press(GamepadButton::A);
    player.WaitForScene("Option");
}

TEST_F(PuzzlePlayTest, CardsInTheShadeHaveToWait) {
    Open("PuzzleHouse_easy", 1, 1);
    for (int placed = 0; placed < 2; placed++) {
        for (const Card& card : builder.Cards())
            EXPECT_NE(card->GetTransform()->TryFindChild("Shade")->GetSceneObject()->IsActive(),
                      builder.CanBeTaken(card))
                << card->Parts()->GetSceneObject()->Name();
        builder.PlaceNext();
    }
}

TEST_F(PuzzlePlayTest, AQuickFingerDoesNotLeaveThePartBehind) {
    Open("PuzzleHouse_easy", 1, 1);
    Card card = builder.Choose(false);
    player.PutFinger(card->SeenAt());
    float centimetre = Zelk::ScreenUnitExt::Convert(1, Zelk::ScreenUnit::CM, Zelk::ScreenUnit::Pixel);
    player.MoveFinger(player.Finger() + Vector2{120, centimetre}, 1);
    player.Wait(12);
    EXPECT_NEAR(card->SeenAt().x, player.Finger().x, 12);
    player.LiftFinger();
}

TEST_F(PuzzlePlayTest, AFlickedTrayRunsOn) {
    Open("PuzzleHouse_normal", 2, 2);
    builder.OpenTab("Kit");
    Card card = builder.Cards()[5];
    player.PutFinger({300, 40});
    player.MoveFinger({200, 40}, 6);
    player.Wait();  // Fingers rarely leave in the frame of their last movement.
    player.LiftFinger();
    float place = card->SeenAt().x;
    player.Wait(10);
    EXPECT_LT(card->SeenAt().x, place - 20);
}

TEST_F(PuzzlePlayTest, AllKeysStayWhileTheFingerScrolls) {
    Open("PuzzleHouse_normal", 2, 2);
    builder.OpenTab("Kit");
    player.WaitSeconds(1);
    const struct {
        const char* name;
        float way;  // In pixels.
        int frames;
    } swipes[] = {{"quick", 150, 5}, {"short", 40, 5}, {"slow", 100, 40}};
    for (const auto& [name, way, frames] : swipes) {
        SCOPED_TRACE(name);
        const Vector2 start{300, 40};
        player.PutFinger(start);
        for (int i = 1; i <= frames; i++) {
            player.MoveFinger(start - Vector2{way * float(i) / float(frames), 0}, 1);
            for (const char* key : {"MenuButton/ReturnButton", "TutorialButton", "HintButton"})
                ASSERT_TRUE(player.TryFind(key)) << key << " in frame " << i;
        }
        player.LiftFinger();
        player.WaitSeconds(0.5);
    }
    // The hand that has just taken a part may lean on them.
    const Vector2 back = player.PlaceOf("MenuButton/ReturnButton");
    player.PutFinger({300, 40});
    for (const char* what : {"down", "up"}) {
        Input::Send(InputEvent::FromText(Format("touch 5 {0} {1} {2}", what, back.x, back.y)));
        player.Wait(2);
    }
    player.WaitSeconds(0.3);
    EXPECT_FALSE(player.TryFind("CancelButton"));
    EXPECT_TRUE(player.TryFind("PartsInfo")) << "in place of the keys";
    EXPECT_FALSE(player.TryFind("MenuButton"));
    player.LiftFinger();
    player.WaitUntil("the keys", [&] { return player.Sees("MenuButton/ReturnButton"); });
}

TEST_F(PuzzlePlayTest, LeavingInTheMiddle) {
    std::int64_t best = PuzzleClearTimeSaveData::Instance()->GetTime(1);
    Open("PuzzleHouse_easy", 1, 1);
    builder.Solve(1);
    Press("MenuButton/ReturnButton");
    player.WaitUntil("the question", [&] { return player.Sees("CancelButton"); });
    player.Look("PuzzleQuestion");
    player.Tap("CancelButton");
    player.WaitUntil("the kit", [&] { return player.Sees("MenuButton/ReturnButton"); });
    EXPECT_EQ(builder.Cards().size(), 7u);
    player.Tap("MenuButton/ReturnButton");
    player.WaitUntil("the question", [&] { return player.Sees("OKButton"); });
    player.Tap("OKButton");
    player.WaitForScene("Option");
    EXPECT_EQ(PuzzleClearTimeSaveData::Instance()->GetTime(1), best);
}

/// The tray, in which sub-assemblies lie meanwhile, turns them and makes them smaller.
TEST_F(PuzzlePlayTest, ASubAssemblyOfAnotherMayBeTheFirst) {
    player.AddContent("scenes/NestedKit.yaml", R"(
Kit:
  rotation: 130
  +ModelPartsBase: {CameraOrthoSize: 4}
  Seat: {model: bench, +ModelParts: }
  Cart:
    position: [0, 1, 0]
    +ModelParts: {rot: Rot90}
    +ModelPartsBase: {CameraOrthoSize: 4, UIPriority: 1}
    Floor: {model: bench, +ModelParts: }
    Box:
      position: [0, 1, 0]
      rotation: 20
      +ModelParts: {rot: Rot180}
      +ModelPartsBase: {CameraOrthoSize: 4, UIPriority: 2}
      Side: {model: bench, +ModelParts: {rot: Rot270}}
      Lid: {model: bench, position: [0, 1, 0], rotation: [30, 40, 20], +ModelParts: {rot: Rot90}}
)");
    Open("NestedKit", 1, 1);
    builder.OpenTab("Box");
    builder.Solve();
    player.WaitUntil("the result", [&] { return player.Sees("ResultView/ReturnButton"); });
}

TEST_F(PuzzlePlayTest, AHintShowsWhereAPartIsGlued) {
    player.AddContent("scenes/GluedKit.yaml", R"(
Kit:
  +ModelPartsBase: {CameraOrthoSize: 4}
  Shelf: {model: bench, position: [0, 1.5, 0], +ModelParts: , Tab: {+ModelPartsGlue: {target: Seat/Spot}}}
  Seat: {model: bench, +ModelParts: , Spot: {position: [0, 1, 0]}}
  Cushion: {model: bench, position: [0, 3, 0], +ModelParts: {dependentList: [Shelf]}}
)");
    Open("GluedKit", 1, 1);
    auto markCount = [&] {
        return std::ranges::count_if(player.Find("HintMarks")->GetTransform()->Children(),
                                     [](Transform* mark) { return mark->GetSceneObject()->IsActive(); });
    };
    auto ask = [&] {
        player.Tap("HintButton");
        player.WaitSeconds(0.5);
        EXPECT_FALSE(player.Sees("HintButton"));
    };
    ask();
    EXPECT_EQ(markCount(), 0) << "The seat comes first";
    builder.PlaceNext();
    player.WaitUntil("the next hint", [&] { return player.Sees("HintButton"); });
    ask();
    EXPECT_EQ(markCount(), 2) << "on the part and on its place";
    player.Look("PuzzleGlue");
    player.WaitSeconds(4);
    EXPECT_EQ(markCount(), 0);
    EXPECT_TRUE(player.Sees("HintButton"));
}

/// Whatever the player has done since he placed it.
TEST_F(PuzzlePlayTest, APartThatIsTakenBackIsLikeTheOthers) {
    Open("PuzzleHouse_normal", 2, 2);  // It begins with the terrace.
    Card table = builder.Choose(true);
    builder.PlaceNext();
    Press("ZoomButton");
    Press("ReturnButton");
    player.Press(GamepadButton::Down);  // There are hints below the tray now, and lower cards.
    player.Wait(30);
    EventSystem::Current()->SetSelected(player.Find("UndoButton"));
    player.Press(GamepadButton::A);
    player.Wait(2);
    player.WaitForTransition();
    player.Wait(30);
    player.Look("PuzzleTakenBack");
    for (const Card& card : builder.Cards()) {
        const Ref<ModelParts>& part = card->Parts();
        auto [low, high] = Zelk::GetScreenRange(player.Get<Camera>("UICamera"),
                                                *Zelk::GetMeshBoundsWorldPointsNonAlloc(part));
        float share = (high.y - low.y) / card->ScreenArea().height;
        EXPECT_TRUE(share > 0.4f && share < 1) << part->GetSceneObject()->Name() << " " << share;
    }
    EventSystem::Current()->SetSelected(table->GetSceneObject());
    for (int i = 0; i < 2; i++) {  // Takes it, and lets it go.
        player.Press(GamepadButton::A);
        player.Wait(20);
    }
    EXPECT_EQ(EventSystem::Current()->Selected(), table->GetSceneObject());
    player.Tap("HintButton");
    player.Wait(2);
    EXPECT_TRUE(table->Parts()->IsShowedHint());

    player.Wait(30);  // There are no hints any more, and the cards are large again.
    std::vector<Card> cards = builder.Cards();
    for (std::size_t i = 1; i < cards.size(); i++)
        EXPECT_LT(cards[i - 1]->ScreenArea().Max().x, cards[i]->ScreenArea().x);
}

/// Pictures of parts fit only where they were taken.
TEST_F(PuzzlePlayTest, ATwinIsNoReasonToPlaceAPictureTooEarly) {
    player.AddContent("scenes/TwinKit.yaml", cornerKit + R"(
    Low: {model: bench, position: [-1.4, 0, 0], +ModelParts: {sameId: bench}}
    High: {model: bench, position: [1, 1, 0], +ModelParts: {sameId: bench, dependentList: [Low]}}
)");
    Open("TwinKit", 1, 1);
    std::vector<Card> cards = builder.Cards();
    ASSERT_EQ(cards.size(), 2u);
    const Card& high = cards[builder.CanBeTaken(cards[0]) ? 1 : 0];
    builder.Carry(high);
    builder.LetGo();
    EXPECT_FALSE(Registry().IsPlaced(high->Parts()));
    builder.Solve();
}

/// What is not finished lies unseen behind the tray, and a part may be put back right there.
TEST_F(PuzzlePlayTest, APartIsNotPlacedInAnotherTab) {
    player.AddContent("scenes/TwinCarts.yaml", R"(
Kit:
  +ModelPartsBase: {CameraOrthoSize: 6}
  Cart: {+ModelParts: , +ModelPartsBase: {CameraOrthoSize: 6, UIPriority: 1}, Seat: {model: bench, +ModelParts: {sameId: seat}}}
  Cart2:
    position: [2.5, 0, 0]
    +ModelParts:
    +ModelPartsBase: {CameraOrthoSize: 6, UIPriority: 1}
    Seat2: {model: bench, +ModelParts: {sameId: seat}}
)");
    Open("TwinCarts", 1, 1);
    Card seat = builder.Choose(true);
    ASSERT_TRUE(seat);
    Ref<ModelParts> twin = seat->Parts()->ExchangableItems.at(0);
    Vector2 place = player.Get<Camera>("UICamera").WorldToScreen(twin->DummyBoundsCenter()).Xy();
    builder.Carry(seat, place - seat->BelongsAt());
    builder.LetGo();
    EXPECT_FALSE(Registry().IsPlaced(twin));
    builder.Solve();
    player.WaitUntil("the result", [&] { return player.Sees("ResultView/ReturnButton"); });
}

/// The later ones would cover it: pictures have no depth.
TEST_F(PuzzlePlayTest, APictureInTheHandLiesBeforeAllCards) {
    player.AddContent("scenes/ShelfKit.yaml", cornerKit + R"(
    Low: {model: bench, position: [-1.4, 0, 0], +ModelParts: }
    High: {model: bench, position: [1, 1, 0], +ModelParts: }
)");
    Open("ShelfKit", 1, 1);
    std::vector<Card> cards = builder.Cards();
    ASSERT_EQ(cards.size(), 2u);
    Rect other = cards[1]->ScreenArea();
    Image before = player.Look("PuzzleCards");
    auto changedShare = [&](const char* name) {
        Image now = player.Look(name);
        int changed = 0, all = 0;
        for (int x = int(other.x) + 4; x < int(other.Max().x) - 4; x++)
            for (int y = int(other.y) + 4; y < int(other.Max().y) - 4; y++, all++)
                changed += now.Pixel(x, y) != before.Pixel(x, y);
        return float(changed) / float(all);
    };
    builder.Carry(cards[0]);
    player.MoveFinger(player.Finger() + other.Center() - cards[0]->SeenAt());
    player.Wait(2);
    EXPECT_GT(changedShare("PuzzleOverCards"), 0.2f);
    builder.LetGo(20);
    EXPECT_EQ(changedShare("PuzzleCardsAgain"), 0);
}

/// Seen from a fixed camera, and from all sides.
TEST_F(PuzzlePlayTest, TheWindowMayChangeItsSize) {
    player.AddContent("scenes/ShelfKit.yaml", cornerKit + R"(
    Low: {model: bench, position: [-1.4, 0, 0], +ModelParts: }
    High: {model: bench, position: [1, 1, 0], +ModelParts: }
  Seat: {model: bench, position: [0, 2, 0], +ModelParts: }
)");
    Open("ShelfKit", 1, 1);
    for (PixelSize size : {PixelSize{960, 540}, {640, 480}, {800, 360}, {480, 270}}) {
        SCOPED_TRACE(std::to_string(size.width) + " x " + std::to_string(size.height));
        Device::Current().SetResolution(size, false);
        player.Wait(10);
        player.Look("PuzzleWindow" + std::to_string(size.width));
        for (const Card& card : builder.Cards()) {
            Vector2 ghost = Camera::Main()->WorldToScreen(card->Parts()->DummyBoundsCenter()).Xy();
            EXPECT_LT(Distance(card->BelongsAt(), ghost), 0.03f * float(size.height));
        }
        builder.PlaceNext();
    }
    EXPECT_TRUE(builder.Cards().empty());

    player.WaitUntil("the result", [&] { return player.Sees("ResultView/ReturnButton"); });
    float firstShare = 0;
    for (PixelSize size : {PixelSize{640, 480}, {300, 400}, {800, 360}}) {
        SCOPED_TRACE(std::to_string(size.width) + " x " + std::to_string(size.height));
        Device::Current().SetResolution(size, false);
        player.WaitSeconds(2);  // It glides.
        player.Look("PuzzleResultWindow" + std::to_string(size.width));
        auto [low, high] = Zelk::GetScreenRange(
            *Camera::Main(), *Zelk::GetMeshBoundsWorldPointsNonAlloc(Registry().CurrentBase()));
        Vector2 screen{float(size.width), float(size.height)}, middle = (low + high) / 2;
        EXPECT_NEAR(middle.x / screen.x, 0.5f, 0.02f);
        EXPECT_NEAR(middle.y / screen.y, 0.46f, 0.03f);
        // Its share of the width, or on a wide screen of what is as wide as usual.
        float share = (high.x - low.x) / std::min(screen.x, screen.y * 16 / 9);
        if (firstShare == 0) firstShare = share;
        EXPECT_NEAR(share, firstShare, 0.02f);
    }
}

TEST_F(PuzzlePlayTest, TheModelLiesBetweenTheToolsAlsoInAnUprightWindow) {
    Open("PuzzleHouse_easy", 1, 1);
    for (PixelSize size : {PixelSize{480, 270}, {300, 400}, {270, 480}}) {
        Device::Current().SetResolution(size, false);
        player.Wait(10);
        auto heightOf = [](const Ref<Transform>& thing) {
            return Camera::Main()->WorldToScreen(thing->Position()).y;
        };
        EXPECT_NEAR(heightOf(Registry().CurrentBase()->GetTransform()->Parent()),
                    heightOf(player.Find("Mat/Drawing")->GetTransform()), 0.05f * float(size.width))
            << size.width << " x " << size.height;
    }
}

TEST_F(PuzzlePlayTest, WithoutAPuzzleThePlayerIsToldAndLedBack) {
    player.AddContent("scenes/EmptyTable.yaml", R"(
Puzzle: {+PuzzleMode: {uiRoot: UI}, UI: {}}
EventSystem: {use: EventSystem}
)");
    // On the empty table the first missing button is told by its name, too.
    for (auto [scenes, errorCount] : {std::pair{"@PuzzleSceneBase", 1}, {"@EmptyTable", 2}}) {
        SCOPED_TRACE(scenes);
        std::vector<std::string> errors;
        Log::Listener log([&](const Log::Entry& entry) {
            if (entry.level != Log::Level::Information) errors.push_back(entry.text);
        });
        Manager().PushScene(scenes);
        player.WaitUntil("the message", [&] { return player.Sees("OKButton"); });
        player.Look("PuzzleNoKit");
        player.Tap("OKButton");
        player.WaitForScene("Option");
        EXPECT_THAT(errors, testing::SizeIs(errorCount));
    }
}

/// It has a part that nobody can see, and no row in the master data.
TEST_F(PuzzlePlayTest, AKitOfOnesOwn) {
    player.AddContent("scenes/OwnKit.yaml", R"(
Kit:
  +ModelPartsBase: {CameraOrthoSize: 4}
  Bench: {model: bench, +ModelParts: }
  Nothing: {+ModelParts: {dependentList: [Bench]}}
)");
    Open("OwnKit", 4711, 1);
    EXPECT_EQ(builder.Cards().size(), 1u);
    int errors = 0;
    Log::Listener log([&](const Log::Entry& entry) { errors += entry.level != Log::Level::Information; });
    builder.Solve();
    player.WaitUntil("the result", [&] { return bool(player.TryFind("TimeText")); });
    EXPECT_EQ(errors, 1);
}

/// For whoever makes one.
TEST(KitPlayTest, CanBeStartedByItself) {
    Player player("PuzzleHouse_easy");
    player.WaitUntil("the kit", [&] { return player.Sees("MenuButton/ReturnButton"); });
    player.Wait(60);
    player.Look("KitByItself");
    EXPECT_EQ(KitBuilder::Cards().size(), 8u);
    EXPECT_FALSE(Zelk::SceneLoader::IsLoading());
}

}  // namespace
