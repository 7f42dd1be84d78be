#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Player.h"
#include "engine/base/Time.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "game/common/elements/SlideScrollController.h"

using namespace Engine;

namespace {

constexpr PixelSize screen{480, 270};

TEST(ListsPlayTest, AFlickOfTheCarouselGlidesToAPhotoWithoutAJerk) {
    Player player("Lists", screen);
    player.Wait(10);
    auto& carousel = player.Get<SlideScrollController>("Carousel");
    for (float way : {-60.f, -35.f, 50.f}) {
        SCOPED_TRACE(way);
        player.Drag("Carousel", {way, 0}, 6);
        float last = carousel.Position(), speed = 0;
        for (int frame = 0; frame < 90; frame++) {
            player.Wait();
            float step = carousel.Position() - last;
            last = carousel.Position();
            if (frame > 0) EXPECT_LT(std::abs(step - speed), 0.05f) << "in frame " << frame;
            EXPECT_GE(step * -way, -1e-4f) << "it turned round in frame " << frame;
            speed = step;
        }
        EXPECT_EQ(last, std::round(last));
        EXPECT_EQ(carousel.SelectedIndex(), Zelk::ScrollController::CircularIndex(int(last), 5));
    }
}

TEST(ListsPlayTest, EitherStickLeadsThroughTheCarousel) {
    Player player("Lists", screen);
    player.Wait(10);
    auto& carousel = player.Get<SlideScrollController>("Carousel");
    player.Do(InputPlayer::MoveLeftStick({1, 0}, 3));
    player.Wait(40);
    EXPECT_EQ(carousel.SelectedIndex(), 1);
    player.Do(InputPlayer::MoveRightStick({-1, 0}, 3));
    player.Wait(40);
    EXPECT_EQ(carousel.SelectedIndex(), 0);
}

TEST(ListsPlayTest, ALongListIsFullInEachFrameAndKeepsItsPlaceInAnotherWindow) {
    Player player("Lists", screen);
    player.Wait(10);
    auto& view = player.Get<ScrollView>("Rows");
    // The numbers of the first and last one, without a gap between them.
    auto shown = [&] {
        std::vector<int> numbers;
        for (Transform* row : view.Content()->Children())
            if (row->GetSceneObject()->IsActive())
                numbers.push_back(
                    std::stoi(row->GetSceneObject()->TryGetComponentInChildren<Text>()->GetText()));
        std::ranges::sort(numbers);
        EXPECT_EQ(numbers.back() - numbers.front() + 1, int(numbers.size()));
        return std::pair(numbers.front(), numbers.back());
    };
    auto isFull = [&] {
        // Every other one is smaller.
        auto begin = [](int row) { return 10 + 167 * float(row / 2) + 94 * float(row % 2); };
        float top = view.Content()->AnchoredPosition().y, bottom = top + view.Viewport().Size().y;
        auto [first, last] = shown();
        return begin(first - 1) <= top + begin(0) && begin(last) >= bottom;
    };
    player.Drag("Rows", {0, 60}, 5);
    for (int i = 0; i < 150; i++) {
        EXPECT_TRUE(isFull()) << "in frame " << i;
        player.Wait();
    }
    int first = shown().first;
    EXPECT_GT(first, 10);
    for (PixelSize size : {PixelSize{360, 270}, {640, 270}, screen}) {
        Device::Current().SetResolution(size, false);
        for (int i = 0; i < 5; i++) {
            player.Wait();
            EXPECT_TRUE(isFull()) << size.width;
            EXPECT_EQ(shown().first, first);
        }
    }
}

// Nothing moves there by itself, so hardly a picture is drawn until something does.
TEST(ListsPlayTest, WhateverChangesIsSeenUntilItStandsStill) {
    Player player("Lists", screen);
    auto look = [] {
        std::vector<float> look;
        for (const Ref<Graphic>& graphic : Scenes::FindAll<Graphic>()) {
            Vector2 place = graphic->GetTransform()->Position().Xy();
            for (float value : {place.x, place.y, graphic->Tint().r}) look.push_back(value);
        }
        return look;
    };
    // Also until everything is loaded: a mark turns meanwhile.
    auto rest = [&player] {
        std::int64_t last = 0;
        for (int i = 0; i < 60 && Time::RenderedFrame() > last + 2; i++) {
            last = Time::RenderedFrame();
            player.WaitSeconds(1);
        }
    };
    struct {
        const char* hand;
        std::string actions;
        bool isSeen = true;
    } cases[] = {
        {"none", "", false},
        {"wheel", "mouse move 420 135\nwheel 0 -3"},
        {"finger that flicks", "drag 420 100 420 200 5"},
        {"finger that pulls beyond the end", "drag 110 100 110 60 5"},
        {"key that is held", "press Down 250"},
        {"stick that is held", "stick left 0 1 250"},
        {"stick that trembles", "stick left 0.01 0 9\nwait 50\nstick left 0 0.01 9", false},
    };
    for (const auto& [hand, actions, isSeen] : cases) {
        SCOPED_TRACE(hand);
        rest();
        const std::vector<float> before = look();
        std::vector<float> shown = before;
        int pictures = 0, late = 0, latest = 0;
        Task<> play = InputPlayer::Play(actions);
        for (int frame = 0; frame < 400; frame++) {
            std::int64_t last = Time::RenderedFrame();
            player.Wait();
            if (Time::RenderedFrame() != last) {
                shown = look();
                pictures++;
            }
            late = shown == look() ? 0 : late + 1;
            latest = std::max(latest, late);
        }
        EXPECT_LE(latest, 1);
        EXPECT_EQ(look() != before, isSeen);
        EXPECT_EQ(pictures > 5, isSeen) << pictures;
    }
}

TEST(ListsPlayTest, TheShelfMovesByItselfAndWithTheTilesAroundIt) {
    Player player("Lists", screen);
    player.Wait(10);
    auto placeOf = [&](const char* content) { return player.Get<RectTransform>(content).AnchoredPosition(); };
    player.Drag("Shelf", {-40, 20});
    EXPECT_LT(placeOf("Shelf/Row/Trains").x, -20);
    EXPECT_GT(placeOf("Tiles/Viewport/Content").y, 20);
}

TEST(ListsPlayTest, OfManyTilesOnlyThoseInViewExist) {
    Player player("Lists", screen);
    player.Wait(10);
    int places = 0, tiles = 0;
    auto count = [&] {
        places = tiles = 0;
        for (const Transform* child : player.Find("Tiles/Viewport/Content")->GetTransform()->Children()) {
            if (child->GetSceneObject()->Name() != "Star") continue;
            places++;
            tiles += child->ChildCount();
        }
    };
    count();
    EXPECT_EQ(places, 100);
    EXPECT_LT(tiles, 20);
    player.Drag("Tiles", {0, 100}, 5);
    player.Wait(60);
    count();
    EXPECT_GT(tiles, 10);
    EXPECT_LT(tiles, 50);
    player.Look("ListsTiles");
}

}  // namespace
