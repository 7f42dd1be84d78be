#include "zelk/ui/scripts/AsyncUtil.h"

#include "engine/base/Text.h"
#include "engine/ui/Text.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

class AsyncUtilTest : public LibraryUiTest {
protected:
    /// How many seconds the task takes; at most ten.
    double SecondsOf(const Task<>& task) {
        double start = clock.Seconds();
        while (!task.IsDone() && clock.Seconds() < start + 10) Step();
        return clock.Seconds() - start;
    }
};

TEST_F(AsyncUtilTest, ChangesTheSpeedOfTimeForAWhile) {
    for (float scale : {0.f, .5f, 2.f}) {
        Task<> change = AsyncUtil::ChangeTimeScale(scale, .5f);
        EXPECT_EQ(Time::Scale(), scale);
        // Game time, but no sooner than in real time.
        EXPECT_NEAR(SecondsOf(change), scale == .5f ? 1 : .5, .04) << scale;
        EXPECT_EQ(Time::Scale(), 1);
    }
}

TEST_F(AsyncUtilTest, FadesAndTurnsBlackAtOnce) {
    Read("Camera: {+Camera: {clearMode: Color, background: '#FFFFFF'}}");
    auto shown = [this] {
        Step();
        return Shown(96, 54);
    };
    EXPECT_NEAR(SecondsOf(AsyncUtil::Fadeout(.5f)), .5, .05);
    EXPECT_EQ(shown(), Color32(0, 0, 0));
    EXPECT_NEAR(SecondsOf(AsyncUtil::Fadein(.5f)), .5, .05);
    EXPECT_EQ(shown(), Color32(255, 255, 255));
    EXPECT_TRUE(AsyncUtil::Fadeout(0).IsDone());
    EXPECT_EQ(shown(), Color32(0, 0, 0));
    EXPECT_TRUE(AsyncUtil::Fadein(0).IsDone());
    EXPECT_EQ(shown(), Color32(255, 255, 255));
}

TEST_F(AsyncUtilTest, WaitsForATouchThatNothingElseGets) {
    Task<> touch = AsyncUtil::WaitForTouch();
    StepSeconds(.5);
    EXPECT_FALSE(touch.IsDone());
    Task<> behind = AsyncUtil2::WaitTouch();
    Tap(Vector2{50, 50});
    EXPECT_TRUE(touch.IsDone());
    EXPECT_FALSE(behind.IsDone());
    StepSeconds(.5);
    Tap(Vector2{50, 50});
    Step(2);
    EXPECT_TRUE(behind.IsDone());
}

TEST_F(AsyncUtilTest, WritesPageByPage) {
    Read("UI: {+Canvas: , Label: {rect: centre 0 0 100 24, +Text: {style: {size: 20}}}}");
    const Text& label = Get<Text>("Label");
    Task<> play = AsyncUtil2::PlayText(Find("Label"), "one two three four five six seven eight nine ten");
    EXPECT_EQ(label.MaxVisibleCharacters(), 1);
    std::string first = label.GetText();
    StepSeconds(.05);
    EXPECT_NEAR(label.MaxVisibleCharacters(), 6, 2);
    EXPECT_GT(SecondsOf(play), .3);
    EXPECT_TRUE(play.IsDone());
    EXPECT_NE(label.GetText(), first);
}

TEST_F(AsyncUtilTest, ALabelOfOneLineShowsAllPagesAndThenTheNextText) {
    Read("UI: {+Canvas: , Label: {rect: centre 0 0 100 24, +Text: {style: {size: 20, overflow: Pages}}}}");
    Text& label = Get<Text>("Label");
    auto withoutBlanks = [](const std::string& text) {
        return ReplaceAll(ReplaceAll(text, " ", ""), "\n", "");
    };
    for (const std::string sentence :
         {"one two three four five six seven eight nine ten",
          "Electricitysubstations are quite unpronounceable", "There is no train.\n\nTake the bus."}) {
        Task<> play = AsyncUtil2::PlayText(Find("Label"), sentence);
        std::string all, last;
        while (!play.IsDone()) {
            if (label.GetText() != last) all += last = label.GetText();
            EXPECT_EQ(label.GetLayout().pageCount, 1) << last;
            Step();
        }
        EXPECT_EQ(withoutBlanks(all), withoutBlanks(sentence));
        label.SetText("next");
        EXPECT_EQ(label.MaxVisibleCharacters(), -1);
    }
}

TEST_F(AsyncUtilTest, WritesWordByWordWhereOthersShowTheText) {
    Ref<SceneObject> sign = SceneObject::Create("Sign");
    bool mayEnd = false;
    auto play = [&](const std::string& text) {
        mayEnd = false;
        return AsyncUtil2::PlayText2(sign, text, [] { return false; }, [&] { return mayEnd; });
    };
    auto shown = [&](double seconds) {
        StepSeconds(seconds);
        return TextUtil::GetText(sign);
    };
    Task<> words = play("green <b>hills</b>");
    EXPECT_EQ(TextUtil::GetText(sign), "green");
    EXPECT_EQ(shown(.2), "green <b>hills</b>");
    EXPECT_FALSE(words.IsDone());
    TextUtil::SetText(sign, "closed");
    mayEnd = true;
    Step(2);
    EXPECT_TRUE(words.IsDone());
    EXPECT_EQ(TextUtil::GetText(sign), "green <b>hills</b>");

    Task<> letters = play("みどりの谷を電車がゆっくり走ります");
    EXPECT_EQ(TextUtil::GetText(sign), "み");
    EXPECT_THAT(shown(.05),
                testing::AllOf(testing::StartsWith("みどり"), testing::Not(testing::HasSubstr("走"))));
    mayEnd = true;
    EXPECT_LT(SecondsOf(letters), .3);

    Task<> open = play("a <b");
    EXPECT_EQ(shown(.05), "a <b");
    mayEnd = true;
    Step(2);
    EXPECT_TRUE(open.IsDone());
}

}  // namespace
}  // namespace Zelk
