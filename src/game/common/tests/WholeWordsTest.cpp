#include "engine/base/Text.h"
#include "engine/ui/Text.h"
#include "game/master_data/MTrainSeries.h"
#include "game/master_data/MTutorial.h"
#include "game/master_data/Tables.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

namespace {

/// Japanese as players read it: what is longer than a line goes on after a phrase, and never inside a word.
class WholeWordsTest : public LibraryUiTest {
protected:
    static void Expect(const char* path, std::string_view text) {
        Text& label = Get<Text>(path);
        TextUtil::SetText(&label, text);
        std::u16string_view shown = label.GetLayout().text;
        for (const TextLine& line : label.GetLayout().lines) {
            std::u16string_view before = shown.substr(0, std::size_t(line.first));
            if (before.ends_with('\n')) before.remove_suffix(1);
            bool isWhole =
                before.empty() || std::u16string_view(u" 、。！？」").find(before.back()) != before.npos;
            EXPECT_TRUE(isWhole) << path << ": " << label.GetText();
        }
        EXPECT_LE(label.GetLayout().preferredSize.y, label.GetRect().Size().y + 1) << path << ": " << text;
    }
};

TEST_F(WholeWordsTest, StayWholeWhereTextsAreLong) {
    TextManager::Instance()->ChangeLanguage("ja", "JP");
    Read(R"(
UI:
  +Canvas:
  +CanvasScaler:
  Tutorial: {use: TutorialDialog}
  Train: {use: GallaryTrainView}
  Photo: {use: PhotoDialog}
  Question: {use: SystemDialog}
  Layout: {use: Screens/LayoutUI, Message: {active: true}}
)");
    for (const MTutorial& tutorial : MTutorial::Table().All())
        for (std::string_view page : Split(tutorial.GetText(), "--"))
            Expect("Tutorial/SafeArea/Panel/TutorialText", Trim(page));
    for (const MTrainSeries& series : MTrainSeries::Table().All())
        Expect("Train/Details/Panel/Comment", series.GetDescription());
    Expect("Photo/Middle/Panel/InformationText", TextUtil::Localized("text/しゃしんをとりました"));
    for (const char* text :
         {"text/レイアウトを初期化します", "text/ほぞんできませんでした", "text/ほぞんしないでおわりますか",
          "text/いまはひらけません", "text/カメラがセットされている電車が一つも配置されていません"})
        Expect("Question/Panel/View/InformationText", TextUtil::Localized(text));
    for (const char* reason :
         {"text/すでに置かれている車両とシリーズが違います", "text/すでに先頭車両が置かれています",
          "text/これ以上連結できません", "text/この車両は先頭に置けません",
          "text/この車両は中間車両にできません", "text/この車両は最後尾にできません",
          "text/高速鉄道はこのレイアウトに配置できません"})
        Expect("Layout/Message/Text", TextUtil::Localized(reason));
}

}  // namespace
