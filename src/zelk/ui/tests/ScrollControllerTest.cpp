#include "zelk/ui/lists/ScrollController.h"

#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/lists/ListIndexedGameObject.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class ScrollControllerTest : public LibraryUiTest {
protected:
    /// On a viewport of 100 x 100 pixels, which shows five items.
    ScrollController& Make(const std::string& members, int count = 10) {
        Read(
            "UI:\n  +Canvas:\n  Carousel:\n    rect: bottom-left 0 0 100 100\n    +Zelk::ScrollController: {" +
            members + "}\n    Viewport:\n      rect: fill\n      +TouchArea:\n      Content: {rect: fill}\n");
        Step();
        auto& carousel = Get<ScrollController>("Carousel");
        carousel.SetOnCellCreate([this](int index, const Ref<Transform>& parent) {
            alive++;
            return SceneObject::CreateRect(std::to_string(index), parent);
        });
        carousel.SetOnCellRelease([this](int index, const Ref<SceneObject>& cell) {
            EXPECT_EQ(cell->Name(), std::to_string(index));
            alive--;
            Destroy(cell);
        });
        carousel.OnSelection().Subscribe(
            &carousel, [this](const ScrollController::Item& item) { chosen.push_back(item.index); });
        carousel.SetCount(count);
        return carousel;
    }
    static std::vector<std::pair<int, int>> Places(const ScrollController& carousel) {
        std::vector<std::pair<int, int>> places;
        for (const Ref<SceneObject>& cell : carousel.GetCells())
            if (cell)
                places.emplace_back(
                    GetListIndex(cell),
                    int(std::lround(
                        dynamic_cast<RectTransform&>(*cell->GetTransform()).AnchoredPosition().x)));
        std::ranges::sort(places);
        return places;
    }
    /// Moves a finger to the left, by so many pixels in each frame.
    void Flick(int from, int speed, int frames) {
        auto send = [](const char* what, int x) {
            Input::Send(
                InputEvent::FromText("touch 0 " + std::string(what) + " " + std::to_string(x) + " 50"));
        };
        send("down", from);
        Step();
        for (int i = 1; i <= frames; i++) {
            send("move", from - speed * i);
            Step();
        }
        send("up", from - speed * frames);
        Step();
    }

    int alive = 0;
    std::vector<int> chosen;
};

TEST_F(ScrollControllerTest, ShowsOnlyWhatFits) {
    ScrollController& carousel = Make("");
    using P = std::pair<int, int>;
    carousel.JumpTo(2);
    EXPECT_THAT(Places(carousel), ElementsAre(P(0, -40), P(1, -20), P(2, 0), P(3, 20), P(4, 40)));
    EXPECT_EQ(GetListIndex(carousel.SelectedObject()), 2);
    carousel.JumpTo(99);
    EXPECT_THAT(Places(carousel), ElementsAre(P(7, -40), P(8, -20), P(9, 0)));
    EXPECT_EQ(alive, 3);
    EXPECT_THAT(chosen, ElementsAre(0, 2, 9));
    // In a larger window they stand farther apart.
    auto& rect = dynamic_cast<RectTransform&>(*carousel.GetTransform());
    rect.SetSizeDelta({200, 100});
    Step();
    EXPECT_THAT(Places(carousel), ElementsAre(P(7, -80), P(8, -40), P(9, 0)));

    carousel.SelectCell(10, 0);
    carousel.SelectCell(-1, 0);
    EXPECT_EQ(carousel.SelectedIndex(), 9);
    carousel.SetCount(0);
    Flick(90, 10, 5);
    StepSeconds(1);
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(carousel.Position(), 9);
    carousel.ScrollTo(0, 0.1f);
    EXPECT_THAT(chosen, ElementsAre(0, 2, 9));
}

