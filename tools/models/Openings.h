#pragma once

#include <optional>

#include "Part.h"

namespace ModelTool {

/// Looks of a window on a wall that faces +z; its lower edge is centred on the origin.
struct WindowLook {
    float wide = 1.05f;
    float high = 1.3f;
    Paint frame;
    std::optional<Paint> shutters;
    std::optional<Paint> flowers;
};

/// The looks that a part's words "frames", "shutters" and "flowers" give.
WindowLook ReadWindow(const Part& part);
Shape Window(const Kit& kit, const WindowLook& look);
/// With a step in front and a small roof above.
Shape Door(const Kit& kit, const Paint& leaf, const Paint& canopy);

}  // namespace ModelTool
