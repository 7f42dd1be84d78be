#pragma once

#include <span>

#include "zelk/ui/texts/TextArg.h"

namespace Zelk {

/// A text with places like `{0}`, and what stands there:
///
///     TextUtil::SetText(label, "{0} / {1}").Format(placed, all);
class ITextArgumentFormat {
public:
    virtual ~ITextArgumentFormat() = default;
    virtual void FormatList(std::span<const TextArg> arguments) = 0;

    template <class... Arguments>
    void Format(const Arguments&... arguments) {
        if constexpr (sizeof...(Arguments) == 0) {
            FormatList({});
        } else {
            const TextArg list[] = {TextArg(arguments)...};
            FormatList(list);
        }
    }
};

}  // namespace Zelk
