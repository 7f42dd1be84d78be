#pragma once

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Shows a phone's own bar, with the time and the battery, when the game leaves room for it: upright, and
/// with a notch at the top.
class StatusBarManager final : public Object {
public:
    static const Type<StatusBarManager> type;
    static const Ref<StatusBarManager>& Instance();
    StatusBarManager();

    void Show() { SetVisible(true); }
    void Hide() { SetVisible(false); }

private:
    void SetVisible(bool isWanted);

    bool enable = false;
};

}  // namespace Zelk
