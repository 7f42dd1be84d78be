#pragma once

#include "engine/base/Object.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Hides the whole UI while any request is enabled: for pictures, and behind a black screen. What appears
/// meanwhile is hidden, too.
class UIHiddenManager final : public Object {
public:
    static const Type<UIHiddenManager> type;
    static const Ref<UIHiddenManager>& Instance();
    UIHiddenManager();

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return table.Register(enable); }
    bool IsHidden() const { return table.Enabled(); }

private:
    void OnEnd() override;

    ControlTokenTable<> table;
};

}  // namespace Zelk
