/*
 * Opens dialogs from buttons and writes their answers onto a sign. A button calls a short method
 * that passes a pointer to one of the dialog coroutines to Show. Show starts Run and returns at
 * once; Run waits for the coroutine and puts the string it returns onto the sign. ShowAll uses the
 * same coroutines one after another, so a new dialog needs a coroutine, a button method with its
 * name in the type, and a place in that list. Notice and Hint have no answer and leave the sign
 * alone.
 */
#include <string>

#include "game/common/dialogs/MirokDialogManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/dialogs/DialogLayers.h"
#include "zelk/ui/dialogs/InformationView.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;

/// A sample: the scene "Dialogs", where each button opens another dialog, and a sign shows the answer.
class DialogShow final : public Component {
public:
    static const Type<DialogShow> type;

private:
    void OnStart() override;

    using Text = Task<std::string>;

    // Buttons need a plain method without a result, so these only choose the coroutine.
    void Message() { Show(&DialogShow::Tell); }
    void Question() { Show(&DialogShow::Ask); }
    void Sort() { Show(&DialogShow::Choose); }
    void Comment() { Show(&DialogShow::Write); }
    void Name() { Show(&DialogShow::GiveName); }
    void Photo() { Show(&DialogShow::Enlarge); }
    void Licence() { Show(&DialogShow::Read); }
    void Stack() { Show(&DialogShow::AskTwice); }
    void All() { Show(&DialogShow::ShowAll); }
    void Notice();
    /// Everything but two things is dark for a moment, and one of them changes.
    void Hint();
    Task<> Move(std::shared_ptr<ControlToken<Ref<SceneObject>>> hole);

    // These wait for the player and return what the sign is to say.
    Text Tell();
    Text Ask();
    Text Choose();
    Text Write();
    Text GiveName();
    Text Enlarge();
    Text Read();
    Text AskTwice();
    Text ShowAll();

    /// Opens it and writes its answer onto the sign: the id of a text, or what the player has written.
    void Show(Text (DialogShow::*dialog)());
    Task<> Run(Text (DialogShow::*dialog)());

    // Saved.
    Ref<Picture> photo;
    // Needs a parent, which Move lights up in its place.
    Ref<SceneObject> sign;
    // Registered as the priority selectable at the start, and lit by Hint until Move changes the
    // hole.
    Ref<SceneObject> hinted;
};

// The names by which a scene finds the buttons' methods. The coroutines are not among them, as
// they are reached through Show.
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

void DialogShow::OnStart() {
    const Ref<InputMonitor>& monitor = InputMonitor::Instance();
    monitor->SetCursor("Pin");
    monitor->RegisterPrioritySelectable(true, hinted);
}

void DialogShow::Show(Text (DialogShow::*dialog)()) {
    // The lambda is not a coroutine itself. It passes the pointer on to Run, whose frame keeps a
    // copy of it.
    AsyncForget(this, [this, dialog] { return Run(dialog); });
}

Task<> DialogShow::Run(Text (DialogShow::*dialog)()) {
    // Stands there while the dialog is open, in place of the last answer.
    TextUtil::SetText(sign, "…");
    // The dialog is awaited before the text is set, so the sign changes only when the answer is
    // there.
    TextUtil::SetTextLocalized(sign, co_await (this->*dialog)());
}

DialogShow::Text DialogShow::Tell() {
    co_await MirokDialogManager::ShowMessageDialog(TextUtil::Localized("text/赤い電車が駅に着きました。"));
    co_return "text/読みました";
}

DialogShow::Text DialogShow::Ask() {
    // True for OK; the sign then says that the tracks will be cleared away, and otherwise that
    // they stay.
    bool isSure = co_await MirokDialogManager::ShowWarningDialogOKCancel(
        TextUtil::Localized("text/線路を全部片づけますか？"));
    co_return isSure ? "text/片づけます" : "text/このままにします";
}

