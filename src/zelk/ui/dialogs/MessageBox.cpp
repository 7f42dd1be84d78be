/*
 * Shows messages in a dialog and turns the way it is closed into an answer. The DialogLayer
 * functions at the end hand ShowFromResources() a template name and a setup, which for message
 * dialogs calls Fill() to choose text and buttons. A button stores its answer through Close(), and
 * Result() delivers it once the dialog is gone. The full-text dialog does without MessageBox and
 * fills its text itself.
 */
#include "zelk/ui/dialogs/MessageBox.h"

#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

using UISimpleButtonExt::OnClick;

const Type<MessageBox> MessageBox::type{"Zelk::MessageBox",
                                        Component::type,
                                        {{"Buttons", &MessageBox::Buttons, Bind{"%Buttons"}},
                                         {"OkButton", &MessageBox::OkButton, Bind{"%Buttons%OkButton"}},
                                         {"Cancel", &MessageBox::Cancel, Bind{"%Buttons%CancelButton"}},
                                         {"Message", &MessageBox::Message, Bind{"%Message"}},
                                         {"Back", &MessageBox::Back}}};

void MessageBox::OnCreate() {
    // First, since the subscriptions below need OkButton and Cancel to be bound.
    BindProperties(this);
    OnClick(OkButton).Subscribe(this, [this] { Close(true); });
    OnClick(Cancel).Subscribe(this, [this] { Close(false); });
}

void MessageBox::Close(bool answer) {
    // Before the dialog closes, because Result() reads ok once it has gone.
    ok = answer;
    DialogLayer::Close(GetSceneObject());
}

Task<bool> MessageBox::Result() {
    // Waits for the object and not for a button, so a touch that closes the dialog through
    // CloseByTouch() ends the wait as well, with ok still false.
    co_await WaitWhile([dialog = GetSceneObject()] { return bool(dialog); });
    co_return ok;
}

/// The whole dialog is a button that closes it.
static void CloseByTouch(const Ref<SceneObject>& dialog) {
    OnClick(dialog).Subscribe(dialog, [dialog] { DialogLayer::Close(dialog); });
    RequireComponent<BackButton>(dialog);
}

// Needs OnCreate() to have bound the fields.
void MessageBox::Fill(std::string_view text, Kind kind) {
    TextUtil::SetTextSegment(Message, text);
    if (kind == Kind::Message) {
        Buttons->SetActive(false);
        CloseByTouch(GetSceneObject());
    } else {
        if (kind == Kind::OK) {
            // Back() looks at whether Cancel is active, so with it hidden Back() answers true.
            Cancel->SetActive(false);
            TextUtil::SetTextLocalized(Find(OkButton, "%Text"), "text/わかった");
        }
        RequireComponent<BackButton>(kind == Kind::OK ? OkButton : Cancel);
    }
}

// What the layers show with it.

static DialogSetup Message(std::string text, MessageBox::Kind kind) {
    // The setup owns copies of text and kind, since it outlives this call.
    return [=](const Ref<SceneObject>& dialog) { dialog->GetComponent<MessageBox>().Fill(text, kind); };
}

Task<> DialogLayer::ShowMessageDialog(std::string text) {
    return ShowFromResources("MessageDialog", Message(text, MessageBox::Kind::Message));
}
Task<> DialogLayer::ShowMessageOKDialog(std::string text) {
    return ShowFromResources("MessageDialog", Message(text, MessageBox::Kind::OK));
}
Task<bool> DialogLayer::ShowMessageOKCancelDialog(std::string text) {
    return ShowFromResources<bool>("MessageDialog", Message(text, MessageBox::Kind::OKCancel));
}
Task<> DialogLayer::ShowFullTextDialog(std::string text) {
    return ShowFromResources("FullTextDialog", [text](const Ref<SceneObject>& dialog) {
        TextUtil::SetTextSegment(Find(dialog, "%Text"), text);
        CloseByTouch(dialog);
    });
}

}  // namespace Zelk
