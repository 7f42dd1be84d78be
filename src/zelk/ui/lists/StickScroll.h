#pragma once

#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Beside a ScrollView in which nothing can be selected, such as one with a long text: a gamepad's stick, or
/// the keys for it, scroll up and down.
class StickScroll final : public Component {
public:
    static const Type<StickScroll> type;

private:
    void OnUpdate() override;

    Ref<InputActionWithHelp> scroll;  // Null until there is something to scroll.
};

}  // namespace Zelk
