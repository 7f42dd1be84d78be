#include <gmock/gmock.h>

#include "Player.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Text.h"
#include "samples/TestSaveData.h"

using namespace Engine;
using testing::HasSubstr;
using testing::Not;

namespace {

/// On the sample scene with all kinds of texts.
class TextsPlayTest : public testing::Test {
protected:
    TextsPlayTest() { player.Wait(5); }
    /// The choice is saved, and other tests expect English.
    void TearDown() override { player.Tap("Language/English"); }
    std::size_t LinesOfStory() const { return player.Get<Text>("Story/Text").GetLayout().lines.size(); }

    Player player{"Texts", {1280, 720}};
};

TEST_F(TextsPlayTest, AnotherLanguageChangesEveryTextInPlace) {
    const std::vector<std::tuple<const char*, const char*, const char*>> texts = {
        {"Sign/Text", "3両の電車", "A train of 3"},         {"Clock/Text", "秒", " seconds"},
        {"Story/Text", "みどりの谷を", "the green valley"}, {"Train", "みどりの谷", "Green Valley Station"},
        {"Speech/Text", "ようこそ！", "Welcome!"},          {"Cars/Number", "× 3", "× 3"},
        {"Visitor/Text", "人目の", "Visitor number "}};
    player.Tap("Language/Japanese");
    player.Look("Japanese");
    for (const auto& [name, japanese, english] : texts) EXPECT_THAT(player.TextOf(name), HasSubstr(japanese));
    float width = player.Get<Text>("Train").GetRect().Size().x;
    player.Tap("Language/English");
    player.Wait(2);
    player.Look("English");
    for (const auto& [name, japanese, english] : texts) EXPECT_THAT(player.TextOf(name), HasSubstr(english));
    EXPECT_GT(player.Get<Text>("Train").GetRect().Size().x, width);
    player.Tap("Language/Japanese");
    EXPECT_EQ(player.TextOf("Train"), "みどりの谷");
}

TEST_F(TextsPlayTest, EachStartOfTheGameIsOneVisitorMore) {
    Ref<TestNs::TestSaveData> record = TestNs::TestSaveData::Instance();
    int before = record->Value();
    record->Save();
    record->Dispose();
    EXPECT_EQ(TestNs::TestSaveData::Instance()->Value(), before + 1);
}

TEST_F(TextsPlayTest, TextsFollowWhatThePlayerDoes) {
    player.Tap("Language/Japanese");
    player.Tap("Cars/More");
    player.Wait();
    EXPECT_EQ(player.TextOf("Cars/Number"), "× 4");
    EXPECT_EQ(player.TextOf("Sign/Text"), "4両の電車");
    std::string time = player.TextOf("Clock/Text");
    player.WaitSeconds(0.2);
    EXPECT_NE(player.TextOf("Clock/Text"), time);

    std::size_t lines = LinesOfStory();
    player.Drag("Width/Way/Knob", {-300, 0});
    player.Look("Narrow");
    EXPECT_GT(LinesOfStory(), lines);

    std::string first = player.TextOf("Speech/Text");
    player.Tap("Speech");
    EXPECT_THAT(player.TextOf("Speech/Text"), Not(HasSubstr("ようこそ")));
    for (int i = 0; i < 10 && player.TextOf("Speech/Text") != first; i++) player.Tap("Speech");
    EXPECT_EQ(player.TextOf("Speech/Text"), first);
}

}  // namespace
