/*
 * Checks the letters that a Text builds, by the number and colours of their quads, and what is
 * seen of them on the screen. It covers outlines and shadows, colour tags, long texts that scroll,
 * scaling, materials of one's own, labels given in scene files and the measuring of texts that are
 * not shown. The tests read a scene, step a frame and then look at DrawnMesh or at pixels, since
 * the mesh follows a change only with the next frame.
 */
#include "engine/ui/Text.h"

#include <set>

#include "engine/base/Log.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

/// Leaves as little of a mesh as effects do that cut it to pieces.
class Strip : public Component, public MeshModifier {
public:
    static const Type<Strip> type;
    void ModifyMesh(MeshBuffer& mesh) override {
        for (UiVertex& vertex : mesh.Vertices()) {
            // Starts from a fresh vertex, so colour and the other channels fall back to their
            // defaults; only the position and two numbers of uv0 survive.
            UiVertex stripped;
            stripped.position = vertex.position;
            stripped.uv0 = {vertex.uv0.x, vertex.uv0.y, 0, 0};
            vertex = stripped;
        }
    }
};
const Type<Strip> Strip::type{"TestStrip", Component::type};

class UiTextTest : public UiTest {
protected:
    static std::size_t Letters(std::string_view path) {
        // Counts quads of four vertices. A letter with an outline or shadow has several, so this
        // can exceed the number of characters.
        return Get<Text>(path).DrawnMesh().Vertices().size() / 4;
    }
};

TEST_F(UiTextTest, LettersAppearOneByOne) {
    Read("UI: {+Canvas: , Label: {rect: fill, +Text: {text: Toy train, maxVisibleCharacters: 5}}}");
    Step();
    EXPECT_EQ(Letters("Label"), 4u);  // A blank has no letter.
    Text& text = Get<Text>("Label");
    // A negative number shows the whole text, all eight letters.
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
    +Text: {text: 田田, color: "#FF0000", style: {size: 60, vertical: Middle, outlineWidth: 0.1, outlineColor: "#00FF00", shadowColor: "#0000FF"}}
)");
    Step();
    // Two letters in three layers: shadow, outline and face.
    EXPECT_EQ(Letters("Label"), 6u);
    // What comes later in the mesh is drawn over what comes before, so the faces have to be last.
    EXPECT_EQ(Get<Text>("Label").DrawnMesh().Vertices().back().color, (Color32{255, 0, 0}));
    bool hasRed = false, hasGreen = false;
    Image picture = Graphics::ReadFrame();
    // Looks along a row through the middle of the letters, as their exact places do not matter
    // here.
    for (int x = 0; x < 200; x++) {
        hasRed |= picture.Pixel(x, 50) == Color32{255, 0, 0};
        hasGreen |= picture.Pixel(x, 50) == Color32{0, 255, 0};
    }
    EXPECT_TRUE(hasRed);
    EXPECT_TRUE(hasGreen);
}

TEST_F(UiTextTest, TagsShowTheirOwnColour) {
    Read("UI: {+Canvas: , Label: {rect: fill, +Text: {text: 田<color=red>田, color: \"#0000FF80\"}}}");
    Step();
    const std::vector<UiVertex>& vertices = Get<Text>("Label").DrawnMesh().Vertices();
    EXPECT_EQ(vertices.front().color, (Color32{0, 0, 255, 128}));
    // The tag replaces the colour, but the alpha of the text, 128, stays.
    EXPECT_EQ(vertices.back().color, (Color32{255, 0, 0, 128}));
}

TEST_F(UiTextTest, TheWidestOutlineHasNoCorners) {
    SetScreen(200, 200);
    Read(R"(
UI:
  +Canvas:
  Label: {rect: fill, +Text: {text: の, style: {size: 100, horizontal: Center, vertical: Middle, outlineWidth: 0.3, outlineColor: "#00FF00"}}}
)");
    Step();
    // Begin at the far ends, so that the first vertex already moves them.
    Vector2 min{200, 200}, max;
    for (const UiVertex& vertex : Get<Text>("Label").DrawnMesh().Vertices()) {
        // Vertices count from the middle of the rectangle, which fills the screen of 200 x 200;
        // adding 100 turns them into pixels.
        Vector2 place = vertex.position.Xy() + Vector2{100, 100};
        min = {std::min(min.x, place.x), std::min(min.y, place.y)};
        max = {std::max(max.x, place.x), std::max(max.y, place.y)};
    }
    Color32 background = Shown(199, 0);
    // One pixel inside each corner of the mesh there must be nothing, or the outline would be cut
    // off square.
    for (float x : {min.x + 1, max.x - 1})
        for (float y : {min.y + 1, max.y - 1}) EXPECT_EQ(Shown(int(x), int(y)), background);
    // Halfway up the left side the outline does come close to the edge of the mesh.
    EXPECT_EQ(Shown(int(min.x) + 4, int(min.y + max.y) / 2), (Color32{0, 255, 0}));
}

