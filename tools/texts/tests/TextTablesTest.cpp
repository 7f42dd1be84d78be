#include "TextTables.h"

#include <gmock/gmock.h>

#include "engine/base/Files.h"
#include "engine/base/Saved.h"
#include "zelk/ui/texts/TextDatasheet.h"

namespace {

using Engine::Files;
using testing::ElementsAre;

class TextTablesTest : public testing::Test {
protected:
    ~TextTablesTest() override { Files::Delete(folder); }
    void Write(const std::string& table, const std::string& texts) {
        Files::CreateFolder(folder + "/texts");
        Files::Write(folder + "/texts/" + table + ".yaml", texts);
    }

    std::string folder = testing::TempDir() + "texts" + std::to_string(getpid());
};

TEST_F(TextTablesTest, AllTablesAreOneSheet) {
    Write("Dialogs", "text/はい: {ja: はい, en: \"Yes\", en_AU: Yeah}");
    Write("Title", "text/{0}両: {ja: \"{0}両\", en: \"{0} cars\"}");
    Sheet made = MakeTextSheet(folder);
    EXPECT_THAT(made.mistakes, ElementsAre());
    Engine::Ref<Zelk::TextDatasheet> sheet = Engine::New<Zelk::TextDatasheet>();
    Engine::FromJsonOverwrite(made.bytes, *sheet);
    std::vector<std::string> texts;
    sheet->GetTextAll(
        [&](const std::string& id, const std::string& language, const std::string& country,
            const std::string& text) { texts.push_back(id + "|" + language + "|" + country + "|" + text); });
    EXPECT_THAT(texts, ElementsAre("text/はい|ja||はい", "text/はい|en||Yes", "text/はい|en|AU|Yeah",
                                   "text/{0}両|ja||{0}両", "text/{0}両|en||{0} cars"));
}

TEST_F(TextTablesTest, EachMistakeHasItsPlace) {
    Write("A", "a: {ja: あ, en: a}\nb: {ja: い}\nc: {ja: \"{0}両\", en: cars}");
    Write("B", "a: {ja: あ, en: a}");
    EXPECT_THAT(MakeTextSheet(folder).mistakes,
                ElementsAre(testing::StartsWith("texts/A.yaml:2: "),
                            "texts/A.yaml:3: this text has other places than the Japanese one",
                            "texts/B.yaml:1: 'a' stands in texts/A.yaml:1 already"));
}

}  // namespace
