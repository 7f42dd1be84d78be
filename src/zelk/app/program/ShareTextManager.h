#pragma once

#include "engine/base/Object.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// The text that goes with a picture which the player shares. The first enabled request says it.
class ShareTextManager final : public Object {
public:
    static const Type<ShareTextManager> type;
    static const Ref<ShareTextManager>& Instance();

    std::shared_ptr<ControlToken<std::string>> Register(std::string text, bool enable = false) {
        return list.Register(std::move(text), enable);
    }
    /// The last one stays when it is withdrawn. Empty before there was any.
    std::string GetText() const { return list.Params(); }

private:
    ControlTokenTable<std::string> list;
};

}  // namespace Zelk
