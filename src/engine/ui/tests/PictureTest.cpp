/*
 * Checks the meshes that pictures make of sprites, the number of draws a canvas needs, and the
 * loading of sprites from an image with a description beside it. PictureTest turns drawn vertices
 * back into rectangles in units and sprite pixels, so that shapes can be compared as plain
 * numbers. SpriteTest writes real files into a temporary folder and points the assets there.
 * Between two descriptions it drops its sprites and sweeps, so that none made from the earlier
 * text is held on to.
 */
#include "engine/ui/Picture.h"

#include <filesystem>
#include <fstream>
#include <random>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/SpriteRenderer.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;

/// Pictures of a sprite of 20 x 10 pixels with a border of 2, in a rectangle of 40 x 30 units.
class PictureTest : public UiTest {
protected:
    /// Position and texture coordinates, in pixels of the sprite, of the lower left and upper right corner.
    struct Quad {
        Rect area;
        Rect pixels;
        bool operator==(const Quad&) const = default;
        // Lets a failed comparison print the numbers.
        friend std::ostream& operator<<(std::ostream& out, const Quad& quad) {
            for (const Rect& each : {quad.area, quad.pixels})
                out << "{" << each.x << ", " << each.y << ", " << each.width << ", " << each.height << "} ";
            return out;
        }
    };

    // The members are YAML in braces, pasted in as those of the Picture component. The sprite is
    // set afterwards, so changes a test makes to it beforehand take effect.
    std::vector<Quad> QuadsOf(const std::string& members) {
        Read("UI: {+Canvas: , Picture: {rect: bottom-left 0 0 40 30, +Picture: " + members + "}}");
        Picture& picture = Get<Picture>("Picture");
        picture.SetSprite(sprite);
        Step();
        // Rounds to hundredths, since the quads are compared for exact equality.
        auto round = [](float value) { return std::round(value * 100) / 100; };
        std::vector<Quad> quads;
        const std::vector<UiVertex>& vertices = picture.DrawnMesh().Vertices();
        // Four vertices make a quad; the first is its lower left corner and the third its upper
        // right one.
        for (std::size_t i = 0; i + 3 < vertices.size(); i += 4) {
            const UiVertex &low = vertices[i], &high = vertices[i + 2];
            // Texture coordinates run from 0 to 1, so they are multiplied by the sprite's 20 x 10
            // pixels: 0.1 across becomes 2 pixels.
            quads.push_back(
                {{round(low.position.x), round(low.position.y), round(high.position.x - low.position.x),
                  round(high.position.y - low.position.y)},
                 {round(low.uv0.x * 20), round(low.uv0.y * 10), round((high.uv0.x - low.uv0.x) * 20),
                  round((high.uv0.y - low.uv0.y) * 10)}});
        }
        // Find takes the first match below a root called "UI", so a canvas left over would be
        // found again by the next call in the same test.
        DestroyNow(Scenes::Active()->Roots()[0]);
        return quads;
    }

    Ref<Sprite> sprite = New<Sprite>(New<Texture2D>(20, 10), Rect{0, 0, 20, 10}, Sides{2, 2, 2, 2});
};

TEST_F(PictureTest, EachModeHasItsShape) {
    EXPECT_THAT(QuadsOf("{}"), ElementsAre(Quad{{0, 0, 40, 30}, {0, 0, 20, 10}}));
    // Twice as wide as high, the sprite needs only 20 of the 30 units of height at a width of 40.
    EXPECT_THAT(QuadsOf("{keepsAspect: true}"), ElementsAre(Quad{{0, 0, 40, 20}, {0, 0, 20, 10}}));

    std::vector<Quad> sliced = QuadsOf("{mode: Sliced}");
    ASSERT_EQ(sliced.size(), 9u);
    EXPECT_EQ(sliced[0], (Quad{{0, 0, 2, 2}, {0, 0, 2, 2}}));
    // The quads go row by row from the lower left, so this is the middle: 40 - 2 - 2 = 36 wide and
    // 30 - 2 - 2 = 26 high.
    EXPECT_EQ(sliced[4], (Quad{{2, 2, 36, 26}, {2, 2, 16, 6}}));
    EXPECT_EQ(sliced[8], (Quad{{38, 28, 2, 2}, {18, 8, 2, 2}}));
}

TEST_F(PictureTest, BordersThatDoNotFitShrink) {
    // Left and right borders of 30 and 10 just fill the width of 40, so neither has to shrink.
    sprite->SetBorder({30, 0, 10, 0});
    std::vector<Quad> quads = QuadsOf("{mode: Sliced}");
    EXPECT_EQ(quads[0].area, (Rect{0, 0, 30, 30}));
    sprite->SetBorder({2, 2, 2, 2});
    // A border of 2 pixels is now 2 / 0.05 = 40 units wide. Two of them do not fit into 40 x 30,
    // so each shrinks to half, 20 and 15, and no middle is left: four corners remain.
    sprite->SetPixelsPerUnit(0.05f);
    quads = QuadsOf("{mode: Sliced}");
    ASSERT_EQ(quads.size(), 4u);
    EXPECT_EQ(quads[3].area, (Rect{20, 15, 20, 15}));
}

