#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Player.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/RectTransform.h"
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