TEST_F(ScrollControllerTest, AFlickRunsOutAndRestsOnAnItem) {
    struct Case {
        const char* members;
        int speed, frames, atLeast, atMost;
    };
    for (const Case& each :
         {Case{"", 10, 5, 3, 6}, Case{"", 2, 6, 0, 1}, Case{"snap: {OneStop: true}", 10, 5, 2, 3},
          Case{"snap: {OneStop: true}", 4, 5, 1, 1}, Case{"", -10, 5, 0, 0},
          Case{"movementType: Clamped", 25, 3, 4, 9},
          Case{"movementType: Unrestricted, loop: true", -10, 5, 4, 8}}) {
        SCOPED_TRACE(std::string(each.members) + " " + std::to_string(each.speed));
        chosen.clear();
        ScrollController& carousel = Make(each.members);
        Flick(each.speed > 0 ? 90 : 10, each.speed, each.frames);
        StepSeconds(3);
        int rest = ScrollController::CircularIndex(int(std::lround(carousel.Position())), 10);
        EXPECT_NEAR(carousel.Position(), std::round(carousel.Position()), 1e-4f);
        EXPECT_GE(rest, each.atLeast);
        EXPECT_LE(rest, each.atMost);
        EXPECT_EQ(chosen.back(), rest);
        DestroyNow(Find("Carousel")->GetTransform()->Parent()->GetSceneObject());
    }
}

TEST_F(ScrollControllerTest, RestsOnAnItemWhenTheFingerHasStoodStill) {
    ScrollController& carousel = Make("");
    Input::Send(InputEvent::FromText("touch 0 down 90 50"));
    Step();
    for (int x : {70, 50}) {
        Input::Send(InputEvent::FromText("touch 0 move " + std::to_string(x) + " 50"));
        Step();
    }
    float held = carousel.Position();
    EXPECT_GT(held, 0.9f);
    StepSeconds(12);
    EXPECT_EQ(carousel.Position(), held);
    Input::Send(InputEvent::FromText("touch 0 up 50 50"));
    StepSeconds(0.5);
    EXPECT_EQ(carousel.Position(), std::nearbyint(held));
}

TEST_F(ScrollControllerTest, RestsOnAnItemWhenItWasHiddenMeanwhile) {
    ScrollController& carousel = Make("");
    Input::Send(InputEvent::FromText("touch 0 down 90 50"));
    Step();
    for (int x : {70, 42}) {
        Input::Send(InputEvent::FromText("touch 0 move " + std::to_string(x) + " 50"));
        Step();
    }
    StepSeconds(12);
    float held = carousel.Position();
    EXPECT_NE(held, std::nearbyint(held));
    Find("Carousel")->SetActive(false);
    Input::Send(InputEvent::FromText("touch 0 up 42 50"));
    Step();
    Find("Carousel")->SetActive(true);
    StepSeconds(0.5);
    EXPECT_EQ(carousel.Position(), std::nearbyint(held));
}

TEST_F(ScrollControllerTest, ATouchStopsAGlideAndOpensNothing) {
    ScrollController& carousel = Make("", 30);
    int opened = 0;
    carousel.SetOnCellCreate([&](int index, const Ref<Transform>& parent) {
        Ref<SceneObject> cell = SceneObject::CreateRect(std::to_string(index), parent);
        cell->AddComponent<TouchArea>();
        cell->AddComponent<Button>()->OnClick().Subscribe(cell, [&opened] { opened++; });
        alive++;
        return cell;
    });
    carousel.Refresh();
    // On its way, and on the way back from beyond an end.
    for (int speed : {12, -12}) {
        SCOPED_TRACE(speed);
        carousel.JumpTo(0);
        Flick(speed > 0 ? 90 : 10, speed, 5);
        Step(speed > 0 ? 3 : 12);
        float caught = carousel.Position();
        Input::Send(InputEvent::FromText("touch 0 down 50 50"));
        Step(30);
        EXPECT_EQ(carousel.Position(), caught);
        Input::Send(InputEvent::FromText("touch 0 up 50 50"));
        StepSeconds(1);
        EXPECT_NEAR(carousel.Position(), std::max(std::nearbyint(caught), 0.f), 1e-4f);
        EXPECT_EQ(opened, 0);
    }
    Tap(Vector2{50, 50});
    EXPECT_EQ(opened, 1) << "once it stands";
}

