#pragma once

#include "engine/base/Stream.h"
#include "engine/input/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Tells effects what fingers do, or the mouse when there are none, and keeps LastTouchPoint between them.
class TouchEffectInputEventManager final : public Component {
public:
    static const Type<TouchEffectInputEventManager> type;
    static const Ref<TouchEffectInputEventManager>& Instance();

    struct Event {
        static constexpr int mouse = 10001;
        /// The finger, or the mouse.
        int id = 0;
        /// In pixels.
        Vector2 pos;
        /// In pixels a second.
        Vector2 vel;
        /// 1 when it comes down, -1 when it leaves, 0 in between.
        float push = 0;
    };

    /// In each frame, once for each finger.
    Observable<Event> OnTouch() const { return subject; }
    /// As if there were another finger in this frame.
    void Add(int id, Vector2 pos, Vector2 vel, float push);

private:
    void OnUpdate() override;
    void AddMouse(const PointerSource& input);

    Subject<Event> subject;
    Vector2 prevPosition;  // Of the mouse, in the frame before.

    // Of this frame.
    Vector2 sumPos;
    int count = 0;

    int vanish = 0;  // Frames since there was a finger.
};

}  // namespace Zelk
