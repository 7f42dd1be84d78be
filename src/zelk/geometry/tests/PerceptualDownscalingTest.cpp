/*
 * Checks the downscaler on drawn pictures by what must survive: corner colours in their places,
 * the contrast of noise, and the mean of a regular pattern when a long picture shrinks to a line.
 * Sizes that would enlarge a side or leave it empty must throw.
 */
#include "zelk/geometry/PerceptualDownscaling.h"

#include <gtest/gtest.h>

#include "engine/base/Errors.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/geometry/tests/MakePicture.h"

namespace Zelk {
namespace {

TEST(PerceptualDownscalingTest, KeepsPlainColoursAndTheirPlaces) {
    const Color32 colors[] = {{10, 200, 90}, {90, 20, 255}, {0, 0, 0}, {255, 255, 255}};
    // The width 50 is no multiple of 8 or 17, so result pixels straddle source pixels; 50 x 30 is
    // the case without any shrinking.
    for (auto [width, height] : {std::pair(8, 6), {17, 11}, {50, 30}}) {
        Ref<Texture2D> small = PerceptualDownscaling::Downscale(
            MakePicture(50, 30, [&](int x, int y) { return colors[(x >= 25) + 2 * (y >= 15)]; }), width,
            height);
        const Image& result = small->Pixels();
        EXPECT_EQ(result.Format(), PixelFormat::Rgb8);
        // Counts as the picture's index does: i = 2 must find colors[2] at x = 0, y = height - 1.
        for (int i = 0; i < 4; i++)
            EXPECT_EQ(result.Pixel(i % 2 ? width - 1 : 0, i / 2 ? height - 1 : 0), colors[i])
                << width << " x " << height << " " << i;
    }
}

float Variance(const Image& image) {
    double sum = 0, squares = 0, count = double(image.Width()) * image.Height();
    for (int y = 0; y < image.Height(); y++)
        for (int x = 0; x < image.Width(); x++) {
            double value = image.Pixel(x, y).g;
            sum += value;
            squares += value * value;
        }
    // Mean of the squares less the square of the mean; green is enough because the noise is grey.
    return float(squares / count - sum / count * (sum / count));
}

TEST(PerceptualDownscalingTest, KeepsTheContrastOfFineDetail) {
    Xor128 random(1);
    Ref<Texture2D> picture = MakePicture(96, 96, [&](int, int) {
        auto value = std::uint8_t(64 + random.NextUInt() % 128);
        return Color32(value, value, value);
    });
    // A plain mean of nine pixels has a ninth of the variance.
    float before = Variance(picture->Pixels());
    EXPECT_GT(Variance(PerceptualDownscaling::Downscale(picture, 32, 32)->Pixels()), before * 0.4f);
}

TEST(PerceptualDownscalingTest, OfLongPicturesALineIsLeft) {
    for (auto [width, height] : {std::pair(20, 1), {1, 20}, {1, 1}}) {
        // Each result pixel covers 50 x 50 source pixels, half of them with 100 in red and half
        // with 40 in green, hence 50 and 20.
        Ref<Texture2D> small = PerceptualDownscaling::Downscale(
            MakePicture(width * 50, height * 50,
                        [](int x, int y) { return Color32(x % 2 * 100, y % 2 * 40, 7); }),
            width, height);
        for (int i = 0; i < width * height; i++)
            EXPECT_EQ(small->Pixels().Pixel(i % width, i / width), Color32(50, 20, 7));
    }
}

TEST(PerceptualDownscalingTest, RefusesWhatItCannotDo) {
    Ref<Texture2D> picture = New<Texture2D>(8, 8);
    for (auto [width, height] : {std::pair(9, 4), {4, 9}, {0, 4}, {4, 0}})
        EXPECT_THROW(PerceptualDownscaling::Downscale(picture, width, height), ArgumentOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
