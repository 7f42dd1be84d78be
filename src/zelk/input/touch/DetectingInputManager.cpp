/*
 * Polls the left mouse button in each update and turns its changes and its held state into
 * streams. A press keeps what lies under the pointer in pressed; the release looks again and
 * reports a click when both are the same object. These lookups are left out while nobody listens
 * to a stream that needs them.
 */
#include "zelk/input/touch/DetectingInputManager.h"

#include "engine/input/PointerSource.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

/// The panel behind the whole UI takes what is beside everything, and does not count.
static Ref<SceneObject> ClickableAt(Vector2 position) {
    Ref<SceneObject> found = ClickableUtil::GetPointedClickable(position);
    Ref<TouchPanel> panel = found ? found->TryGetComponent<TouchPanel>() : nullptr;
    // The null test on panel matters: the screen panel can be missing too, and an object without a
    // TouchPanel would then compare equal to it and be dropped.
    return panel && panel == ScreenTouchPanel::Instance() ? nullptr : found;
}

const Type<DetectingInputManager> DetectingInputManager::type{
    "Zelk::DetectingInputManager", Component::type, {}, {.order = -3000}};

const Ref<DetectingInputManager>& DetectingInputManager::Instance() {
    return SingletonUtil::Require<DetectingInputManager>();
}

void DetectingInputManager::OnUpdate() {
    if (!EventSystem::Current()) return;
    const PointerSource& source = PointerSource::Current();
    Vector2 position = source.MousePosition();
    if (source.WasPressed(MouseButton::Left)) {
        if (mouseDownNonClickableSubject.HasSubscribers() || mouseCllickSubject.HasSubscribers()) {
            pressed = ClickableAt(position);
            if (!pressed) mouseDownNonClickableSubject.Push(position);
        }
        mouseDownSubject.Push(position);
    }
    if (source.IsHeld(MouseButton::Left)) mouseSubject.Push(position);
    if (source.WasReleased(MouseButton::Left)) {
        // Null on both sides would compare equal, so pressed is tested first.
        if (mouseCllickSubject.HasSubscribers() && pressed && ClickableAt(position) == pressed)
            mouseCllickSubject.Push(Ref<SceneObject>(pressed));
        mouseUpSubject.Push(position);
    }
}

}  // namespace Zelk
