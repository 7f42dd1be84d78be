#pragma once

#include "zelk/ui/dialogs/DialogLayer.h"

namespace Zelk {

/// On the root of the template "MessageDialog": a text, and up to two buttons. DialogLayer shows it.
class MessageBox final : public Component, public IDialogResult<bool> {
public:
    static const Type<MessageBox> type;

    /// With OK; with neither button, a touch anywhere closes it.
    enum class Kind { Message, OK, OKCancel };
    void Fill(std::string_view text, Kind kind);

    /// For events of the template: cancels when one can, else the same as OK.
    void Back() { Close(!Cancel->IsActiveInHierarchy()); }
    /// True for OK.
    Task<bool> Result() override;

private:
    void OnCreate() override;
    void Close(bool answer);

    Ref<SceneObject> Buttons, OkButton, Cancel, Message;
    bool ok = false;  // Whoever sees it go without an answer has not agreed.
};

}  // namespace Zelk