DialogShow::Text DialogShow::Choose() {
    std::vector<std::string> orders{"text/名前の順", "text/新しい順", "text/長い順",
                                    "text/速い順",   "text/色の順",   "text/好きな順"};
    // Translated in place, because the dialog is given the texts themselves. The answer below is
    // therefore a translated text, or an id if nothing was chosen.
    for (std::string& order : orders) order = TextUtil::Localized(order);
    int chosen = co_await MirokDialogManager::ShowSortDialog(TextUtil::Localized("text/ならべかた"), orders);
    // A negative number means no choice and must not become an index. A 2 gives the third order.
    co_return chosen < 0 ? "text/そのまま" : orders[std::size_t(chosen)];
}

DialogShow::Text DialogShow::Write() {
    // Without a value the player has written nothing to show, and the id of a fallback text goes
    // onto the sign.
    co_return (co_await MirokDialogManager::ShowInputCommentDialog("")).value_or("text/コメントなし");
}

DialogShow::Text DialogShow::GiveName() {
    co_return (co_await MirokDialogManager::ShowInputNameDialog("")).value_or("text/名前なし");
}

DialogShow::Text DialogShow::Enlarge() {
    co_await MirokDialogManager::ShowThumbnailExpandView(photo);
    co_return "text/写真を見ました";
}

DialogShow::Text DialogShow::Read() {
    // A heading, an empty line and six numbered rules with the same sentence, to have a text of
    // some length.
    std::string text = TextUtil::Localized("text/おもちゃの町のきまり") + "\n\n";
    for (int i = 1; i <= 6; i++)
        text += std::to_string(i) + ". " + TextUtil::Localized("text/電車は線路の上を走ります。") + "\n";
    co_await OverlayDialogLayer::Instance()->ShowFullTextDialog(text);
    co_return "text/全部読みました";
}

DialogShow::Text DialogShow::AskTwice() {
    const Ref<OverlayDialogLayer>& below = OverlayDialogLayer::Instance();
    // Whoever says no here gets his answer at once, and no second dialog opens.
    if (!co_await below->ShowMessageOKCancelDialog(TextUtil::Localized("text/もうひとつ開きますか？")))
        co_return "text/ひとつで十分です";
    // The second one opens while the first is still there.
    AsyncForget(this, [] {
        return MirokDialogManager::ShowMessageDialog(TextUtil::Localized("text/これが上のダイアログです。"));
    });
    // The dialog above was started without waiting for it. Awaited, it would have to be closed
    // before this one could open.
    co_await below->ShowMessageOKDialog(TextUtil::Localized("text/これが下のダイアログです。"));
    co_return "text/ふたつとも閉じました";
}

// Each answer stays on the sign while the next dialog is open. ShowAll must not be in its own
// list, or it would never end.
DialogShow::Text DialogShow::ShowAll() {
    for (auto dialog :
         {&DialogShow::Tell, &DialogShow::Ask, &DialogShow::Choose, &DialogShow::Write, &DialogShow::GiveName,
          &DialogShow::Enlarge, &DialogShow::Read, &DialogShow::AskTwice})
        TextUtil::SetTextLocalized(sign, co_await (this->*dialog)());
    co_return "text/おしまい";
}

// Not through Show, because there is nothing to wait for.
void DialogShow::Notice() { InformationView::Instance()->ShowSuccessedMessage(); }

// Takes the token by value, so the coroutine holds on to it during the wait. The hole then moves
// from `hinted` to the object around the sign.
Task<> DialogShow::Move(std::shared_ptr<ControlToken<Ref<SceneObject>>> hole) {
    co_await WaitMilliseconds(1500);
    hole->SetParams(sign->GetTransform()->Parent()->GetSceneObject());
}

void DialogShow::Hint() {
    // The cover and both holes get the same lifetime, so that no hole closes before the light is
    // back.
    ScreenCover::Instance()->Register(0.65f, true)->SetLifetime(3);
    ScreenCover::Instance()->RegisterHole(photo->GetSceneObject(), true)->SetLifetime(3);
    // Kept, unlike the other two, because Move changes what it shows. The photo stays lit
    // throughout.
    auto hole = ScreenCover::Instance()->RegisterHole(hinted, true)->SetLifetime(3);
    AsyncForget(this, [this, hole] { return Move(hole); });
}
