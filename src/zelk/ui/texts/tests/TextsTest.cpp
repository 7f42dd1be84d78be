#include "engine/base/tests/Allocations.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Text.h"
#include "zelk/json_datamap/maps/DynamicDataMap.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/Datasheet.h"
#include "zelk/ui/texts/GlyphorRubyUtil.h"
#include "zelk/ui/texts/Localize.h"
#include "zelk/ui/texts/TextDatasheet.h"
#include "zelk/ui/texts/TextFun.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"
#include "zelk/ui/texts/ZelkTextExt.h"

namespace Zelk {
namespace {

using TextUtil::SetText;

class TextsTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        Speak("ja", "JP");
        Register({{"はい", "ja", "", "はい"},
                  {"はい", "en", "", "Yes"},
                  {"count", "ja", "", "{0}両"},
                  {"count", "en", "", "{0} cars"}});
        Read("UI: {+Canvas: , Label: {+Text: {text: before}}, Other: {+Text: }, Nothing: }");
    }
    static void Speak(std::string_view language, std::string_view country) {
        TextManager::Instance()->ChangeLanguage(language, country);
    }
    struct Entry {
        std::string id, language, country, text;
    };
    static Ref<TextDatasheet> Register(const std::vector<Entry>& texts) {
        Ref<TextDatasheet> sheet = New<TextDatasheet>();
        auto add = [](std::vector<std::string>& list, const std::string& name) {
            list.push_back(name);
            return std::int32_t(list.size()) - 1;
        };
        for (const auto& [id, language, country, text] : texts)
            sheet->values.push_back(
                {add(sheet->ids, id), add(sheet->languages, language), add(sheet->countries, country), text});
        // An entry that refers to nothing is no text.
        sheet->values.push_back({0, 0, std::int32_t(sheet->countries.size()), "nowhere"});
        TextManager::Instance()->Register(sheet);
        return sheet;
    }
    /// As scenes are loaded: components wake up when their members are there.
    static Ref<SceneObject> Make(const std::string& text, const Ref<SceneObject>& parent = nullptr) {
        Ref<SceneObject> original = SceneFile::ReadTemplate(ReadYaml(text, "test.yaml"));
        return Instantiate(original, parent ? parent->GetTransform() : nullptr);
    }
    static std::string Shown(std::string_view path = "Label") { return Get<Text>(path).GetText(); }
};

TEST_F(TextsTest, TheBestFittingLanguageIsShown) {
    Register(
        {{"X", "en", "", "A"}, {"X", "ja", "", "B"}, {"X", "ja", "JP", "C"}, {"Y", "de", "DE", "Nur hier"}});
    Register({{"X", "ja", "JP", "too late"}});
    const std::vector<std::tuple<std::string, std::string, std::string>> cases = {
        {"ja", "JP", "C"}, {"ja", "US", "B"}, {"fr", "FR", "A"}, {"en", "US", "A"}};
    for (const auto& [language, country, text] : cases) {
        Speak(language, country);
        EXPECT_EQ(TextUtil::Localized("X"), text) << language << country;
        EXPECT_EQ(TextUtil::Localized("Y"), "Nur hier");
    }
    EXPECT_EQ(TextUtil::Localized("text/無い"), "text/無い");
    EXPECT_EQ(TextUtil::Localized("text/無い", "ない"), "ない");
    EXPECT_EQ(ZelkTextExt::Localized("無い", "text/"), "無い");
}

TEST_F(TextsTest, OthersStayWhenASheetIsGone) {
    Ref<TextDatasheet> sheet = Register({{"X", "en", "", "A"}});
    DestroyNow(sheet);
    Speak("en", "US");
    EXPECT_EQ(TextUtil::Localized("はい"), "Yes");
    EXPECT_EQ(TextUtil::Localized("X"), "X");
}

