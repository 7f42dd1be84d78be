#pragma once

#include "engine/ui/events/EventSystem.h"
#include "zelk/core/tokens/ControlTokenTable.h"

namespace Zelk {

/// Says how far a finger goes before a press becomes a drag, and lends an event system while scenes are held
/// back and have none.
class EventSystemManager final : public Component {
public:
    static const Type<EventSystemManager> type;
    static const Ref<EventSystemManager>& Instance();

    /// The largest that is asked for counts; 30 without a request.
    std::shared_ptr<ControlToken<int>> RegisterDragThreshold(int pixels, bool enable) {
        return table.Register(pixels, enable);
    }

    /// From now on there is always one, also when that of the old scenes has gone: a touch may hurry the
    /// transition.
    void Activate();
    /// The scenes have their own again.
    void Deactivate();

private:
    void OnUpdate() override;
    void Lend();

    ControlTokenTable<int> table{[](int pixels) { return pixels; }};
    bool isLending = false;
    Ref<SceneObject> eventSystem;  // The one that is lent.
};

}  // namespace Zelk
