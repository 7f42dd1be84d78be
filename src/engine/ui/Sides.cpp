/*
 * Reads and writes four sides as plain data, where a single text stands for all of them.
 */
#include "engine/ui/Sides.h"

#include "engine/base/Value.h"

namespace Engine {

void ReadPlain(Sides& value, const Data& data) {
    if (data.IsText()) {
        float all = 0;
        ReadPlain(all, data);
        value = {all, all, all, all};
        return;
    }
    Vector4 sides;
    ReadPlain(sides, data);
    value = {sides.x, sides.y, sides.z, sides.w};
}

Data WritePlain(const Sides& value) {
    // Must keep the order in which ReadPlain takes them.
    return WritePlain(Vector4{value.left, value.bottom, value.right, value.top});
}

}  // namespace Engine
