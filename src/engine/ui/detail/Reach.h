#pragma once

#include <vector>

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

/// All that can be reached, in the order in which one reads: by rows, and what stands together in the
/// hierarchy stays together.
std::vector<Selectable*> ReachableInOrder();

}  // namespace Engine::Detail
