#pragma once

#include "engine/base/Function.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Lets a player with a gamepad drag something of the UI, such as a part out of its tray. The thing hears of
/// a pointer that touches it, drags it along with the stick, and lets go of it.
class GamePadDragAssist final : public Component {
public:
    static const Type<GamePadDragAssist> type;
    static const Ref<GamePadDragAssist>& Instance();
    static constexpr int pointerId = 10000;

    /// Takes the element at its middle. It gets OnPointerDown, OnDrag in each frame, and OnPointerUp where
    /// the player puts it; `cancelled` is called in place of that when he thinks better of it. Either way it
    /// is the caller who ends the drag.
    void StartDragParts(const Ref<SceneObject>& element, Function<void(PointerEvent&)> cancelled);
    void EndDragParts() { element = nullptr; }
    /// The pointer is that of InputMonitor::GetVirtualCameraPointer in place of one that the stick moves.
    void SetFixedDragMode(bool isFixed) { fixedDragMode = isFixed; }

private:
    void OnCreate() override;
    void OnUpdate() override;

    Ref<InputActionWithHelp> ok;
    Ref<InputActionWithHelp> cancel;
    Ref<InputActionWithHelp> move;
    Ref<SceneObject> element;
    Function<void(PointerEvent&)> cancelCallback;
    PointerEvent data;
    bool skip = false;
    bool fixedDragMode = false;
};

}  // namespace Zelk