/// Writes down a last word when the program quits.
class Diary final : public Object, public ISingletonFinalizable {
public:
    static const Type<Diary> type;
    inline static std::string lastWord;

private:
    void FinalizeInstance() override { lastWord = TextUtil::Localized("はい"); }
};
const Type<Diary> Diary::type{"Diary", Object::type};

TEST_F(TextsTest, AreThereUntilAllOthersHaveQuit) {
    Speak("en", "US");
    SingletonUtil::Require<Diary>();
    SingletonUtil::FinishPlayMode();
    EXPECT_EQ(Diary::lastWord, "Yes");
}

TEST_F(TextsTest, NumbersAndTextsTakeTheirPlaces) {
    const std::vector<std::pair<std::string, std::string>> cases = {
        {TextUtil::Format("{0}/{1}", 3, 10), "3/10"},
        {TextUtil::Format("{0}"), "{0}"},
        {TextUtil::Format("{0}", 1000), "1000"},
        {TextUtil::Format("a}b", 1), "a}b"},
        {TextUtil::Format("{0}", -2147483647 - 1), "-2147483648"},
        {TextUtil::Format("{0} {0:N0} {0:D2} {0:x}", 5000000000),
         "5000000000 5,000,000,000 5000000000 12a05f200"},
        {TextUtil::Format("{0} {1}", 3000000000u, ~std::uint64_t(0)), "3000000000 18446744073709551615"},
        {TextUtil::Format("{0}", TextArg([] { return -5000000000; })), "-5000000000"},
        {TextUtil::Format("{0}", TextArg(0x1p100f, 2)), "1267650600228229401496703205376.00"},
        {TextUtil::Format("{0}", TextArg(1e38f, 2)), "99999996802856924650656260769173209088.00"},
        {TextUtil::Format("{0:N0}人", 1234567), "1,234,567人"},
        {TextUtil::Format("{0:N1} {0:F0}", -9007199254740993), "-9,007,199,254,740,993.0 -9007199254740993"},
        {TextUtil::Format("{0:D2}:{1:D2}", 7, -5), "07:-05"},
        {TextUtil::Format("{{{0:F1}}}", 2.25), "{2.2}"},
        {TextUtil::Format("{0,4}|{1,-4}|", 12, "駅"), "  12|駅   |"},
        {TextUtil::Format("#{0:x2}{1:X2}", 10, 255), "#0aFF"},
        {TextUtil::Format("{0}", TextArg(3.14159, 2)), "3.14"},
        {TextUtil::Format("{0}", TextArg(12.0, 3)), "12.000"},
        {TextUtil::Format("{0}", TextArg(-0.5, 1)), "-0.5"},
        {TextUtil::Format("{0}", TextArg(1.99, 1)), "1.9"},
        {TextUtil::Format("{0}", TextArg(-3.7, 0)), "-3"},
        {TextUtil::Format("{0}", TextArg(-0.7, 0)), "0"},
        {TextUtil::Format("{0}", TextArg(999.9999, 1)), "999.9"},
        {TextUtil::Format("{0}", TextArg(1000.0, 1)), "1000.0"},
        {TextUtil::Format("{0}", 0.1f), "0.1"},
        {TextUtil::Format("{0} {1}", 100000.0, 2000000.f), "100000 2000000"},
        {TextUtil::Format("{0} {1} {2}", 123456789.25, 0.0005, 1e20), "123456789.25 0.0005 1e+20"},
        {TextUtil::Format("{0} {1:F2}", TextArg([] { return 16777217.5; }), 16777217.5),
         "16777217.5 16777217.50"},
        {TextUtil::Format("{0}", TextArg(16777217.5, 1)), "16777217.5"},
        {TextUtil::Format("{0}", TextArg(std::numeric_limits<float>::infinity(), 1)), "[Inf]"},
        {TextUtil::Format("{0}", TextArg(std::nanf(""), 1)), "[NaN]"},
        {TextUtil::Format("{0}", Ref<Engine::Object>()), ""},
        {TextUtil::Format("{0} {1} {2}", AnyValue(5), AnyValue("cars"), AnyValue(1e5)), "5 cars 100000"}};
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
    for (const char* wrong : {"{1}", "{0", "{x}", "}{0:F1}", "{0:Q}", "{0,99999}"})
        EXPECT_THROW(TextUtil::Format(wrong, 1), FormatError) << wrong;
    std::string large;
    TextUtil::AppendDouble(large, 1e100, 1);
    TextUtil::AppendDouble(large, 123456789012.0, 1);
    EXPECT_EQ(large, "[Bad Number]123456789012.0");
}

