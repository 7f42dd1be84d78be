#include "engine/graphics/Image.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

Image Gradient(PixelFormat format, int width = 40, int height = 24) {
    Image image(width, height, format);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            image.SetPixel(x, y, {std::uint8_t(x * 6), std::uint8_t(y * 10), 90, std::uint8_t(255 - x)});
    return image;
}

std::string ReasonFor(std::span<const std::byte> file) {
    try {
        Image::Decode(file, "picture");
        return "no error";
    } catch (const FormatError& error) {
        return error.what();
    }
}

TEST(Image, PngKeepsEveryPixelAndItsAlpha) {
    for (PixelFormat format : {PixelFormat::Rgba8, PixelFormat::Rgb8}) {
        Image image = Gradient(format);
        Image back = Image::Decode(image.EncodePng(), "x");
        EXPECT_EQ(back.Format(), format);
        EXPECT_THAT(back.Bytes(), testing::ElementsAreArray(image.Bytes()));
    }
}

TEST(Image, ColorsOfSixteenBitsStayAsTheyAre) {
    // One pixel, 0x4000 0x8000 0xC000, as most programs write it: without a word on its encoding.
    constexpr unsigned char file[] = {137, 80,  78,  71, 13, 10, 26,  10, 0,   0,  0,  13,  73, 72,  68,
                                      82,  0,   0,   0,  1,  0,  0,   0,  1,   16, 2,  0,   0,  0,   192,
                                      231, 143, 157, 0,  0,  0,  18,  73, 68,  65, 84, 120, 1,  1,   7,
                                      0,   248, 255, 0,  64, 0,  128, 0,  192, 0,  5,  7,   1,  129, 186,
                                      135, 180, 164, 0,  0,  0,  0,   73, 69,  78, 68, 174, 66, 96,  130};
    EXPECT_EQ(Image::Decode(std::as_bytes(std::span(file)), "x").Pixel(0, 0), Color32(64, 128, 191));
}

TEST(Image, JpgStaysClose) {
    Image image = Gradient(PixelFormat::Rgba8);
    Image back = Image::Decode(image.EncodeJpg(95), "x");
    ASSERT_EQ(back.Width(), 40);
    for (int y = 0; y < 24; y += 5)
        for (int x = 0; x < 40; x += 7) {
            EXPECT_NEAR(back.Pixel(x, y).r, image.Pixel(x, y).r, 8);
            EXPECT_NEAR(back.Pixel(x, y).g, image.Pixel(x, y).g, 8);
        }
}

TEST(Image, DamagedFilesAreRefusedWithAReason) {
    std::vector<std::byte> png = Gradient(PixelFormat::Rgba8).EncodePng();
    std::vector<std::byte> jpg = Gradient(PixelFormat::Rgb8).EncodeJpg();
    std::vector<std::byte> cutPng(png.begin(), png.begin() + png.size() / 2);
    std::vector<std::byte> cutJpg(jpg.begin(), jpg.begin() + jpg.size() / 2);
    std::vector<std::byte> text(200, std::byte('a'));
    auto withSides = [&](int byte) {
        std::vector<std::byte> claiming = jpg;
        for (std::size_t i = 0; i + 9 < jpg.size(); i++)
            if (jpg[i] == std::byte(0xff) && jpg[i + 1] == std::byte(0xc0))
                std::fill_n(claiming.begin() + i + 5, 4, std::byte(byte));
        return claiming;
    };

    EXPECT_THAT(ReasonFor({}), testing::StartsWith("picture: is neither"));
    EXPECT_THAT(ReasonFor(text), testing::StartsWith("picture: is neither"));
    EXPECT_THAT(ReasonFor(cutPng), testing::StartsWith("picture: is damaged: "));
    EXPECT_THAT(ReasonFor(cutJpg), testing::StartsWith("picture: is damaged: "));
    EXPECT_EQ(ReasonFor(withSides(0x2f)), "picture: is too large: 12079 x 12079");
    EXPECT_EQ(ReasonFor(withSides(0x1f)), "picture: claims 7967 x 7967 pixels and has too little data");
}

/// Sanitizers watch: any byte may be wrong, and the file may end anywhere.
TEST(Image, NoDamageDoesHarm) {
    for (const std::vector<std::byte>& file :
         {Gradient(PixelFormat::Rgba8, 9, 7).EncodePng(), Gradient(PixelFormat::Rgb8, 9, 7).EncodeJpg()}) {
        unsigned random = 1;
        auto next = [&](std::size_t limit) {
            return (random = random * 1664525 + 1013904223) / 65536 % limit;
        };
        for (int i = 0; i < 3000; i++) {
            std::vector<std::byte> damaged = file;
            for (int changes = 0; changes <= i % 4; changes++)
                damaged[next(file.size())] = std::byte(next(256));
            if (i % 3 == 0) damaged.resize(next(file.size()));
            ReasonFor(damaged);
        }
    }
}

TEST(Image, PutLeavesOutWhatDoesNotFit) {
    Image image(4, 4, PixelFormat::Rgba8);
    Image part(3, 3, PixelFormat::Rgb8);
    part.SetPixel(0, 0, {1, 2, 3});
    part.SetPixel(2, 2, {4, 5, 6});
    image.Put(part, 3, 3);
    image.Put(part, -2, -2);
    image.Put(part, 9, 0);
    EXPECT_EQ(image.Pixel(3, 3), Color32(1, 2, 3));
    EXPECT_EQ(image.Pixel(0, 0), Color32(4, 5, 6));
    EXPECT_EQ(image.Pixel(1, 1), Color32(0, 0, 0, 0));
    EXPECT_THROW(image.Pixel(4, 0), ArgumentOutOfRangeError);
    EXPECT_THROW(Image(1 << 20, 1 << 20), ArgumentOutOfRangeError);
}

}  // namespace
}  // namespace Engine