TEST_F(PictureTest, PaddingIsLeftFree) {
    // With 20 empty pixels on its right the sprite counts as 40 wide, so its own 20 pixels get the
    // left half of the rectangle.
    sprite->SetPadding({0, 0, 20, 0});
    EXPECT_THAT(QuadsOf("{}"), ElementsAre(Quad{{0, 0, 20, 30}, {0, 0, 20, 10}}));
}

TEST_F(PictureTest, PicturesShareDrawsUnlessTheirTexturesDiffer) {
    Read(R"(
UI:
  +Canvas:
  A: {rect: fill, +Plate: }
  B: {rect: fill, +Picture: }
  C: {rect: fill, +Text: {text: はい}}
  D: {rect: fill, +Picture: }
  E: {rect: bottom-left 0 0 10 10, +RawImage: }
)");
    int draws = 0;
    Subscription heard = Graphics::OnExecute().Subscribe([&](const CommandBuffer* commands) {
        if (commands->Name() != "Overlay") return;
        // Starts anew with each overlay, so the number is that of the last frame.
        draws = 0;
        for (const Command& command : commands->List())
            draws += std::holds_alternative<Commands::DrawMesh>(command);
    });
    Get<Picture>("B").SetSprite(sprite);
    // Another area of the same texture, which does not need a draw of its own.
    Get<Picture>("D").SetSprite(New<Sprite>(sprite->GetTexture(), Rect{0, 0, 5, 5}));
    Step();
    EXPECT_EQ(draws, 1);
    EXPECT_EQ(Shown(5, 5), (Color32{255, 255, 255}));  // Without the others' texture, which is black.
    // A second texture among the graphics cannot share the draw.
    Get<RawImage>("E").SetTexture(New<Texture2D>(1, 1));
    Step();
    EXPECT_EQ(draws, 2);
}

class SpriteTest : public UiTest {
protected:
    SpriteTest() {
        std::filesystem::create_directories(folder / "pictures");
        Image(40, 20).SavePng((folder / "pictures/Icons.png").string());
        Assets::SetFolders({folder.string()});
    }
    ~SpriteTest() override { std::filesystem::remove_all(folder); }
    void Describe(std::string_view text) {
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete before the folders are set again.
        std::ofstream(folder / "pictures/Icons.sprite.yaml") << text;
        Assets::SetFolders({folder.string()});
    }

    // The random number keeps runs at the same time out of each other's folder.
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("sprites" + std::to_string(std::random_device()()));
};

TEST_F(SpriteTest, AFileBesideThePictureSaysMore) {
    Ref<Sprite> whole = Assets::TryLoad<Sprite>("Icons");
    EXPECT_EQ(whole->Size(), (Vector2{40, 20}));
    EXPECT_EQ(whole->Border(), Sides());
    whole = nullptr;
    SweepObjects();

    // One number for the border counts for all four sides. Star names no pivot and takes over that
    // of the whole.
    Describe("border: 3\npivot: [0, 1]\nparts: {Star: {area: [10, 0, 20, 20], border: [1, 2, 3, 4]}}");
    whole = Assets::TryLoad<Sprite>("Icons");
    Ref<Sprite> star = Assets::TryLoad<Sprite>("Icons@Star");
    EXPECT_EQ(whole->Border(), (Sides{3, 3, 3, 3}));
    EXPECT_EQ(star->GetTexture(), whole->GetTexture());
    // Parts of the image of 40 x 20: 10 / 40, 0, 20 / 40 and 20 / 20.
    EXPECT_EQ(star->Coordinates(), (Rect{0.25f, 0, 0.5f, 1}));
    EXPECT_EQ(star->Border(), (Sides{1, 2, 3, 4}));
    EXPECT_EQ(star->Pivot(), (Vector2{0, 1}));

    whole = star = nullptr;
    SweepObjects();
    Describe(
        "picture: Icons\narea: [4, 0, 20, 10]\npivot: [0.5, 0]\npixelsPerUnit: 10\npadding: [0, 0, 20, 0]");
    Ref<SceneObject> figure = SceneObject::Create("Figure");
    figure->AddComponent<SpriteRenderer>()->SetSprite(Assets::TryLoad<Sprite>("Icons"));
    Bounds bounds = figure->GetComponent<SpriteRenderer>().WorldBounds();
    // With its padding the sprite has 40 x 10 pixels, 4 x 1 units at 10 pixels each. The pivot in
    // the middle of the lower edge puts that from -2 to 2, and the right half is padding.
    EXPECT_EQ(bounds.Min(), (Vector3{-2, 0, 0}));
    EXPECT_EQ(bounds.Max(), (Vector3{0, 1, 0}));
    DestroyNow(figure);
    SweepObjects();
    Describe("parts: {Star: {area: [10, 0, 20, 20]}}");

    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    EXPECT_FALSE(Assets::TryLoad<Sprite>("Icons@Moon"));
    EXPECT_THAT(logged, testing::HasSubstr("there is no part 'Moon'"));
}

}  // namespace
}  // namespace Engine