TEST_F(TextsTest, ArgumentsAreEqualWhenTheySurelyLookTheSame) {
    auto text = std::make_shared<const std::string>("a");
    EXPECT_TRUE(TextArg(1.234, 2).Eq(TextArg(1.239, 2)));
    EXPECT_FALSE(TextArg(1.234, 3).Eq(TextArg(1.239, 3)));
    EXPECT_FALSE(TextArg(-1.5, 0).Eq(TextArg(-2.0, 0)));
    EXPECT_TRUE(TextArg(-1.5, 0).Eq(TextArg(-1.1, 0)));
    EXPECT_FALSE(TextArg(-0.01, 1).Eq(TextArg(0.01, 1))) << "-0.0 and 0.0";
    EXPECT_FALSE(TextArg(1).Eq(TextArg(1.0)));
    EXPECT_TRUE(TextArg(text).Eq(TextArg(text)));
    EXPECT_FALSE(TextArg("a").Eq(TextArg("a")));
    EXPECT_EQ(TextArg(" -12 ").ToInt(), -12);
    EXPECT_EQ(TextArg("12 cars").ToInt(), 0);
    EXPECT_EQ(TextArg(-2.9).ToInt(), -2);
    EXPECT_EQ(TextArg(5e9).ToInt(), 5000000000);
    EXPECT_EQ(TextArg("2.5").ToFloat(), 2.5f);
}

TEST_F(TextsTest, ATextFollowsTheLanguageAndItsArguments) {
    TextUtil::SetTextLocalized(Find("Label"), "count").Format(3);
    SetText(Find("Other"), "はい");
    EXPECT_EQ(Shown(), "3両");
    Speak("en", "US");
    EXPECT_EQ(Shown(), "3 cars");
    EXPECT_EQ(Shown("Other"), "はい");
    // The same letters, now as an id.
    TextUtil::SetTextLocalized(Find("Other"), "はい");
    EXPECT_EQ(Shown("Other"), "Yes");

    // What is switched off hears of it when it comes back.
    Find("Label")->SetActive(false);
    Speak("ja", "JP");
    Find("Label")->SetActive(true);
    EXPECT_EQ(Shown(), "3両");
    // Another sheet is news, too.
    Register({{"count", "ja", "JP", "{0}つの車両"}});
    EXPECT_EQ(Shown(), "3つの車両");
    TextUtil::Text(Find("Label")).Format(4);
    EXPECT_EQ(Shown(), "4つの車両");
}

TEST_F(TextsTest, LiveArgumentsKeepTheTextUpToDate) {
    ObservableValue<int> placed(1);
    ObservableValue<std::string> name("A");
    float speed = 2;
    int asked = 0;
    SetText(Find("Label"), "{0} {1} {2}")
        .Format(TextArg(1, placed.Reader()), TextArg("A", name.Reader()),
                TextArg(
                    [&] {
                        asked++;
                        return speed;
                    },
                    1));
    EXPECT_EQ(Shown(), "1 A 2.0");
    placed.Set(2);
    name.Set("B");
    speed = 2.5;
    Step();
    EXPECT_EQ(Shown(), "2 B 2.5");

    // Nobody asks for an old argument, or for that of something destroyed.
    TextUtil::Text(Find("Label")).Format(1, 2, 3);
    asked = 0;
    Step();
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(Shown(), "1 2 3");
    DestroyNow(Find("Label"));
    placed.Set(3);
    Step();
}

