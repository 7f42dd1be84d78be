#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/scene/Component.h"
#include "scene_objects/Fwd.h"

namespace Zelk {

/// Lets several others decide together whether an object is seen: hidden while nobody asks for it, and
/// otherwise as the first of those wants who ask.
class SetActiveCountRef final : public Component {
public:
    static const Type<SetActiveCountRef> type;
    std::shared_ptr<ControlToken<bool>> Register(bool visible = true, bool enable = false);

private:
    void Init();
    std::shared_ptr<ControlTokenTable<bool>> table;  // Since the first request.
};

}  // namespace Zelk
