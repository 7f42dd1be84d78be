#pragma once

#include "core/tokens/ControlTokenTable.h"
#include "engine/ui/events/EventSystem.h"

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

    /// Does nothing while there is one.
    void Activate();
    void Deactivate();

private:
    void OnUpdate() override;

    ControlTokenTable<int> table{[](int pixels) { return pixels; }};
    Ref<SceneObject> eventSystem;
};

}  // namespace Zelk