TEST_F(TextsTest, WhoGivesAnArgumentMayChangeTheText) {
    int points = 1;
    auto write = [&] {
        SetText(Find("Label"), "A pattern that is too long for the string itself: {0}").Format([&] {
            if (points == 2) SetText(Find("Label"), "The same for what comes after it: {0}").Format(3);
            return points;
        });
    };
    write();
    points = 2;
    Step(2);
    EXPECT_EQ(Shown(), "The same for what comes after it: 3");
    // Also when it is asked for the first time.
    write();
    Step(2);
    EXPECT_EQ(Shown(), "The same for what comes after it: 3");
}

TEST_F(TextsTest, ABadPatternIsShownAsItIs) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) { errors.push_back(entry.text); });
    SetText(Find("Label"), "{0} of {1}").Format(1);
    EXPECT_EQ(Shown(), "{0} of {1}");
    EXPECT_EQ(errors.size(), 1u);
    SetText(Find("Nothing"), "is written nowhere").Format(1);
    EXPECT_EQ(TextUtil::GetText(Find("Nothing")), "is written nowhere");
}

TEST_F(TextsTest, ArgumentsGoWithTheirText) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) { errors.push_back(entry.text); });
    int asked = 0;
    SetText(Find("Label"), "{0}").Format([&] { return ++asked; });
    SetText(Find("Label"), "{0} of {1}").Format(1, 2);
    EXPECT_EQ(Shown(), "1 of 2");
    SetText(Find("Label"), "A town called {0}");
    asked = 0;
    Step();
    EXPECT_EQ(Shown(), "A town called {0}");
    EXPECT_EQ(asked, 0);
    EXPECT_TRUE(errors.empty());
}

TEST_F(TextsTest, ReadingsAreNotShown) {
    const std::vector<std::pair<std::string, std::string>> cases = {
        {"<r=よ>読</r>み", "読み"},
        {"<R=\"えき\">駅</R>と<r=えき>駅</r>", "駅と駅"},
        {"<r=えき>駅\n</r>", "<r=えき>駅\n</r>"},
        {"<r=えき>駅", "<r=えき>駅"},
        {"駅</r> <b>a</b> <r=x>b</r>", "駅</r> <b>a</b> b"},
        {"no tag", "no tag"}};
    for (const auto& [text, shown] : cases) EXPECT_EQ(GlyphorRubyUtil::RemoveRubyTag(text), shown);
    SetText(Find("Label"), "<r=よ>読</r>み{0}").Format("<r=もの>物</r>");
    EXPECT_EQ(Shown(), "読み物");
}

TEST_F(TextsTest, ScenesNameTexts) {
    Ref<SceneObject> ui = Make(R"(
UI:
  +Canvas:
  Short: {Face: {+Text: }, textID: はい}
  Long: {+Text: , +Localize: {textID: {key: missing, value: instead}}}
  Empty: {+Text: {text: stays}, +Localize: }
  Missing: {+Text: , textID: text/無い}
  Hidden: {active: false, +Text: , textID: count}
)");
    // Also before it is seen for the first time.
    TextUtil::Text(ui->GetTransform()->TryFindChild("Hidden")).Format(3);
    auto shown = [&](std::string_view path) {
        return ui->GetTransform()->TryFindChild(path)->GetSceneObject()->GetComponent<Text>().GetText();
    };
    EXPECT_EQ(shown("Short/Face"), "はい");
    EXPECT_EQ(shown("Long"), "instead");
    EXPECT_EQ(shown("Empty"), "stays");
    EXPECT_EQ(shown("Missing"), "text/無い");
    Speak("en", "US");
    EXPECT_EQ(shown("Short/Face"), "Yes");
    ui->GetTransform()->TryFindChild("Hidden")->GetSceneObject()->SetActive(true);
    EXPECT_EQ(shown("Hidden"), "3 cars");
    // Their sheet may come later.
    Register({{"missing", "en", "", "found"}});
    EXPECT_EQ(shown("Long"), "found");

    // What code has written stays when the object comes and goes.
    Ref<SceneObject> face = ui->GetTransform()->TryFindChild("Short/Face")->GetSceneObject();
    SetText(face, "OK");
    face->SetActive(false);
    face->SetActive(true);
    EXPECT_EQ(shown("Short/Face"), "OK");
    face->GetComponent<Localize>().SetTextID({"count", ""});
    EXPECT_EQ(shown("Short/Face"), "{0} cars");
    face->SetActive(false);
    face->GetComponent<Localize>().SetTextID({"はい", ""});
    face->SetActive(true);
    EXPECT_EQ(shown("Short/Face"), "Yes");
    face->GetComponent<Localize>().SetTextID({});
    EXPECT_EQ(shown("Short/Face"), "");
}

