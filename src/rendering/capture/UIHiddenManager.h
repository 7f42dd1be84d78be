#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/base/Object.h"
#include "engine/ui/Fwd.h"

namespace Zelk {

/// Hides the whole UI while any request is enabled: for pictures, and behind a black screen. Graphics that
/// other code has culled stay culled.
class UIHiddenManager final : public Object {
public:
    static const Type<UIHiddenManager> type;
    static const Ref<UIHiddenManager>& Instance();
    UIHiddenManager();

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return table.Register(enable); }
    bool IsHidden() const { return table.Enabled(); }

    /// Shows everything again for as long as it lives, for code that culls parts of the UI and must know what
    /// other code has culled.
    class [[nodiscard]] Lifted {
    public:
        Lifted();
        Lifted(const Lifted&) = delete;
        ~Lifted();
    };

private:
    void Hide();
    void Show();

    ControlTokenTable<> table;
    std::vector<Ref<Graphic>> culled;
};

}  // namespace Zelk
