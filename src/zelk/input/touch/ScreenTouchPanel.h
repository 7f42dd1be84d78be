#pragma once

#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// The touch panel behind the whole UI, for the whole run: whatever touches no button is meant for the world,
/// and comes here. End your subscriptions when you go.
class ScreenTouchPanel final : public Component {
public:
    static const Type<ScreenTouchPanel> type;
    static const Ref<TouchPanel>& Instance();

private:
    void OnCreate() override;

    Ref<TouchPanel> panel;
};

}  // namespace Zelk
