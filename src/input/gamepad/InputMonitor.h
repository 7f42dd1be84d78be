#pragma once

#include "core/Fwd.h"
#include "engine/scene/Component.h"

namespace Zelk {

/// Knows whether the player uses the screen or a gamepad, and whether gamepad actions may act now.
class InputMonitor final : public Component {
public:
    static const Type<InputMonitor> type;
    static const Ref<InputMonitor>& Instance();

    enum class ActiveType { Default, Dialog, Disable };
    ActiveType CurrentActiveType() const {
        return currentActiveTypeCount > 0 ? ActiveType::Disable : ActiveType::Default;
    }
    /// No gamepad action acts until there was an Enable for each Disable.
    void DisableCurrentActiveType() { currentActiveTypeCount++; }
    void EnableCurrentActiveType() { currentActiveTypeCount = std::max(currentActiveTypeCount - 1, 0); }

private:
    int currentActiveTypeCount = 0;
};

}  // namespace Zelk
