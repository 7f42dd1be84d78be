/*
 * Checks how the engine lays text out, draws it and keeps its letters in an atlas. Most tests
 * share a fixture with one font and one style: they change the style, lay a string out, and
 * compare the layout after turning it back into plain text. Drawing refills one glyph list that
 * belongs to the fixture, so a result must be copied before the next drawing if both are needed.
 * Two tests feed random strings with fixed seeds and check rules, or equality with a fresh layout,
 * instead of fixed results. The last two need no font and work on a picture and an atlas directly.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <limits>
#include <random>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/detail/GlyphPicture.h"

namespace Engine {
namespace {

using testing::ElementsAre;

constexpr float infinite = std::numeric_limits<float>::infinity();

/// Letters are 10 units wide, Japanese ones exactly.
class TextTest : public testing::Test {
protected:
    static std::string FontPath() { return Assets::FolderOfProgram() + "/fonts/RocknRollOne.ttf"; }

    // Without bounds nothing wraps or overflows, so a test names just the limit that it is about.
    TextLayout LayOut(std::u16string_view text, float width = infinite, float height = infinite) {
        return font->Layout(text, style, {width, height});
    }

    /// The characters of each line, with a bar between lines.
    static std::string Lines(std::u16string_view text, const TextLayout& layout) {
        // Goes by the layout's own characters and looks each up by its index, because tags take up
        // room in the text but have no characters.
        std::u16string lines;
        for (const TextLine& line : layout.lines) {
            // Comparing addresses tells the first line from the others without a counter.
            if (&line != &layout.lines.front()) lines += '|';
            for (int i = line.first; i < line.first + line.count; i++) {
                // The place of the line in the list must agree with the line number that the
                // character itself holds.
                EXPECT_EQ(layout.characters[i].line, &line - &layout.lines.front());
                lines += text[layout.characters[i].index];
            }
        }
        // A path converts UTF-16 to the narrow encoding, which is UTF-8 on Linux, like the
        // literals that it is compared with.
        return std::filesystem::path(lines).string();
    }

    // Counts by shown instead of count: characters that overflow or lie on another page keep their
    // place in the layout but are left out here.
    static std::string Visible(std::u16string_view text, const TextLayout& layout) {
        std::u16string visible;
        for (const TextLine& line : layout.lines)
            for (int i = line.first; i < line.first + line.shown; i++)
                visible += text[layout.characters[i].index];
        return std::filesystem::path(visible).string();
    }

    // The reference is to the fixture's own list, so the next call changes what an earlier result
    // shows.
    const std::vector<TextGlyph>& Draw(const TextLayout& layout, const TextView& view = {}) {
        font->Draw(layout, glyphs, view);
        return glyphs;
    }
    // A character's x counts from the left end of its line, so the line's own offset is added.
    static float Left(const TextLayout& layout, int character) {
        return layout.lines[layout.characters[character].line].left + layout.characters[character].x;
    }

    Ref<Font> font = New<Font>(FontPath());
    std::vector<TextGlyph> glyphs;
    // Each test gets a fixture of its own, so changes to the style do not reach the next test.
    TextStyle style = {.size = 10};
};

// At size 10 the width divided by 10 is the number of Japanese letters in a line: 30 splits the
// seven of the first case into 3, 3 and 1.
TEST_F(TextTest, BreaksLinesWhereReadersExpectIt) {
    struct {
        std::u16string_view text;
        float width;
        const char* lines;
    } cases[] = {
        {u"赤い電車が走る", 30, "赤い電|車が走|る"},
        {u"赤い電車、青い", 40, "赤い電|車、青い"},  // No comma first.
        {u"かった。", 30, "かっ|た。"},              // No small letter, no full stop first.
        {u"あ「いう」", 20, "あ|「い|う」"},         // No opening bracket last, no closing one first.
        {u"あいう……", 40, "あい|う……"},              // A pair of dots stays together.
        {u"！！！！！", 20, "！！|！！|！"},         // Nothing else is possible.
        {u"toy railway", 45, "toy |railway"},        // The blank hangs over the end.
        {u"toy    railway", 45, "toy    |railway"},  //
        {u"ab locomotive", 40, "ab |locomo|tive"},   // Longer than a line.
        {u"駅はStation前", 50, "駅は|Station前"},    //
        {u"one\ntwo\n", infinite, "one\n|two\n|"},   // A line feed belongs to the line that it ends.
        {u"\n\nあ", 10, "\n|\n|あ"},                 //
        {u"か\x3099か\x3099", 10, "か\xE3\x82\x99|か\xE3\x82\x99"},  // A mark stays with its letter.
        {u"𠮷𠮷", 10, "𠮷|𠮷"},                                      // As do the halves of a pair.
        {u"あいう", 0, "あ|い|う"},
        {u"", 10, ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.lines);
        TextLayout layout = LayOut(each.text, each.width);
        EXPECT_EQ(Lines(each.text, layout), each.lines);
        // One character for each UTF-16 unit, line feeds, hanging blanks and both halves of a pair
        // included. This holds here because no case contains a tag.
        EXPECT_EQ(layout.characters.size(), each.text.size());
    }
    // Without wrapping the width of 10 breaks nothing, and the line feed alone begins a new line.
    style.isWrapped = false;
    EXPECT_EQ(Lines(u"赤い電車\nあ", LayOut(u"赤い電車\nあ", 10)), "赤い電車\n|あ");
}

TEST_F(TextTest, AlignsWithinItsBounds) {
    style.horizontal = HorizontalAlignment::Center;
    style.vertical = VerticalAlignment::Bottom;
    TextLayout layout = LayOut(u"電車\n駅", 100, 80);
    // Two letters take 20 of 100, which leaves (100 - 20) / 2 = 40 on the left. The single one
    // below gets (100 - 10) / 2 = 45.
    EXPECT_EQ(Left(layout, 0), 40);
    // Character 3, as the line feed is character 2.
    EXPECT_EQ(Left(layout, 3), 45);
    // The top of the bounds is 0 and y grows upwards, so the lower edge of the last line meets
    // -80.
    EXPECT_NEAR(layout.lines[1].baseline - layout.lines[1].descent, -80, 1e-3);
    float lineHeight = layout.lines[0].ascent + layout.lines[0].descent;
    EXPECT_NEAR(layout.lines[0].baseline - layout.lines[1].baseline, lineHeight, 1e-3);
    // Letters lie in the middle of their line.
    Rect letter = Draw(layout)[0].rect;
    // Halfway between the upper edge, baseline + ascent, and the lower one, baseline - descent.
    float middle = layout.lines[0].baseline + (layout.lines[0].ascent - layout.lines[0].descent) / 2;
    EXPECT_NEAR(letter.Center().y, middle, 0.5f);
    // The first letter begins at 40 and is 10 wide, hence 45.
    EXPECT_NEAR(letter.Center().x, 45, 0.5f);
}

TEST_F(TextTest, TagsChangeLettersAndAreNoCharacters) {
    // The tags overlap without being nested: the color begins inside the size and goes on after
    // its end, up to え.
    std::u16string_view text = u"あ<size=200%>い<color=#FF000080>う</size>え</color><b>お</b><weight=400>か";
    style.color = {0, 0, 1, 0.5f};
    TextLayout layout = LayOut(text);
    EXPECT_EQ(Visible(text, layout), "あいうえおか");
    ASSERT_EQ(Draw(layout).size(), 6u);
    std::vector<float> advances;
    for (const TextCharacter& each : layout.characters) advances.push_back(each.advance);
    // 200% of 10 makes 20 for い and う. The closing tag brings 10 back.
    EXPECT_THAT(advances, ElementsAre(10, 20, 20, 10, 10, 10));
    // The style's alpha of 0.5 becomes 128. It also multiplies the alpha of the tag, 128 of 255,
    // which gives 64.
    Color32 blue(0, 0, 255, 128), red(255, 0, 0, 64);
    for (int i = 0; i < 6; i++) {
        EXPECT_EQ(glyphs[i].color, i == 2 || i == 3 ? red : blue) << i;
        EXPECT_EQ(glyphs[i].isColorTagged, i == 2 || i == 3) << i;
    }
    // Bold lowers the edge, while a weight of 400 leaves it where it is for plain letters.
    EXPECT_LT(glyphs[4].edge, glyphs[3].edge);
    EXPECT_EQ(glyphs[5].edge, glyphs[3].edge);

    std::u16string_view lines = u"あ\n<line-height=30>い\n</line-height>う";
    layout = LayOut(lines);
    EXPECT_NEAR(layout.lines[0].baseline - layout.lines[1].baseline, 30, 1e-3);
    EXPECT_LT(layout.lines[1].baseline - layout.lines[2].baseline, 20);
}

// A tag with an unknown name, a bad value or no end stays visible as a whole. Closing tags that
// close nothing vanish all the same, names may be in capitals, and values may be quoted. In
// "<<b>>" the inner part is a tag, so the outer brackets remain.
TEST_F(TextTest, WhatIsNoTagShowsAsText) {
    struct {
        std::u16string_view text;
        const char* shown;
    } cases[] = {{u"a<b", "a<b"},
                 {u"1 < 2 > 1", "1 < 2 > 1"},
                 {u"<unknown>", "<unknown>"},
                 {u"<size=big>", "<size=big>"},
                 {u"<size=-5>", "<size=-5>"},
                 {u"<color=#12>", "<color=#12>"},
                 {u"<b", "<b"},
                 {u"<<b>>", "<>"},
                 {u"</b>あ</size>", "あ"},
                 {u"<SIZE=\"20\">あ", "あ"}};
    for (const auto& each : cases) EXPECT_EQ(Visible(each.text, LayOut(each.text)), each.shown);
    style.isRich = false;
    EXPECT_EQ(Visible(u"<b>あ</b>", LayOut(u"<b>あ</b>")), "<b>あ</b>");
}

TEST_F(TextTest, OverflowShowsWhatFits) {
    // Ten letters at a width of 30 make four lines, of 3, 3, 3 and 1. The bounds below have room
    // for two.
    std::u16string_view text = u"あいうえおかきくけこ";
    float lineHeight = LayOut(u"あ").preferredSize.y;
    Vector2 twoLines = {30, lineHeight * 2};

    style.overflow = TextOverflow::Ellipsis;
    TextLayout layout = font->Layout(text, style, twoLines);
    // Six letters would fit, but the last one gives way to the ellipsis.
    EXPECT_EQ(Visible(text, layout), "あいうえお");
    ASSERT_EQ(Draw(layout).size(), 6u);  // One is the ellipsis, in the place of か.
    // The ellipsis carries the index of the character that it replaces, and stands in the third
    // place of its line, from 20 to 30.
    EXPECT_EQ(glyphs[5].character, 5);
    EXPECT_NEAR(glyphs[5].rect.Center().x, 25, 1);
    // The preferred size tells what the whole text needs, not what is shown: all four lines.
    EXPECT_NEAR(layout.preferredSize.y, lineHeight * 4, 1e-3);
    // A height of 1 is less than a line, yet the first line is shown in full.
    EXPECT_EQ(Visible(u"あい う", LayOut(u"あい う", infinite, 1)), "あい う");
    style.isWrapped = false;
    // One line of 100 in a width of 30: two letters and the ellipsis.
    EXPECT_EQ(Visible(text, font->Layout(text, style, twoLines)), "あい");
    style.isWrapped = true;

    style.overflow = TextOverflow::Pages;
    layout = font->Layout(text, style, twoLines);
    // Four lines, two to a page. Characters 0 to 5 are on page 0, the other four on page 1.
    EXPECT_EQ(layout.pageCount, 2);
    EXPECT_EQ(Visible(text, layout), "あいうえおか");
    EXPECT_EQ(layout.PageOf(5), 0);
    EXPECT_EQ(layout.PageOf(6), 1);
    // Each page begins at the top again, so the third line stands where the first one does.
    EXPECT_EQ(layout.lines[2].baseline, layout.lines[0].baseline);
    style.page = 1;
    EXPECT_EQ(Visible(text, font->Layout(text, style, twoLines)), "きくけこ");

    style.overflow = TextOverflow::Clip;
    // The second line is cut through its middle, and its letters still count as shown.
    Vector2 half = {30, lineHeight * 1.5f};
    layout = font->Layout(text, style, half);
    EXPECT_EQ(Visible(text, layout), "あいうえおか");
    for (const TextGlyph& each : Draw(layout)) {
        EXPECT_GE(each.rect.x, 0);
        EXPECT_LE(each.rect.x + each.rect.width, half.x + 1e-3f);
        // The y of a rectangle is its lower edge, and the bounds reach down to -half.y.
        EXPECT_GE(each.rect.y, -half.y - 1e-3f);
        // Cut, not squeezed.
        EXPECT_NEAR(each.atlas.height / each.rect.height, 4.8f, 1e-2f);
    }
}

// Bounds as wide as the preferred size must give the same line breaks, although the width has
// passed through rounding sums. Uneven sizes, each 13% above the last, make such rounding show.
TEST_F(TextTest, FitsIntoItsPreferredSize) {
    std::u16string_view text = u"<size=13.7>The next</size> train 「つばめ」 leaves、すぐに。";
    for (float size = 7.1f; size < 90; size *= 1.13f) {
        style.size = size;
        for (float width : {infinite, 400.f, 123.4f}) {
            TextLayout layout = LayOut(text, width);
            std::string lines = Lines(text, layout);
            // Through the sums of a rectangle with padding and anchors.
            float again = (layout.preferredSize.x + 17.3f) / 3 * 3 - 17.3f;
            EXPECT_EQ(Lines(text, LayOut(text, again)), lines);
            // Measuring has to break lines exactly as laying out does, even when the height is
            // just 10.
            EXPECT_EQ(Lines(text, font->Measure(text, style, {width, 10})), lines);
        }
    }
}

// At 50 two letters fill a width of 100, and 1000 is high enough for two lines. A height of 40 has
// no room for two, so all four letters share one line, at 100 / 4 = 25. Where nothing fits the
// minimum stays, and where everything does the maximum is the limit.
TEST_F(TextTest, FindsTheLargestSizeThatFits) {
    style.isBestFit = true;
    style.minimumSize = 10;
    style.maximumSize = 50;
    struct {
        std::u16string_view text;
        Vector2 bounds;
        float size;
    } cases[] = {{u"あいうえ", {100, 1000}, 50},  // Two lines.
                 {u"あいうえ", {100, 40}, 25},    // One line.
                 {u"あいうえ", {10, 10}, 10},
                 {u"あいうえ", {1000, 1000}, 50}};
    for (const auto& each : cases) {
        TextLayout layout = font->Layout(each.text, style, each.bounds);
        EXPECT_EQ(layout.size, each.size);
        // The letters are as wide as the size, so the advance proves that the chosen size was
        // really used.
        EXPECT_EQ(layout.characters[0].advance, each.size);
    }
    // Rather a smaller word than a broken one.
    EXPECT_EQ(LayOut(u"railway", 100, 1000).lines.size(), 1u);
}

// Characters that the font lacks and halves of pairs still get a glyph, while blanks, control
// characters and joiners get none: the fifth case has seven characters and draws just its first.
TEST_F(TextTest, EveryCharacterShowsSomething) {
    struct {
        std::u16string_view text;
        std::size_t glyphs;
    } cases[] = {{u"\xE123\x0E44", 2},                        // Private, Thai.
                 {std::u16string_view(u"\xD800x\xDC00"), 3},  // Halves without their others.
                 {u"\U000F0000", 1},
                 {u"か\x309A", 1},  // A mark that the font lacks.
                 {u"a\x200B\r\t \x3000\xFEFF", 1},
                 {u"\x200Dあ\x200Dい", 2}};
    for (const auto& each : cases) {
        TextLayout layout = LayOut(each.text);
        EXPECT_EQ(Draw(layout).size(), each.glyphs);
        for (const TextGlyph& glyph : Draw(layout)) EXPECT_GT(glyph.atlas.width, 16);
    }
}

// Checks what must hold for any input, however broken: tags without an end, single halves of
// pairs, and sizes and bounds that are negative, infinite or not a number.
TEST_F(TextTest, TakesAnyString) {
    constexpr std::u16string_view parts[] = {
        u"<size=", u"200%>", u"<b>", u"</b>", u"</size>", u"<line-height=0>", u"<color=red>", u"\n",    u" ",
        u"word",   u"、",    u"「",  u"駅",   u"\xD83D",  u"\xDE00",          u"\x0301",      u"\x200D"};
    // A fixed seed gives the same rounds in each run, so the round number in a failure is enough
    // to find it again.
    std::mt19937 random(7);
    constexpr float lengths[] = {-5, 0, 1, 33, 200, infinite, std::numeric_limits<float>::quiet_NaN()};
    TextLayout layout;
    for (int round = 0; round < 3000; round++) {
        std::u16string text;
        for (auto count = random() % 30; count > 0; count--)
            random() % 4 ? text += parts[random() % std::size(parts)] : text += char16_t(random());
        style.overflow = TextOverflow(random() % 4);
        // True in three of four rounds, whereas best fit below is true in one of four.
        style.isWrapped = random() % 4;
        style.isBestFit = random() % 4 == 0;
        style.size = lengths[random() % std::size(lengths)];
        style.minimumSize = lengths[random() % std::size(lengths)];
        style.vertical = VerticalAlignment(random() % 3);
        style.horizontal = HorizontalAlignment(random() % 3);
        Vector2 bounds = {lengths[random() % std::size(lengths)], lengths[random() % std::size(lengths)]};
        // The last layout is handed back in, so each round also starts from the remains of an
        // unrelated text.
        layout = font->Layout(text, style, bounds, std::move(layout));

        // The lines must divide the characters without gap or overlap: each begins where the
        // counts before it add up to.
        int next = 0;
        for (const TextLine& line : layout.lines) {
            EXPECT_EQ(line.first, next);
            next += line.count;
        }
        EXPECT_EQ(next, int(layout.characters.size()));
        EXPECT_TRUE(std::ranges::is_sorted(layout.characters, {}, &TextCharacter::index));
        EXPECT_TRUE(std::ranges::is_sorted(Draw(layout), {}, &TextGlyph::character));
        for (const TextGlyph& glyph : Draw(layout)) {
            EXPECT_LT(glyph.character, next);
            // One infinite or undefined term is enough to make the sum so, hence a single check
            // covers all four.
            EXPECT_TRUE(std::isfinite(glyph.rect.x + glyph.rect.y + glyph.rect.width + glyph.atlas.x));
        }
        // Expectations do not end a test, so this stops at the first bad round instead of
        // reporting thousands.
        if (HasFailure()) FAIL() << "round " << round;
    }
}

/// A text that grows, is cut or changes its end is placed as if it were new.
TEST_F(TextTest, GoesOnFromAFormerText) {
    // Parts that change what stands before them: "200%>" completes an earlier "<size=", and a
    // comma or a mark may move a line break back.
    constexpr std::u16string_view parts[] = {
        u"<size=", u"200%>", u"<size=20>", u"</size>", u"<line-height=40>", u"\n",     u" ", u"  ", u"word",
        u"、",     u"「",    u"駅",        u"もじ",    u"\x0301",           u"\x3099", u"x"};
    std::mt19937 random(3);
    TextLayout layout;
    std::u16string text;
    Vector2 bounds = {100, 100};
    for (int round = 0; round < 3000; round++) {
        // Cuts to a length from 0 to the present one. The + 1 allows the full length and avoids a
        // division by zero when the text is empty.
        if (random() % 3 == 0) text.resize(random() % (text.size() + 1));
        if (text.size() > 200) text.clear();
        // Often adds nothing, so that at times just the style or the bounds differ from the round
        // before.
        for (auto count = random() % 4; count > 0; count--) text += parts[random() % std::size(parts)];
        if (random() % 10 == 0) bounds.x = float(random() % 10) * 20;
        if (random() % 10 == 0) style.isWrapped = !style.isWrapped;
        if (random() % 10 == 0) style.overflow = TextOverflow(random() % 4);
        if (random() % 10 == 0) style.vertical = VerticalAlignment(random() % 3);
        if (random() % 10 == 0) style.isBestFit = !style.isBestFit;
        // Gets the former layout to go on from, while the one below starts from nothing. Both must
        // agree in the fields picked out by the two functions.
        layout = font->Layout(text, style, bounds, std::move(layout));
        TextLayout fresh = font->Layout(text, style, bounds);
        auto characters = [](const TextCharacter& each) {
            return std::tuple(each.index, each.line, each.x, each.advance);
        };
        auto lines = [](const TextLine& each) {
            return std::tuple(each.first, each.count, each.shown, each.page, each.left, each.width,
                              each.baseline, each.ascent);
        };
        ASSERT_TRUE(std::ranges::equal(layout.characters, fresh.characters, {}, characters, characters));
        ASSERT_TRUE(std::ranges::equal(layout.lines, fresh.lines, {}, lines, lines));
        ASSERT_EQ(layout.preferredSize, fresh.preferredSize);
        // A copy, because drawing the fresh layout overwrites the fixture's list.
        std::vector<TextGlyph> drawn = Draw(layout);
        ASSERT_TRUE(std::ranges::equal(drawn, Draw(fresh), {}, &TextGlyph::rect, &TextGlyph::rect));
    }
}

TEST_F(TextTest, DrawsOnlyWhatLiesInView) {
    std::u16string text;
    for (int i = 0; i < 1000; i++) text += u"いろは\n";
    TextLayout layout = LayOut(text);
    const TextLine& line = layout.lines[500];
    // A strip of 2 units around one baseline touches a single line of the thousand, with its three
    // letters.
    Draw(layout, {{0, line.baseline - 1}, {100, line.baseline + 1}});
    ASSERT_EQ(glyphs.size(), 3u);
    EXPECT_EQ(glyphs[0].character, line.first);
    // The same letters at any detail, in one piece or several.
    Rect letter = glyphs[0].rect;
    // The view ends at 9, before the second letter begins at 10, so all pieces must come from the
    // first one.
    Draw(layout, {{0, line.baseline - 1}, {9, line.baseline + 1}, 20});
    ASSERT_GT(glyphs.size(), 4u);
    Bounds whole = Bounds::FromCorners({letter.x, letter.y, 0}, {letter.Max().x, letter.Max().y, 0});
    for (const TextGlyph& part : glyphs) {
        EXPECT_EQ(part.character, line.first);
        EXPECT_TRUE(whole.Contains({part.rect.Center().x, part.rect.Center().y, 0}));
    }
}

TEST_F(TextTest, LoadsAsAnAsset) {
    // Up from the file and its fonts folder, to the folder that the assets are looked up in.
    std::filesystem::path content = std::filesystem::path(FontPath()).parent_path().parent_path();
    Assets::SetFolders({content.string()});
    EXPECT_TRUE(Assets::TryLoad<Font>("RocknRollOne"));
    // The folders do not belong to the fixture and would otherwise stay set after this test.
    Assets::SetFolders({});
    // On Linux this is the running program: a file that exists but is no font. A missing file must
    // raise the same error.
    EXPECT_THROW(New<Font>("/proc/self/exe"), FormatError);
    EXPECT_THROW(New<Font>("/nowhere.ttf"), FormatError);
}

TEST(GlyphPicture, TellsTheDistanceToTheEdge) {
    // A disc, its edge pixels filled by share.
    constexpr float radius = 17.3f, middle = 31.6f;
    constexpr int side = GlyphAtlas::cellSide;
    // Positive inside the disc, 0 on its edge, negative outside.
    auto distance = [](float x, float y) { return radius - std::hypot(x - middle, y - middle); };
    Detail::GlyphPicture picture(1);
    picture.width = picture.height = side;
    // A pixel whose centre lies on the edge is half filled, and half a pixel further in or out it
    // is full or empty.
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            picture.pixels[y * side + x] =
                std::uint8_t(std::lround(255 * Clamp01(distance(float(x) + 0.5f, float(y) + 0.5f) + 0.5f)));
    picture.ToDistances();
    for (int y = 0; y < side; y++) {
        for (int x = 0; x < side; x++) {
            float exact = distance(float(x) + 0.5f, float(y) + 0.5f);
            // Undoes the encoding: 0 stands for -margin, 255 for +margin, and the middle of the
            // range for the edge itself.
            float found = (float(picture.pixels[y * side + x]) / 255 - 0.5f) * 2 * GlyphAtlas::margin;
            ASSERT_NEAR(found, std::clamp(exact, -8.f, 8.f), 0.25f) << x << ", " << y;
        }
    }
}

TEST(GlyphAtlas, GrowsAndThenGivesOldPlacesAway) {
    constexpr int side = GlyphAtlas::cellSide;
    GlyphAtlas atlas(4 * side, 8 * side);
    Detail::GlyphPicture picture(1);
    picture.width = picture.height = side;
    // Fills the picture with the glyph's own number, so that one pixel tells later whose letter
    // occupies a place. The numbers stay below 256 and fit into a byte.
    auto add = [&](std::uint32_t glyph) {
        std::ranges::fill(picture.pixels, std::uint8_t(glyph));
        return atlas.TryAdd(glyph, picture);
    };
    auto shows = [&](std::uint32_t glyph) {
        const GlyphAtlas::Letter* letter = atlas.TryFind(glyph, 1);
        if (!letter) return false;
        Rect place = letter->parts[0].atlas;
        return atlas.Pixels()[std::size_t(place.y) * atlas.Width() + std::size_t(place.x)] == glyph;
    };

    add(1);
    // It starts with half of its greatest height and grows when the places run out.
    EXPECT_EQ(atlas.Height(), 4 * side);
    EXPECT_EQ(atlas.ChangedSince(0).height, atlas.Height());
    int shown = atlas.Version();
    EXPECT_TRUE(atlas.ChangedSince(shown).IsEmpty());
    add(2);
    add(3);
    // Letters 2 and 3 lie beside the first one in the top row, so the changed area begins at side
    // and is two places wide.
    PixelArea changed = atlas.ChangedSince(shown);
    EXPECT_THAT((std::array{changed.x, changed.y, changed.width, changed.height}),
                ElementsAre(side, 0, 2 * side, side));

    // 32 places. Letters of an earlier text go first, those of the present one never.
    for (std::uint32_t glyph = 4; glyph <= 32; glyph++) add(glyph);
    EXPECT_EQ(atlas.Height(), 8 * side);
    // 4 times 8 places hold all 32 letters, so growing was enough and none had to go.
    EXPECT_EQ(atlas.Evictions(), 0);
    atlas.BeginText();
    // Finding a letter counts as using it in the present text, which protects these ten from what
    // follows.
    for (std::uint32_t glyph = 1; glyph <= 10; glyph++) EXPECT_TRUE(shows(glyph));
    // 32 places less the ten in use leave 22, for letters 33 to 54. Then each place belongs to the
    // present text, and 55 is refused.
    for (std::uint32_t glyph = 33; glyph <= 54; glyph++) EXPECT_TRUE(add(glyph));
    EXPECT_FALSE(add(55));
    EXPECT_GT(atlas.Evictions(), 0);
    for (std::uint32_t glyph = 1; glyph <= 54; glyph++)
        EXPECT_EQ(shows(glyph), glyph <= 10 || glyph >= 33) << glyph;
}

}  // namespace
}  // namespace Engine