TEST_F(TextsTest, ValuesOfDataMapsAreWritten) {
    Ref<SceneObject> label = Find("Label");
    Ref<DynamicDataMap> map = DynamicDataMap::Require(label, "Village");
    map->Register("lamps", 3);
    map->Register("name", "Midori");
    Ref<SceneObject> score = Make(R"(
Score:
  +Text:
  +DataMapTextSetter: {format: "{1}: {0}", keys: [{category: Village, name: lamps}, {category: Village, name: name}]}
)",
                                  label);
    Step();
    auto shown = [&] { return score->GetComponent<Text>().GetText(); };
    EXPECT_EQ(shown(), "Midori: 3");
    map->Register("lamps", 4);
    map->Register("name", "Village");
    Step();
    EXPECT_EQ(shown(), "Village: 4");
}

TEST_F(TextsTest, ARectangleCanBeAsLargeAsItsText) {
    Ref<SceneObject> ui = Make(R"(
UI:
  +Canvas:
  Both: {rect: centre 0 0 10 10, +Text: {text: abc, style: {size: 20}}, +TextSizer: {padding: [8, 4]}}
  High: {rect: centre 0 0 60 10, +Text: {text: いろはにほへと, style: {size: 20}}, +TextSizer: {controlAxes: Vertical}}
  Small: {rect: centre 0 0 10 10, +Text: {text: a, style: {size: 20}}, +TextSizer: {minSize: [90, 80], maxSize: [50, 40]}}
  Frame: {rect: centre 0 0 10 10, +TextSizer: {text: Frame/Words, padding: [8, 4]}, Words: {rect: fill, +Text: {text: abc, style: {size: 20}}}}
)");
    Step();
    auto text = [&](std::string_view path) -> Text& {
        return ui->GetTransform()->TryFindChild(path)->GetSceneObject()->GetComponent<Text>();
    };
    constexpr float infinite = std::numeric_limits<float>::infinity();
    Vector2 letters = text("Both").PreferredSize({infinite, infinite});
    EXPECT_EQ(text("Both").GetRect().Size(), (letters + Vector2{8, 4}));
    EXPECT_EQ(text("Frame/Words").GetRect().Size(), (letters + Vector2{8, 4}));
    EXPECT_EQ(text("High").GetRect().Size().x, 60);
    EXPECT_EQ(text("High").GetLayout().lines.size(), 3u);
    EXPECT_EQ(text("High").GetRect().Size().y, text("High").GetLayout().preferredSize.y);
    EXPECT_EQ(text("Small").GetRect().Size(), (Vector2{90, 80}));

    text("Both").SetText("abcdef");
    text("High").GetRect().SetSize({200, 5});
    Step();
    EXPECT_GT(text("Both").GetRect().Size().x, letters.x + 20);
    EXPECT_EQ(text("High").GetLayout().lines.size(), 1u);
}

