#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/base/Object.h"
#include "engine/ui/Fwd.h"

namespace Zelk {

/// Hides the whole UI while anybody wants it: for pictures, and behind a black screen. What others have
/// culled stays so.
class UIHiddenManager final : public Object {
public:
    static const Type<UIHiddenManager> type;
    static const Ref<UIHiddenManager>& Instance();
    UIHiddenManager();

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return table.Register(enable); }
    bool IsHidden() const { return table.Enabled(); }

    /// Gives everything back for as long as it lives, for whoever culls parts of the UI and must know what
    /// the others have culled.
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
