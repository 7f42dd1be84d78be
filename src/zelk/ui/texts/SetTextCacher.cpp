#include "zelk/ui/texts/SetTextCacher.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Stream.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {

SetTextCacher::Content& SetTextCacher::Change() {
    if (content.use_count() > 1) content = std::make_shared<Content>(*content);
    return *content;
}

void SetTextCacher::SetText(std::string_view newText) {
    if (newText == content->text) return;
    Change().text = newText;
    isModified = true;
}

void SetTextCacher::FormatList(std::span<const TextArg> arguments) {
    auto isEqual = [](const TextArg& a, const TextArg& b) { return a.Eq(b); };
    if (std::ranges::equal(arguments, content->argList, isEqual)) return;
    subscriptions.clear();
    Change().argList.assign(arguments.begin(), arguments.end());
    Subscribe();
    isModified = true;
}

void SetTextCacher::Subscribe() {
    isAskedEveryFrame = std::ranges::any_of(content->argList, &TextArg::IsCallback);
    for (std::size_t i = 0; i < content->argList.size(); i++)
        if (content->argList[i].IsStream())
            subscriptions.push_back(content->argList[i].OnChanged().Subscribe([this, i] {
                if (content->argList[i].Update()) isModified = true;
            }));
}

void SetTextCacher::CheckCB() {
    if (!isAskedEveryFrame) return;
    std::shared_ptr<Content> present = content;
    for (TextArg& argument : present->argList)
        if (argument.IsCallback() && argument.Update()) isModified = true;
}

void SetTextCacher::BuildText(std::string& builder) const {
    std::shared_ptr<const Content> present = content;
    try {
        TextUtil::AppendFormatText(builder, present->text, present->argList);
    } catch (const FormatError& error) {
        Log::Error(error.what());
        builder += present->text;
    }
}

}  // namespace Zelk
