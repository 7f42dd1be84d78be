#pragma once

#include "engine/base/Stream.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// What the mouse's left button does, wherever that is, before all ordinary updates. Positions are in pixels.
/// Main thread only.
class DetectingInputManager final : public Component {
public:
    static const Type<DetectingInputManager> type;
    static const Ref<DetectingInputManager>& Instance();

    Observable<Vector2> mouseDown() const { return mouseDownSubject; }
    /// In each frame in which it is held.
    Observable<Vector2> mouse() const { return mouseSubject; }
    Observable<Vector2> mouseUp() const { return mouseUpSubject; }
    /// Pressed where nothing reacts to it.
    Observable<Vector2> mouseDownNonClickable() const { return mouseDownNonClickableSubject; }
    /// Pressed and released on the same thing that reacts.
    Observable<Ref<SceneObject>> mouseCllick() const { return mouseCllickSubject; }

private:
    void OnUpdate() override;

    Ref<SceneObject> pressed;
    Subject<Vector2> mouseDownSubject, mouseSubject, mouseUpSubject, mouseDownNonClickableSubject;
    Subject<Ref<SceneObject>> mouseCllickSubject;
};

}  // namespace Zelk