TEST_F(UiTextTest, ALongTextIsBuiltWhereItIsSeen) {
    SetScreen(200, 100);
    Read("UI: {+Canvas: , Room: {rect: fill, +RectMask: , Label: {rect: top 0 0 200 30000, +Text: }}}");
    std::string text;
    for (int i = 0; i < 1000; i++) text += std::to_string(i) + "田田田\n";
    Text& label = Get<Text>("Room/Label");
    label.SetText(text);
    // The start, a short way on, a far jump and a short way back.
    for (float place : {0.f, 25.f, 20000.f, 19900.f}) {
        label.GetRect().SetAnchoredPosition({0, place});
        Step();
        // The whole text has 5890 letters, 2890 digits and 3000 others, of which only those near
        // the visible part may be built.
        EXPECT_LT(Letters("Room/Label"), 100u);
        Image scrolled = Graphics::ReadFrame();
        // The mark has the mesh made from scratch; the picture must be the same as the one got by
        // scrolling.
        label.MarkDirty();
        Step();
        Image fresh = Graphics::ReadFrame();
        EXPECT_TRUE(std::ranges::equal(scrolled.Bytes(), fresh.Bytes()));
        // An empty picture has one colour and so hardly any different bytes, whereas smooth
        // letters bring many. Without this check two empty pictures would pass as equal.
        std::set<std::uint8_t> shades(fresh.Bytes().begin(), fresh.Bytes().end());
        EXPECT_GT(shades.size(), 2u) << "Nothing is there";
    }
}

TEST_F(UiTextTest, LettersGetFinerAsTheyGrow) {
    Read("UI: {+Canvas: , Label: {rect: fill, scale: [0, 0, 1], +Text: {text: 田, style: {size: 40}}}}");
    for (float scale : {0.f, 1.f, 3.f}) {
        Find("Label")->GetTransform()->SetLocalScale({scale, scale, 1});
        Step();
        // The text is a single letter. At a scale of 3 it is made of more than one quad, at 0 and
        // 1 of one at most.
        EXPECT_EQ(Letters("Label") > 1, scale == 3);
    }
}

TEST_F(UiTextTest, AnyShaderCanDrawLetters) {
    SetScreen(200, 100);
    Read(R"(
UI:
  +Canvas:
  each: {+Text: {text: 田, style: {size: 100}}}
  Whole: {rect: top-left 0 0 100 100}
  Stripped: {rect: top-left 100 0 100 100, +TestStrip: }
)");
    Ref<Material> pink = New<Material>(Shader::FromText(R"(shader Test
texture _Glyphs = black
include letters.glsl
cull off
depth off
blend alpha
vertex
void main() {
    PassLetter();
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
out vec4 result;
void main() { result = vec4(1.0, 0.0, 1.0, Letter()); }
)",
                                                        "test.shader"));
    Get<Text>("Whole").SetMaterial(pink);
    Get<Text>("Stripped").SetMaterial(pink);
    Step();
    Image picture = Graphics::ReadFrame();
    int letter = 0;
    for (int x = 0; x < 100; x++) {
        letter += picture.Pixel(x, 40) == Color32{255, 0, 255};
        // The stripped text stands 100 pixels further right. Its edges may differ a little, but
        // not the letter as a whole.
        EXPECT_NEAR(picture.Pixel(x, 40).r, picture.Pixel(x + 100, 40).r, 60) << x;
    }
    // Some of the row is letter and some is not, so neither an empty area nor a full block would
    // pass.
    EXPECT_GT(letter, 20);
    EXPECT_LT(letter, 60);
}

TEST_F(UiTextTest, ObjectsAreLabelledInSceneFiles) {
    std::string logged;
    // Listens before the scene is read, since the complaint comes while reading.
    Log::Listener listener([&](const Log::Entry& entry) { logged += entry.text; });
    Read(R"(
UI:
  +Canvas:
  Own: {+Text: , text: もどる}
  Below: {rect: fill, text: Go, Plate: {rect: fill, Label: {+Text: }}}
  None: {rect: fill, text: Nobody}
)");
    EXPECT_EQ(Get<Text>("Own").GetText(), "もどる");
    // The object has no Text of its own, so its label goes to the one further below.
    EXPECT_EQ(Get<Text>("Below/Plate/Label").GetText(), "Go");
    EXPECT_THAT(logged, testing::HasSubstr("test.yaml:6: 'None' has no text to write on"));
}

TEST_F(UiTextTest, OtherTextsAreMeasuredWithoutBeingShown) {
    Read("UI: {+Canvas: , Label: {rect: bottom-left 0 0 30 100, +Text: {text: はい, style: {size: 10}}}}");
    Step();
    Text& text = Get<Text>("Label");
    TextLayout layout = text.LayoutOf(u"いろはにほへと\nち");
    // Three letters of size 10 fit into the width of 30: two full lines, then the seventh letter
    // with the line feed, then the last letter.
    EXPECT_EQ(layout.lines.size(), 4u);
    EXPECT_EQ(layout.characters[7].line, 2);  // The line feed.
    // The text's own layout still has its two characters.
    EXPECT_EQ(text.GetLayout().characters.size(), 2u);
    // With room enough for one line, two letters of size 10 need 20.
    EXPECT_NEAR(text.PreferredSize({1000, 1000}).x, 20, 0.1f);
    EXPECT_NEAR(text.Wish(Axis::Horizontal).preferred, 20, 0.1f);
}

}  // namespace
}  // namespace Engine