TEST_F(TextsTest, ARectangleFitsLinesThatEndBetweenWords) {
    Ref<SceneObject> ui = Make(R"(
UI:
  +Canvas:
  Paper: {rect: centre 0 0 200 900, +Text: {style: {size: 20}}, +AutomaticLineBreak: }
  Sign: {rect: centre 0 0 30 30, +Text: {style: {size: 20}}, +AutomaticLineBreak: , +TextSizer: {maxSize: [200, 900]}}
  Column: {rect: centre 0 0 200 30, +Text: {style: {size: 20}}, +AutomaticLineBreak: , +TextSizer: {controlAxes: Vertical}}
  Frame:
    rect: centre 0 0 30 30
    +TextSizer: {text: Frame/Words, padding: [8, 4], maxSize: [200, 900]}
    Words: {rect: fill 4 2 4 2, +Text: {style: {size: 20}}, +AutomaticLineBreak: }
)");
    auto text = [&](std::string_view path) -> Text& {
        return ui->GetTransform()->TryFindChild(path)->GetSceneObject()->GetComponent<Text>();
    };
    const char* story = "赤い電車が町のはしを走る。駅長さんは手をふった。ここはあなたの鉄道模型です。";
    for (const char* told : {story, "はい", story}) {
        SCOPED_TRACE(told);
        for (const char* name : {"Paper", "Sign", "Column", "Frame/Words"}) SetText(&text(name), told);
        Vector2 size = text("Paper").GetLayout().preferredSize;
        for (int i = 0; i < 3; i++) {
            Step();
            for (const char* name : {"Sign", "Column", "Frame/Words"}) {
                EXPECT_EQ(text(name).GetText(), text("Paper").GetText()) << name;
                Vector2 wanted{name[0] == 'C' ? 200 : size.x, size.y};
                EXPECT_LT(Distance(text(name).GetRect().Size(), wanted), 0.01f) << name;
            }
        }
    }
}

TEST_F(TextsTest, ToolsFindTheRowsOfAnySheet) {
    struct Names final : Datasheet<std::string> {};
    Ref<DatasheetBase> sheet = New<Names>();
    static_cast<Names&>(*sheet).values = {"Midori", "Minato"};
    std::string all;
    ASSERT_EQ(sheet->GetElementType(), typeid(std::string));
    sheet->VisitList([&](void* row) { all += *static_cast<std::string*>(row); });
    EXPECT_EQ(all, "MidoriMinato");
}

TEST_F(TextsTest, DistancesOfTexts) {
    const std::vector<std::tuple<std::string, std::string, int>> cases = {
        {"abc", "abd", 1}, {"abc", "ab", 1},          {"abc", "xyz", 3},  {"", "abc", 3},
        {"", "", 0},       {"まちの駅", "町の駅", 2}, {"abcd", "acbd", 1}};
    for (const auto& [a, b, distance] : cases) {
        EXPECT_EQ(TextFun::EditDistance(a, b), distance) << a << " " << b;
        EXPECT_EQ(TextFun::EditDistance(b, a), distance) << b << " " << a;
    }
    EXPECT_EQ(TextFun::EditDistanceSearch("ab", "abc"), 1001);
    EXPECT_EQ(TextFun::EditDistanceSearch("みどりの駅", "駅"), 4 - 16);
}

TEST_F(TextsTest, ARunningNumberAllocatesNothing) {
    Ref<SceneObject> label = Find("Label");
    SetText(label, "{0} / {1}点");
    auto count = [&] {
        for (int points = 100000; points < 100020; points++) {
            TextUtil::Text(label).Format(points, 5);
            label->GetComponent<Text>().GetLayout();
        }
    };
    count();  // The font gets to know the numbers.
    Allocations allocations;
    count();
    EXPECT_EQ(allocations.Count(), 0);
    EXPECT_EQ(Shown(), "100019 / 5点");
}

}  // namespace
}  // namespace Zelk
