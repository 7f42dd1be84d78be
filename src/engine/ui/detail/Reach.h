#pragma once

#include <vector>

#include "engine/base/Object.h"
#include "engine/scene/Fwd.h"
#include "engine/ui/Fwd.h"

namespace Engine::Detail {

/// How gamepad and keys come to a control.
enum class Reach : unsigned char {
    /// A touch in its middle would find it.
    Direct,
    /// It must be scrolled into view first, or takes no touches at all.
    Indirect,
    /// It may not be used now, lies beyond the screen, or something else covers it.
    Never
};
Reach ReachOf(const Selectable& control);

/// The object itself or, where a list has been scrolled away from it, the nearest control of the list that
/// can be seen.
Ref<SceneObject> NearestInView(const Ref<SceneObject>& object);

/// All that can be reached, in the order in which one reads: by rows, and what stands together in the
/// hierarchy stays together.
std::vector<Selectable*> ReachableInOrder();

}  // namespace Engine::Detail
