#pragma once

#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

/// What a finger or a mouse does to the UI. One lasts from press to release, and every handler may write to
/// it. Positions are pixels from the lower left corner of the screen.
///
/// Code may make events of its own and send them to any object; their pointers count from 10000.
struct PointerEvent {
    /// The finger of a Touch: from 0 on, or the mouse's.
    int pointer = 0;
    Vector2 position;
    /// Since the frame before.
    Vector2 delta;
    Vector2 pressPosition;
    /// Notches of the wheel.
    Vector2 wheel;

    /// The topmost thing under the pointer. Null when there is nothing.
    Ref<SceneObject> target;
    /// What the target is seen through, and what it was at the time of the press. Null for what lies on the
    /// screen.
    Ref<Camera> camera;
    Ref<Camera> pressCamera;

    /// The object that gets the release, and the drag.
    Ref<SceneObject> pressed;
    Ref<SceneObject> dragged;
    bool isDragging = false;
    /// Whether the release counts as a click where the press was.
    bool mayClick = true;
};

}  // namespace Engine
