#include "engine/graphics/Material.h"
#include "engine/graphics/Texture2D.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/Sprite.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/ui/images/ColorPalette.h"
#include "zelk/ui/images/UISimpleImages.h"
#include "zelk/ui/images/UIUpdater.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

constexpr Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, yellow{255, 255, 0}, white;

class ImagesTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        palette->dict.Add("Red", {Color(red), Color(blue)});
        palette->dict.Add("Green", {Color(green), Color(blue)});
        LibrarySettings::Instance()->colorPalette = palette;
    }

    /// All of a new texture, one colour for each quarter: lower left, lower right, upper left, upper right.
    static Ref<Sprite> MakeSprite(std::array<Color32, 4> colors) {
        Ref<Texture2D> texture = New<Texture2D>(2, 2);
        texture->SetPixels(colors);
        texture->SetFilter(FilterMode::Point);
        texture->Apply();
        return New<Sprite>(texture);
    }
    static Ref<Sprite> MakeSprite(Color32 color) { return MakeSprite({color, color, color, color}); }

    Ref<ColorPalette> palette = New<ColorPalette>();
};

TEST_F(ImagesTest, AVertexTellsTheShaderItsPlaceColoursAndPanel) {
    Read(R"(
UI:
  +Canvas:
  Image: {rect: bottom-left 0 0 20 100, +UISimpleSlicedImage: {palette: Green, color: "#FF800080"}}
)");
    auto& image = Get<UISimpleSlicedImage>("Image");
    image.SetSprite(MakeSprite(white));
    Step();
    const std::vector<UiVertex>& vertices = image.DrawnMesh().Vertices();
    ASSERT_EQ(vertices.size(), 16u);
    // The corners take half of the width; their inner sides show the middle of the sprite.
    const UiVertex& inner = vertices[5];
    EXPECT_EQ(inner.position, (Vector3{10, 10, 0}));
    EXPECT_EQ(inner.color, (Color32{255, 128, 0, 128}));
    EXPECT_EQ(inner.uv0, (Vector4{256 * 4096 + 256, 256 * 4096 + 51, 0, 0}));
    // 100 of 1024 units long, and 20 / 100 / 4. Green is the second set.
    EXPECT_EQ(inner.uv1, (Vector4{50 * 4096 + 25, float(2 * 4096 + image.PanelIndex()), 0, 0}));
    EXPECT_EQ(image.DrawnMesh().Indices().size(), 54u);
    image.SetFillCenter(false);
    image.SetCornerSize(-5);
    Step();
    EXPECT_EQ(image.DrawnMesh().Indices().size(), 48u);
    EXPECT_EQ(vertices[5].position, (Vector3{0, 0, 0}));
}

TEST_F(ImagesTest, SpritePaletteAndColourShowAtOnceOnEveryImage) {
    Read(R"(
UI:
  +Canvas:
  each: {+CanvasGroup: }
  Flat: {rect: bottom-left 0 0 10 10, +UISimpleFlatImage: }
  Sliced: {rect: bottom-left 10 0 10 10, +UISimpleSlicedImage: }
  Gradient: {rect: bottom-left 20 0 10 10, +UISimpleGradientFlatImage: }
  ExFlat: {rect: bottom-left 30 0 10 10, +ImageEx: }
  ExSprite: {rect: bottom-left 40 0 10 10, +ImageEx: {kind: Sprite}}
  ExSpliced: {rect: bottom-left 50 0 10 10, +ImageEx: {kind: Spliced}}
)");
    auto expect = [](const char* what, Color32 color) {
        for (int i = 0; i < 6; i++)
            for (Vector2 corner : {Vector2{1, 1}, {8, 8}})
                EXPECT_EQ(Shown(10 * i + int(corner.x), int(corner.y)), color) << what << " " << i;
    };
    auto images = Find("Flat")
                      ->GetTransform()
                      ->Parent()
                      ->GetSceneObject()
                      ->GetComponentsInChildren<UISimpleImageBase>();
    ASSERT_EQ(images.size(), 6u);
    auto all = [&](auto change) {
        for (const auto& image : images) change(*image);
        Step();
    };
    Step();
    expect("without anything", white);
    Ref<Sprite> first = MakeSprite(yellow), second = MakeSprite({200, 255, 255});
    all([&](UISimpleImageBase& image) { image.SetSprite(first); });
    expect("a sprite", yellow);
    all([&](UISimpleImageBase& image) { image.SetSprite(second); });
    expect("another sprite", {200, 255, 255});
    all([&](UISimpleImageBase& image) { image.SetSprite(nullptr); });
    expect("no sprite", white);
    all([&](UISimpleImageBase& image) { image.SetPalette("Green"); });
    StepSeconds(0.2);
    expect("a colour set", green);
    palette->dict.Add("Green", {Color(yellow), Color()});
    palette->MarkChanged();
    Step();
    expect("another palette", yellow);
    all([&](UISimpleImageBase& image) { image.SetColor(Color(red)); });
    expect("a colour", red);
}

TEST_F(ImagesTest, ACornerShowsAQuarterOfTheSprite) {
    Read("UI: {+Canvas: , Image: {rect: bottom-left 0 0 40 30, +UISimpleSlicedImage: {cornerSize: 10}}}");
    Get<UISimpleSlicedImage>("Image").SetSprite(MakeSprite({red, green, blue, yellow}));
    Step();
    for (int x : {1, 8})
        for (int y : {1, 8}) EXPECT_EQ(Shown(x, y), red);
    EXPECT_EQ(Shown(32, 1), green);
    EXPECT_EQ(Shown(1, 22), blue);
    EXPECT_EQ(Shown(38, 28), yellow);
}

