#pragma once

#include <memory>
#include <vector>

#include "engine/input/InputBinding.h"
#include "engine/input/Touch.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"

namespace Engine {

/// Something under a point of the screen.
struct PointerHit {
    Ref<SceneObject> object;
    /// Null for what lies on the screen.
    Ref<Camera> camera;
};

/// Brings input to the UI: once a frame, before all ordinary updates, it tells the objects below fingers and
/// mouse what happens to them, and moves the selection with gamepad and keys. See Handlers.h.
///
/// When the selected control goes away or something covers it, nothing is selected in its place at once,
/// because the player may be using his fingers. The next press on gamepad or keyboard then brings back the
/// control that was selected before, or chooses the first one.
///
/// The second of two quick presses clicks nothing that the first one has brought: see Input::TryPress.
/// Handlers find that in `mayClick`.
///
/// A scene has one. Of several, the one that was enabled first works.
class EventSystem final : public Component {
public:
    static const Type<EventSystem> type;

    EventSystem();

    /// Null while no event system is active: then the UI takes no notice of the player.
    static Ref<EventSystem> Current();

    /// All that a touch there could reach, the topmost first: graphics by canvas and place in the hierarchy,
    /// then colliders of cameras with a WorldRaycaster. The list is cleared first.
    static void RaycastAll(Vector2 screenPoint, std::vector<PointerHit>& hits);
    /// The topmost.
    static PointerHit Raycast(Vector2 screenPoint);

    /// How far a pointer goes before a press becomes a drag, in pixels.
    float DragThreshold() const { return dragThreshold; }
    void SetDragThreshold(float pixels) { dragThreshold = pixels; }

    /// The object that gamepad and keys move from and submit to. Null when it has been destroyed.
    const Ref<SceneObject>& Selected() const { return selected; }
    /// It is only the first control that there was: nobody has chosen it, and it was not selected before.
    bool IsGuess() const { return isGuess; }
    /// Null clears the selection. To keep it clear, do so in each frame: meanwhile gamepad and keys bring
    /// nothing back.
    void SetSelected(const Ref<SceneObject>& object);
    /// Until the next frame the left stick does something else, such as moving a camera. Meanwhile the other
    /// controls move the selection.
    void LeaveStick() { hasStick = false; }
    bool HasStick() const { return hasStick; }
    /// The same for the arrow keys.
    void LeaveArrowKeys() { hasArrowKeys = false; }
    /// What was selected before, the last one at the end. Some of it may be gone.
    const std::vector<Ref<SceneObject>>& FormerlySelected() const { return formerlySelected; }

private:
    struct Pointer {
        PointerEvent event;
        Ref<SceneObject> clicked;  // The object that took the press and may be clicked.
    };

    friend struct EventSystemStep;
    friend class Selectable;
    void OnEnable() override;
    void OnDisable() override;
    void Run();

    void RunTouch(const Touch& touch);
    void RunMouse(Vector2 position, Vector2 wheel);
    Pointer& PointerOf(int finger);
    void Look(Pointer& pointer);
    void Hover(Pointer& pointer, const Ref<SceneObject>& target);
    void Press(Pointer& pointer);
    void Drag(Pointer& pointer);
    void Release(Pointer& pointer, bool isCancelled);
    void Choose(const Ref<SceneObject>& object);
    void Navigate();
    /// Makes sure that what is selected can be used. False when it could not before.
    bool RequireSelection();
    void Move(int step);
    void Cancel();

    // Saved.
    float dragThreshold = 10;
    Ref<SceneObject> firstSelected;
    std::vector<InputBinding> move;
    InputBinding stick;
    std::vector<InputBinding> submit;
    std::vector<InputBinding> cancel;

    // This run only.
    std::vector<std::unique_ptr<Pointer>> pointers;  // By finger; the mouse's for good.
    std::vector<Touch> touches;
    Vector2 mousePosition;
    bool isMouseThere = false;
    Ref<SceneObject> selected;
    std::vector<Ref<SceneObject>> formerlySelected;
    bool isGuess = false;
    bool wasCleared = false;
    bool hasStick = true;
    bool hasArrowKeys = true;
    bool wasTyping = false;
    bool isSubmitHeld = false;
    bool isCancelHeld = false;
    int heldStep = -1;
    double nextMove = 0;
};

}  // namespace Engine
