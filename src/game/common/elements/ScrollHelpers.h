#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

// What scene files put on and beside scroll views.

/// A button that moves a scroll view a little up with each click; down with a factor below 0. The factor is
/// the part of the whole way that a click for each frame would go in a second.
class ScrollButton final : public Engine::Component {
public:
    static const Engine::Type<ScrollButton> type;

private:
    void OnCreate() override;

    // Saved.
    Engine::Ref<Engine::ScrollView> target;
    float factor = 1;
};

namespace MirokUIUtil {

/// On a scroll view: while it moves, there are at least 60 frames a second.
class ScrollFramerateUpper final : public Engine::Component {
public:
    static const Engine::Type<ScrollFramerateUpper> type;

private:
    void OnStart() override;
    static void OnChangedScrollPosition();
};

}  // namespace MirokUIUtil