TEST_F(ImagesTest, MarginsThatWereCutOffASpriteStayFree) {
    Read("UI: {+Canvas: , Box: {rect: bottom-left 0 0 40 40, Image: {rect: fill, +UISimpleFlatImage: }}}");
    Ref<Sprite> sprite = MakeSprite(red);
    sprite->SetPadding({2, 0, 0, 2});
    Get<UISimpleFlatImage>("Box/Image").SetSprite(sprite);
    Step();
    EXPECT_EQ(Shown(30, 10), red);
    EXPECT_NE(Shown(10, 10), red);
    EXPECT_NE(Shown(30, 30), red);
}

TEST_F(ImagesTest, GradientsAreMultiplied) {
    Read(R"(
UI:
  +Canvas:
  Image:
    rect: bottom-left 0 0 101 101
    +UISimpleGradientFlatImage:
      vertical: {colorKeys: [{color: "#FF0000", time: 0.2}, {color: "#FFFF00", time: 0.6}]}
      horizon: {colorKeys: [{color: "#FFFFFF", time: 0}, {color: "#000000", time: 1}]}
)");
    Step();
    EXPECT_EQ(Get<Graphic>("Image").DrawnMesh().VertexCount(), 8);
    EXPECT_NEAR(Shown(0, 0).r, 255, 3);
    EXPECT_NEAR(Shown(0, 40).g, 128, 3);
    EXPECT_NEAR(Shown(0, 100).g, 255, 3);
    EXPECT_NEAR(Shown(50, 100).g, 128, 3);
    EXPECT_NEAR(Shown(50, 0).r, 128, 3);
}

TEST_F(ImagesTest, FiveHundredImagesAreOneDrawAndThoseWithoutAPanelLookTheSame) {
    Read("UI: {+Canvas: , List: {rect: fill}}");
    Ref<Sprite> sprite = MakeSprite(white);
    std::vector<Ref<UISimpleFlatImage>> images;
    for (int i = 0; i < 520; i++) {
        images.push_back(
            SceneObject::CreateRect("Cell", Find("List")->GetTransform())->AddComponent<UISimpleFlatImage>());
        auto& rect = static_cast<RectTransform&>(*images.back()->GetTransform());
        rect.SetSizeDelta({4, 4});
        rect.SetAnchoredPosition({float(i % 40) * 4 - 80, float(i / 40) * 4 - 40});
        images.back()->SetSprite(sprite);
        images.back()->SetPalette(i % 2 ? "Red" : "Green");
    }
    Step();
    EXPECT_EQ(GraphicsDevice::Statistics().draws, 1);
    EXPECT_EQ(GraphicsDevice::Statistics().triangles, 2 * 520);
    EXPECT_GT(images[500]->PanelIndex(), 0);
    EXPECT_EQ(images[519]->PanelIndex(), 0);
    Vector2 last = images[519]->ScreenArea().Center();
    EXPECT_EQ(Shown(int(last.x), int(last.y)), red);

    // A panel that becomes free serves the next image.
    int free = images[7]->PanelIndex();
    images[7]->SetEnabled(false);
    images[519]->SetEnabled(false);
    images[519]->SetEnabled(true);
    EXPECT_EQ(images[519]->PanelIndex(), free);
}

TEST_F(ImagesTest, APictureOfItsOwnHasTheShapeOfTheSprite) {
    Read(R"(
UI: {+Canvas: , A: {rect: bottom-left 0 0 20 20, +UISimpleFlatImage: }, B: {rect: bottom-left 20 0 20 20, +UISimpleFlatImage: }}
)");
    auto& image = Get<UISimpleFlatImage>("A");
    image.SetSprite(MakeSprite({white, Color32(0, 0, 0, 0), white, white}));
    image.RequireImageMaterial()->SetTexture("_ImageTex", MakeSprite({red, red, green, green})->GetTexture());
    Step();
    EXPECT_EQ(Shown(5, 5), red);
    EXPECT_EQ(Shown(5, 15), green);
    EXPECT_NE(Shown(15, 5), red);
    EXPECT_EQ(Shown(25, 5), white);
    EXPECT_EQ(image.RequireImageMaterial(), image.GetMaterial());
}

TEST_F(ImagesTest, ThePaletteIsATexture) {
    EXPECT_EQ(palette->NameToIndex("Green"), 1);
    EXPECT_EQ(palette->NameToIndexF("Green"), 1 / 255.f);
    EXPECT_EQ(palette->NameToIndexF("Blue"), 1);
    EXPECT_EQ(ColorPaletteSelector{"Green"}.GetPaletteIndex(), 1);
    EXPECT_EQ((*palette)[5].subColor, Color());
    for (int i = 2; i < 300; i++) palette->dict.Add(std::to_string(i), {Color(yellow), Color(green)});
    Ref<Texture2D> texture = palette->CreateTexture();
    struct {
        int x, y;
        Color32 color;
    } cases[] = {{0, 0, red},     {0, 1, blue},           {1, 0, green},       {252, 0, yellow},
                 {252, 1, green}, {253, 0, {0, 0, 0, 0}}, {254, 1, {0, 0, 0}}, {255, 0, white}};
    for (const auto& [x, y, color] : cases) EXPECT_EQ(texture->Pixels().Pixel(x, y), color) << x << ", " << y;
}

}  // namespace
}  // namespace Zelk
