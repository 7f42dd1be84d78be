#include "samples/DialogShow.h"

#include "front_end/dialogs/MirokDialogManager.h"
#include "input/gamepad/InputMonitor.h"
#include "ui/covers/ScreenCover.h"
#include "ui/dialogs/DialogLayers.h"
#include "ui/dialogs/InformationView.h"
#include "ui/texts/TextUtil.h"

using namespace Zelk;

const Type<DialogShow> DialogShow::type{"DialogShow",
                                        Component::type,
                                        {{"photo", &DialogShow::photo},
                                         {"sign", &DialogShow::sign},
                                         {"hinted", &DialogShow::hinted},
                                         {"Message", &DialogShow::Message},
                                         {"Question", &DialogShow::Question},
                                         {"Sort", &DialogShow::Sort},
                                         {"Comment", &DialogShow::Comment},
                                         {"Name", &DialogShow::Name},
                                         {"Photo", &DialogShow::Photo},
                                         {"Licence", &DialogShow::Licence},
                                         {"Stack", &DialogShow::Stack},
                                         {"All", &DialogShow::All},
                                         {"Notice", &DialogShow::Notice},
                                         {"Hint", &DialogShow::Hint}}};

void DialogShow::OnStart() { InputMonitor::Instance()->RegisterPrioritySelectable(true, hinted); }

void DialogShow::Show(Text (DialogShow::*dialog)()) {
    StartTaskEndingWith(this, [this, dialog] { return Run(dialog); });
}

Task<> DialogShow::Run(Text (DialogShow::*dialog)()) {
    TextUtil::SetText(sign, "…");
    TextUtil::SetText(sign, co_await (this->*dialog)());
}

DialogShow::Text DialogShow::Tell() {
    co_await MirokDialogManager::ShowMessageDialog("赤い電車が 駅に 着きました。");
    co_return "読みました";
}

DialogShow::Text DialogShow::Ask() {
    bool isSure = co_await MirokDialogManager::ShowMessageDialogOKCancel("線路を 全部 片づけますか？");
    co_return isSure ? "片づけます" : "このままに します";
}

DialogShow::Text DialogShow::Choose() {
    std::vector<std::string> orders{"名前の順", "新しい順", "長い順", "速い順", "色の順", "好きな順"};
    int chosen = co_await MirokDialogManager::ShowSortDialog("ならべかた", orders);
    co_return chosen < 0 ? "そのまま" : orders[std::size_t(chosen)];
}

DialogShow::Text DialogShow::Write() {
    co_return (co_await MirokDialogManager::ShowInputCommentDialog("")).value_or("コメントなし");
}

DialogShow::Text DialogShow::GiveName() {
    co_return (co_await MirokDialogManager::ShowInputNameDialog("")).value_or("名前なし");
}

DialogShow::Text DialogShow::Enlarge() {
    co_await MirokDialogManager::ShowThumbnailExpandView(photo);
    co_return "写真を 見ました";
}

DialogShow::Text DialogShow::Read() {
    std::string text = "おもちゃの 町の きまり\n\n";
    for (int i = 1; i <= 6; i++) text += std::to_string(i) + ". 電車は 線路の 上を 走ります。\n";
    co_await OverlayDialogLayer::Instance()->ShowFullTextDialog(text);
    co_return "全部 読みました";
}

DialogShow::Text DialogShow::AskTwice() {
    const Ref<OverlayDialogLayer>& below = OverlayDialogLayer::Instance();
    if (!co_await below->ShowMessageOKCancelDialog("もう ひとつ 開きますか？")) co_return "ひとつで 十分です";
    // The second one opens while the first is still there.
    StartTaskEndingWith(this,
                        [] { return MirokDialogManager::ShowMessageDialog("これが 上の ダイアログです。"); });
    co_await below->ShowMessageOKDialog("これが 下の ダイアログです。");
    co_return "ふたつとも 閉じました";
}

DialogShow::Text DialogShow::ShowAll() {
    for (auto dialog :
         {&DialogShow::Tell, &DialogShow::Ask, &DialogShow::Choose, &DialogShow::Write, &DialogShow::GiveName,
          &DialogShow::Enlarge, &DialogShow::Read, &DialogShow::AskTwice})
        TextUtil::SetText(sign, co_await (this->*dialog)());
    co_return "おしまい";
}

void DialogShow::Notice() { InformationView::Instance()->ShowSuccessedMessage(); }

void DialogShow::Hint() {
    ScreenCover::Instance()->Register(0.65f, true)->SetLifetime(3);
    ScreenCover::Instance()->RegisterHole(hinted, true)->SetLifetime(3);
}
