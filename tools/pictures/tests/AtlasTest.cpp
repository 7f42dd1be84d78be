/*
 * Packs small pictures of one colour into atlases and compares the finished pixels and each
 * sprite's "area" and "padding" with what the pictures held. Make paints the inputs, Pack lays
 * them out, and AreaOf turns a sprite's words back into a Rect, so both the image and the text
 * that goes with it are tested. The ASSERT checks guard what follows them and end their test at
 * the first failure; the EXPECT checks let it run on.
 */
#include "Atlas.h"

#include <gmock/gmock.h>

#include "engine/math/Shapes.h"
#include "engine/ui/Sides.h"

namespace PictureTool {
namespace {

/// Of one colour, with free margins.
Picture Make(const std::string& name, int width, int height, Color32 color, int margin = 0) {
    Picture picture{name, Image(width, height)};
    for (int y = margin; y < height - margin; y++)
        for (int x = margin; x < width - margin; x++) picture.image.SetPixel(x, y, color);
    return picture;
}

Rect AreaOf(const Data& words) {
    const std::vector<Data>& area = words.Get("area").Items();
    return {float(area[0].AsNumber()), float(area[1].AsNumber()), float(area[2].AsNumber()),
            float(area[3].AsNumber())};
}

TEST(Atlas, EachPictureKeepsItsPixelsAndANeighbourhoodOfItsOwn) {
    std::vector<Picture> pictures;
    // Widths run from 5 to 27 and heights from 4 to 22. No colour comes twice, so a pixel taken
    // from a neighbour shows up as a wrong one.
    for (int i = 0; i < 60; i++)
        pictures.push_back(Make("P" + std::to_string(i), 5 + i * 7 % 23, 4 + i * 5 % 19,
                                {std::uint8_t(i * 4), std::uint8_t(255 - i), 9}));
    std::vector<Atlas> atlases = Pack(pictures, 64);
    EXPECT_GT(atlases.size(), 1u);
    std::size_t found = 0;
    for (std::size_t number = 0; number < atlases.size(); number++)
        for (const Atlas::Entry& sprite : atlases[number].sprites) {
            found++;
            SCOPED_TRACE(sprite.name);
            EXPECT_EQ(sprite.words.Get("picture").AsText(), "Atlas" + std::to_string(number));
            // Sprites may come in another order than the pictures, so the number in the name leads
            // back: "P17" is pictures[17].
            const Image& original = pictures[std::stoul(sprite.name.substr(1))].image;
            Rect area = AreaOf(sprite.words);
            ASSERT_EQ(area.Size(), (Vector2{float(original.Width()), float(original.Height())}));
            // Without margins a picture is of one colour throughout, so its first pixel stands for
            // all. Two more pixels on each side must have that colour too, or smoothing at an edge
            // would mix in a neighbour.
            for (int y = -2; y < original.Height() + 2; y++)
                for (int x = -2; x < original.Width() + 2; x++)
                    ASSERT_EQ(atlases[number].image.Pixel(int(area.x) + x, int(area.y) + y),
                              original.Pixel(0, 0));
        }
    EXPECT_EQ(found, pictures.size());
}

TEST(Atlas, PicturesBeginAndEndWhereVerticesCanSayIt) {
    std::vector<Picture> pictures;
    for (int i = 0; i < 40; i++)
        pictures.push_back(Make("P" + std::to_string(i), 40 + i * 7 % 23, 50 + i * 5 % 19, {9, 9, 9}, 3));
    Atlas atlas = Pack(pictures).at(0);
    // Edges are counted in 512ths of the atlas. If it were 1024 wide, a pixel would be half a
    // step, and edges could lie at even pixels only.
    float stepsX = 512.f / float(atlas.image.Width()), stepsY = 512.f / float(atlas.image.Height());
    for (const Atlas::Entry& sprite : atlas.sprites) {
        Rect area = AreaOf(sprite.words);
        for (float step : {area.x * stepsX, (area.x + area.width) * stepsX, area.y * stepsY,
                           (area.y + area.height) * stepsY})
            EXPECT_EQ(step, std::round(step)) << sprite.name;
    }
}

TEST(Atlas, FreeMarginsAreCutOffExceptOfBorderedPictures) {
    Picture plain = Make("Plain", 20, 10, {255, 0, 0}, 3), bordered = plain;
    bordered.name = "Bordered";
    bordered.words.Add("border", Data::Text("4"));
    Atlas atlas = Pack({plain, bordered}).at(0);
    ASSERT_EQ(atlas.sprites[0].name, "Bordered");
    EXPECT_EQ(AreaOf(atlas.sprites[0].words).Size(), (Vector2{20, 10}));
    EXPECT_EQ(atlas.sprites[0].words.Get("border").AsText(), "4");
    Rect area = AreaOf(atlas.sprites[1].words);
    // The coloured part is 14 by 4, and one free pixel stays on each side of it. The other two of
    // the three are expected as padding: 2 + 16 + 2 = 20.
    EXPECT_EQ(area.Size(), (Vector2{16, 6}));
    Sides padding;
    ReadPlain(padding, atlas.sprites[1].words.Get("padding"));
    EXPECT_EQ(padding, (Sides{2, 2, 2, 2}));
    // What shows nothing has the colour of the outline, as far as small pictures are mixed with it.
    for (int distance : {1, 10})
        EXPECT_EQ(atlas.image.Pixel(int(area.Max().x) - 2 + distance, int(area.y) + 3),
                  Color32(255, 0, 0, 0));
}

}  // namespace
}  // namespace PictureTool
