#pragma once

#include "engine/base/Object.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Keeps the display bright while anybody wants it, though the player touches nothing.
class NeverSleepManager final : public Object {
public:
    static const Type<NeverSleepManager> type;
    static const Ref<NeverSleepManager>& Instance();
    NeverSleepManager();

    std::shared_ptr<ControlToken<>> Register(bool enable = false) { return table.Register(enable); }

private:
    ControlTokenTable<> table;
};

}  // namespace Zelk
