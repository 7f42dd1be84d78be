#include <set>

#include "engine/base/Text.h"
#include "engine/ui/Text.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextUtil.h"
#include "zelk/ui/texts/WordSegmenter.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using Words = std::vector<std::u16string>;

class TextSegmentsTest : public LibraryUiTest {
protected:
    /// Sixteen characters to a line.
    static Text& MakeText(const std::string& style = "", int height = 90) {
        Read("UI: {+Canvas: , T: {rect: centre 0 0 320 " + std::to_string(height) +
             ", +Text: {style: {size: 20, " + style + "}}}}");
        return Scenes::Active()
            ->Roots()
            .back()
            ->GetTransform()
            ->TryFindChild("T")
            ->GetSceneObject()
            ->GetComponent<Text>();
    }
    static std::string Segments(std::u16string_view text) {
        Words segments;
        TextUtil::GetSegments(text, segments);
        std::vector<std::string> texts;
        for (const std::u16string& segment : segments) texts.push_back(ToUtf8(segment));
        return Join(texts, "|");
    }
    static std::set<std::size_t> EndsOfWords(std::u16string_view text) {
        Words segments, words;
        TextUtil::GetSegments(text, segments);
        // A quotation is one segment, but may be longer than a line.
        for (const std::u16string& segment : segments) WordSegmenter().Segment(segment, words);
        std::set<std::size_t> ends;
        std::size_t end = 0;
        for (const std::u16string& word : words) ends.insert(end += word.size());
        return ends;
    }
};

TEST_F(TextSegmentsTest, MostEndsOfWordsAreFound) {
    WordSegmenter segmenter;
    Words words{u"before"};
    segmenter.Segment(u"", words);
    segmenter.Segment(u"駅", words);
    EXPECT_THAT(words, ElementsAre(u"before", u"駅"));

    int right = 0, all = 0;
    for (std::u16string_view sentence :
         {u"電車|が|駅|に|着き|まし|た|。", u"ここ|は|、|あなた|の|鉄道|模型|です|。",
          u"赤い|橋|を|わたっ|て|、|海|へ|行き|ましょ|う|。",
          u"子ども|たち|が|、|まど|から|手|を|ふり|ます|。",
          u"線路|の|そば|に|、|カフェ|と|パン|屋|を|つくり|まし|た|。"}) {
        std::u16string text;
        std::set<std::size_t> ends;
        for (char16_t c : sentence) c == '|' ? void(ends.insert(text.size())) : text.push_back(c);
        for (WordPlaces place(text); !place.IsAtEnd(); all++) {
            bool isBoundary = segmenter.IsBoundary(place);
            right += isBoundary == ends.contains(place.Index());
            place.Decide(isBoundary);
        }
    }
    EXPECT_GE(right, all * 0.9) << right << " of " << all;
}

TEST_F(TextSegmentsTest, WhatStaysTogether) {
    const std::vector<std::pair<std::u16string_view, std::string>> cases = {
        {u"完成！", "完成！"},
        {u"「つぎの駅」、です。", "「つぎの駅」、|です。"},
        {u"電車が駅に着きます。", "電車が|駅に|着きます。"},
        {u"見たい電車をえらびましょう。", "見たい|電車を|えらびましょう。"},
        {u"電車は6両までつなげられます。", "電車は|6両まで|つなげられます。"},
        {u"お花がよく見えます。", "お花が|よく|見えます。"},
        {u"「つくる」を おすと、おうちや 電車を おけます。",
         "「つくる」を |おすと、|おうちや |電車を |おけます。"},
        {u"もう <b>ありま</b>せん。 でも まつ", "もう |<b>|ありま</b>せん。 |でも |まつ"},
        {u"<b>完成</b>！", "<b>|完成</b>！"},
        {u"Build your own railway!", "Build |your |own |railway!"},
        {u"駅。\n駅", "駅。\n|駅"}};
    for (const auto& [text, segments] : cases) EXPECT_EQ(Segments(text), segments);

    std::string emoji = Segments(u"🚂🚋🚋出発🚋進行🚋🚋");
    std::erase(emoji, '|');
    EXPECT_EQ(emoji, "🚂🚋🚋出発🚋進行🚋🚋");
}

TEST_F(TextSegmentsTest, LinesEndBetweenWords) {
    for (const char* style : {"isBestFit: false", "isBestFit: true, minimumSize: 10, maximumSize: 26"})
        for (const char* text : {"赤い電車が町のはしを走る。駅長さんは手をふった。",
                                 "「駅長さんが手をふると、赤い電車は走りだします。」",
                                 "ここはあなたの鉄道模型です。指でなぞると、まわりを見わたせます。完成！",
                                 "せんろまで はこんで、うしろに ちゅうかんしゃを つなげます。",
                                 "This is your own railway. Touch the screen to look around."}) {
            Text& shown = MakeText(style);
            EXPECT_EQ(TextUtil::SetTextSegment(&shown, text), int(shown.GetLayout().characters.size()));
            std::set<std::size_t> ends = EndsOfWords(ToUtf16(text));
            std::size_t place = 0;
            for (const TextLine& line : shown.GetLayout().lines) {
                EXPECT_TRUE(place == 0 || ends.contains(place)) << shown.GetText() << " at " << place;
                std::u16string_view all = shown.GetLayout().text;
                place += std::size_t(line.count) -
                         all.substr(0, std::size_t(line.first + line.count)).ends_with('\n');
            }
            EXPECT_EQ(place, ToUtf16(text).size());
            EXPECT_GT(shown.GetLayout().lines.size(), 1u);
        }
}

TEST_F(TextSegmentsTest, PagesOfAText) {
    const std::string sentence = "ここはあなたの鉄道模型です。指でなぞると、まわりを見わたせます。完成！";
    Text& text = MakeText("overflow: Pages", 60);
    std::string all;
    int page = 0;
    while (int count = TextUtil::SetTextSegment(&text, sentence, page)) {
        EXPECT_EQ(text.GetLayout().pageCount, 1);
        EXPECT_EQ(count, int(ToUtf16(text.GetText()).size()));
        EXPECT_FALSE(text.GetText().starts_with('\n'));
        all += text.GetText();
        page++;
    }
    EXPECT_EQ(page, 2);
    EXPECT_EQ(text.GetText(), "");
    EXPECT_EQ(ReplaceAll(all, "\n", ""), sentence);
}

TEST_F(TextSegmentsTest, ATagInAWordThatIsLongerThanALineStaysWhole) {
    Text& text = MakeText("overflow: Pages", 50);
    text.GetRect().SetSize({20, 50});
    std::string all;
    for (int page = 0; TextUtil::SetTextSegment(&text, "電車<b>きかんしゃ</b>です", page) > 0; page++)
        all += text.GetText();
    EXPECT_EQ(ReplaceAll(all, "\n", ""), "電車<b>きかんしゃ</b>です");
}

TEST_F(TextSegmentsTest, AMarkOnTheObjectIsEnough) {
    Text& text = MakeText();
    text.GetSceneObject()->AddComponent<AutomaticLineBreak>();
    TextUtil::SetText(&text, "まわりを見わたせます。もっと見わたせます。");
    EXPECT_THAT(text.GetText(), testing::HasSubstr("\n"));
    text.GetRect().SetSize({1000, 90});
    EXPECT_EQ(text.GetText(), "まわりを見わたせます。もっと見わたせます。");
}

}  // namespace
}  // namespace Zelk
