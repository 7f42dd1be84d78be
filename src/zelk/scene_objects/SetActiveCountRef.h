#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// Lets several callers decide together whether an object is shown: it is hidden while no request is enabled,
/// and otherwise follows the first request.
class SetActiveCountRef final : public Component {
public:
    static const Type<SetActiveCountRef> type;
    std::shared_ptr<ControlToken<bool>> Register(bool visible = true, bool enable = false);
    /// Begins to decide before the first request, and so hides the object.
    void Init();
    /// How many requests are enabled.
    int Counter() const { return table ? table->EnabledCount() : 0; }

private:
    std::shared_ptr<ControlTokenTable<bool>> table;  // Since the first request.
};

}  // namespace Zelk
