/*
 * Converts normals between three floats and one 32-bit number, losing at most about 0.001 per
 * part.
 */
#include "engine/graphics/ToyVertex.h"

#include <algorithm>
#include <cmath>

namespace Engine {

std::uint32_t ToyVertex::Pack(Vector3 normal) {
    std::uint32_t packed = 0;
    for (int axis = 0; axis < 3; axis++) {
        float part = std::isfinite(normal[axis]) ? std::clamp(normal[axis], -1.f, 1.f) : 0;
        // -1 becomes -511, masked to 513; Unpack subtracts 1024 again. Unmasked sign bits would
        // spill into the next axes.
        packed |= (std::uint32_t(std::int32_t(std::lround(part * 511))) & 1023) << (10 * axis);
    }
    return packed;
}

Vector3 ToyVertex::Unpack(std::uint32_t normal) {
    Vector3 unpacked;
    for (int axis = 0; axis < 3; axis++) {
        int part = int(normal >> (10 * axis) & 1023);
        unpacked[axis] = float(part > 511 ? part - 1024 : part) / 511;
    }
    return unpacked;
}

}  // namespace Engine
