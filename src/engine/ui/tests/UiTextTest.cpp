#include "engine/ui/Text.h"

#include "engine/base/Log.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

class UiTextTest : public UiTest {
protected:
    static std::size_t Letters(std::string_view path) {
        return Get<Text>(path).DrawnMesh().Vertices().size() / 4;
    }
};

TEST_F(UiTextTest, LettersAppearOneByOne) {
    Read("UI: {+Canvas: , Label: {rect: fill, +Text: {text: Toy train, maxVisibleCharacters: 5}}}");
    Step();
    EXPECT_EQ(Letters("Label"), 4u);  // A blank has no letter.
    Text& text = Get<Text>("Label");
    text.SetMaxVisibleCharacters(-1);
    Step();
    EXPECT_EQ(Letters("Label"), 8u);
    text.SetMaxVisibleCharacters(0);
    Step();
    EXPECT_EQ(Letters("Label"), 0u);
}

TEST_F(UiTextTest, OutlinesAndShadowsLieBelowAllLetters) {
    SetScreen(200, 100);
    Read(R"(
UI:
  +Canvas:
  Label:
    rect: fill
    +Text: {text: 田田, color: "#FF0000", style: {size: 90, outlineWidth: 0.1, outlineColor: "#00FF00", shadowColor: "#0000FF"}}
)");
    Step();
    EXPECT_EQ(Letters("Label"), 6u);
    EXPECT_EQ(Get<Text>("Label").DrawnMesh().Vertices().back().color, (Color32{255, 0, 0}));
    bool hasRed = false, hasGreen = false;
    Image picture = Graphics::ReadFrame();
    for (int x = 0; x < 200; x++) {
        hasRed |= picture.Pixel(x, 50) == Color32{255, 0, 0};
        hasGreen |= picture.Pixel(x, 50) == Color32{0, 255, 0};
    }
    EXPECT_TRUE(hasRed);
    EXPECT_TRUE(hasGreen);
}

TEST_F(UiTextTest, ObjectsAreLabelledInSceneFiles) {
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    Read(R"(
UI:
  +Canvas:
  Own: {+Text: , text: もどる}
  Below: {rect: fill, text: Go, Plate: {rect: fill, Label: {+Text: }}}
  None: {rect: fill, text: Nobody}
)");
    EXPECT_EQ(Get<Text>("Own").GetText(), "もどる");
    EXPECT_EQ(Get<Text>("Below/Plate/Label").GetText(), "Go");
    EXPECT_THAT(logged, testing::HasSubstr("test.yaml:6: 'None' has no text to write on"));
}

TEST_F(UiTextTest, OtherTextsAreMeasuredWithoutBeingShown) {
    Read("UI: {+Canvas: , Label: {rect: bottom-left 0 0 30 100, +Text: {text: はい, style: {size: 10}}}}");
    Step();
    Text& text = Get<Text>("Label");
    TextLayout layout = text.LayoutOf("いろはにほへと\nち");
    EXPECT_EQ(layout.lines.size(), 4u);
    EXPECT_EQ(layout.characters[7].line, 2);  // The line feed.
    EXPECT_EQ(text.GetLayout().characters.size(), 2u);
    EXPECT_NEAR(text.PreferredSize({1000, 1000}).x, 20, 0.1f);
    EXPECT_NEAR(text.Wish(Axis::Horizontal).preferred, 20, 0.1f);
}

}  // namespace
}  // namespace Engine