TEST_F(ScrollControllerTest, AClampedOneHasItsItemsInSightWhenThereAreFewer) {
    ScrollController& carousel = Make("movementType: Clamped, snap: {Enable: false}", 30);
    for (float duration : {0.f, 0.5f}) {
        SCOPED_TRACE(duration);
        carousel.SetCount(30);
        carousel.ScrollTo(25, duration);
        Step(10);
        carousel.SetCount(3);
        Step(2);
        EXPECT_EQ(carousel.Position(), 2);
        EXPECT_EQ(alive, 3);
    }
}

TEST_F(ScrollControllerTest, AnotherCountWhileACellIsMadeLeavesNoCellBehind) {
    ScrollController& carousel = Make("", 10);
    bool isNews = true;
    carousel.SetOnCellCreate([&](int index, const Ref<Transform>& parent) {
        if (std::exchange(isNews, false)) carousel.SetCount(2);
        alive++;
        return SceneObject::CreateRect(std::to_string(index), parent);
    });
    carousel.Refresh();
    EXPECT_EQ(alive, 2);
    carousel.SetCount(0);
    EXPECT_EQ(alive, 0);
}

TEST_F(ScrollControllerTest, AJumpWhileCellsArePlacedShowsAllThatIsThere) {
    ScrollController& carousel = Make("", 30);
    bool isNews = true;
    carousel.SetOnCellPosition([&](int index, const Ref<SceneObject>&, float, const RectTransform&) {
        if (index == 11 && std::exchange(isNews, false)) carousel.JumpTo(20);
    });
    carousel.JumpTo(10);
    EXPECT_EQ(alive, 5);
}

TEST_F(ScrollControllerTest, AnEndlessOneTakesTheShortWay) {
    ScrollController& carousel = Make("movementType: Unrestricted, loop: true", 12);
    carousel.JumpTo(11);
    EXPECT_EQ(carousel.Position(), -1);
    EXPECT_EQ(carousel.SelectedIndex(), 11);
    carousel.ScrollTo(1, 0.2f);
    EXPECT_TRUE(carousel.IsScrolling());
    StepSeconds(0.3);
    EXPECT_EQ(carousel.Position(), 1);
    // The ring has five places, which twelve is no multiple of.
    carousel.JumpTo(11);
    EXPECT_EQ(GetListIndex(carousel.SelectedObject()), 11);
    EXPECT_EQ(alive, 5);
}

TEST_F(ScrollControllerTest, GoesOnByItself) {
    ScrollController& carousel = Make("autoScrollBetween: 3");
    StepSeconds(2.9);
    EXPECT_EQ(carousel.SelectedIndex(), 0);
    StepSeconds(0.2);
    EXPECT_EQ(carousel.SelectedIndex(), 1);
    Flick(50, 0, 1);
    StepSeconds(2.9);
    EXPECT_EQ(carousel.SelectedIndex(), 1);

    // But not under the finger that holds it, whether it has moved or not.
    carousel.JumpTo(4);
    for (const char* what : {"down 60", "move 40", "move 20"}) {
        Input::Send(InputEvent::FromText("touch 0 " + std::string(what) + " 50"));
        Step();
        float held = carousel.Position();
        StepSeconds(7);
        EXPECT_EQ(carousel.Position(), held) << what;
    }
    Input::Send(InputEvent::FromText("touch 0 up 20 50"));
    StepSeconds(2.9);
    EXPECT_EQ(carousel.SelectedIndex(), 5);
    StepSeconds(0.4);
    EXPECT_EQ(carousel.SelectedIndex(), 6);
}

TEST_F(ScrollControllerTest, IndexesGoRound) {
    for (const auto& [index, wrapped] : {std::pair(-1, 4), {-5, 0}, {-6, 4}, {0, 0}, {7, 2}})
        EXPECT_EQ(ScrollController::CircularIndex(index, 5), wrapped) << index;
    EXPECT_EQ(ScrollController::CircularIndex(3, 0), 0);
    EXPECT_FLOAT_EQ(ScrollController::CircularPosition(-0.5f, 10), 9.5f);
}

}  // namespace
}  // namespace Zelk
