/*
 * Shrinks small computed pictures and checks three things: that a hard edge stays hard, that a
 * gradient stays in its place, and that odd sizes work while impossible ones are refused.
 */
#include "zelk/geometry/ContentAdaptiveDonwscaling.h"

#include <gtest/gtest.h>

#include "engine/base/Errors.h"
#include "zelk/geometry/tests/MakePicture.h"

namespace Zelk {
namespace {

TEST(ContentAdaptiveDonwscalingTest, KeepsEdgesClear) {
    // A plain mean would have grey pixels along this edge.
    constexpr Color32 dark{20, 40, 60}, light{240, 220, 200};
    Ref<Texture2D> small = ContentAdaptiveDonwscaling::Downscale(
        MakePicture(60, 40, [&](int x, int y) { return 4 * x + y < 120 ? dark : light; }), 15, 10);
    const Image& result = small->Pixels();
    ASSERT_EQ(result.Width(), 15);
    for (int y = 0; y < 10; y++)
        for (int x = 0; x < 15; x++) {
            // A small pixel stands for 4 by 4 large ones, whose 4 * x + y goes from 16 * x + 4 * y
            // to 15 more. Where the small 4 * x + y is 26, that ends at 119, so the block is all
            // dark. From 30 on it is all light, and 35 leaves some room.
            Color32 pixel = result.Pixel(x, y);
            EXPECT_TRUE(std::abs(pixel.r - dark.r) < 25 || std::abs(pixel.r - light.r) < 25)
                << x << " " << y << " " << int(pixel.r);
            if (4 * x + y < 27) EXPECT_LT(pixel.r, 60) << x << " " << y;
            if (4 * x + y > 35) EXPECT_GT(pixel.r, 200) << x << " " << y;
        }
}

TEST(ContentAdaptiveDonwscalingTest, ShiftsNothing) {
    Ref<Texture2D> small = ContentAdaptiveDonwscaling::Downscale(
        MakePicture(64, 64,
                    [](int x, int y) { return Color32(std::uint8_t(4 * x), std::uint8_t(4 * y), 0); }),
        8, 8);
    const Image& result = small->Pixels();
    // Block 0 has reds from 0 to 28 with a mean of 14, block 7 from 224 to 252 with a mean of 238;
    // together 252. A shift to one side would move both the same way and change the sum.
    for (int i = 0; i < 4; i++) {
        // As far from the dark end as its counterpart from the light one.
        EXPECT_NEAR(result.Pixel(i, i).r + result.Pixel(7 - i, 7 - i).r, 252, 16) << i;
        EXPECT_NEAR(result.Pixel(i, i).g + result.Pixel(7 - i, 7 - i).g, 252, 16) << i;
    }
}

TEST(ContentAdaptiveDonwscalingTest, TakesAnySize) {
    for (auto [width, height, smallWidth, smallHeight] :
         {std::array{10, 6, 4, 3}, {7, 5, 7, 5}, {50, 1, 1, 1}, {1, 1, 1, 1}, {33, 47, 32, 5}}) {
        // Names the width in a failure, since all sizes share the lines below.
        SCOPED_TRACE(width);
        Ref<Texture2D> input = MakePicture(width, height, [](int, int) { return Color32(200, 100, 50); });
        Ref<Texture2D> small = ContentAdaptiveDonwscaling::Downscale2(input, smallWidth, smallHeight, 3);
        for (int i = 0; i < smallWidth * smallHeight; i++)
            EXPECT_EQ(small->Pixels().Pixel(i % smallWidth, i / smallWidth), Color32(200, 100, 50));
        // One more than the source has, and none at all, are both refused.
        EXPECT_THROW(ContentAdaptiveDonwscaling::Downscale(input, width + 1, 1), ArgumentOutOfRangeError);
        EXPECT_THROW(ContentAdaptiveDonwscaling::Downscale(input, 0, 1), ArgumentOutOfRangeError);
    }
}

}  // namespace
}  // namespace Zelk
