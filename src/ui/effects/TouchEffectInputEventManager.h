#pragma once

#include "core/Fwd.h"
#include "engine/base/Stream.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Zelk {

/// What effects need to know of the player's fingers, or of the mouse while there are none. Also keeps the
/// LastTouchPoint.
class TouchEffectInputEventManager final : public Component {
public:
    static const Type<TouchEffectInputEventManager> type;
    static const Ref<TouchEffectInputEventManager>& Instance();

    /// One in each frame for each finger.
    struct Event {
        static constexpr int mouse = 10001;
        int id = 0;
        /// In pixels, and pixels per second.
        Vector2 pos;
        Vector2 vel;
        /// 1 when it comes down, -1 when it leaves, 0 in between.
        float push = 0;
    };
    Observable<Event> OnTouch() const { return subject; }
    void Add(int id, Vector2 pos, Vector2 vel, float push);

private:
    void OnUpdate() override;

    Subject<Event> subject;
    // Of this frame.
    Vector2 sumPos;
    int count = 0;
    /// Frames without an event.
    int vanish = 0;
};

}  // namespace Zelk
