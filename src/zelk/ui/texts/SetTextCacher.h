#pragma once

#include <vector>

#include "engine/base/Subscription.h"
#include "zelk/ui/texts/ITextArgumentFormat.h"

namespace Zelk {

/// A text and its arguments, and whether they look different from when they were last shown.
class SetTextCacher final : public ITextArgumentFormat {
public:
    bool IsModified() const { return isModified; }
    void SetModified(bool modified) { isModified = modified; }

    /// The pattern, or a text without arguments.
    void SetText(std::string_view newText);
    void FormatList(std::span<const TextArg> arguments) override;
    /// Once in each frame: asks those arguments that are functions.
    void CheckCB();
    void BuildText(std::string& builder) const;

private:
    struct Content {
        std::string text;
        std::vector<TextArg> argList;
    };
    Content& Change();
    void Subscribe();

    /// Whoever reads it keeps it: a function that gives an argument may change the text meanwhile.
    std::shared_ptr<Content> content = std::make_shared<Content>();
    std::vector<Subscription> subscriptions;  // To arguments that change.
    bool isAskedEveryFrame = false;
    bool isModified = false;
};

}  // namespace Zelk
