#include "zelk/ui/texts/SetTextCacher.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Stream.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

void SetTextCacher::SetText(std::string_view newText) {
    if (newText == text) return;
    text = newText;
    isModified = true;
}

void SetTextCacher::FormatList(std::span<const TextArg> arguments) {
    auto isEqual = [](const TextArg& a, const TextArg& b) { return a.Eq(b); };
    if (std::ranges::equal(arguments, argList, isEqual)) return;
    subscriptions.clear();
    argList.assign(arguments.begin(), arguments.end());
    Subscribe();
    isModified = true;
}

void SetTextCacher::Subscribe() {
    isAskedEveryFrame = std::ranges::any_of(argList, &TextArg::IsCallback);
    for (TextArg& argument : argList)
        if (argument.IsStream())
            subscriptions.push_back(argument.OnChanged().Subscribe([this, &argument] {
                if (argument.Update()) isModified = true;
            }));
}

void SetTextCacher::CheckCB() {
    if (!isAskedEveryFrame) return;
    for (TextArg& argument : argList)
        if (argument.IsCallback() && argument.Update()) isModified = true;
}

void SetTextCacher::BuildText(std::string& builder) const {
    try {
        TextUtil::AppendFormatText(builder, text, argList);
    } catch (const FormatError& error) {
        Log::Error(error.what());
        builder += text;
    }
}

}  // namespace Zelk
