#pragma once

#include "Part.h"

namespace ModelTool {

struct RoofLook {
    float wide = 8;
    float deep = 7;
    float rise = 2.5f;
    float over = 0.7f;
    /// All four sides slope, in place of two gables.
    bool isHipped = false;
    Paint tiles;
    Paint boards;
};

/// The looks that a part's words "rise", "over", "hipped", "tiles" and "boards" give.
RoofLook ReadRoof(const Part& part);
/// Stands on the top of the walls; the ridge runs along z.
Shape Roof(const Kit& kit, const RoofLook& look);

}  // namespace ModelTool
