#pragma once

#include <algorithm>
#include <vector>

#include "engine/math/Color.h"

namespace Engine::Detail {

/// What lies at a part t, 0 to 1, of values that are spread evenly.
template <class V>
V Along(const std::vector<V>& values, float t, V whenEmpty) {
    if (values.empty()) return whenEmpty;
    float place = Clamp01(t) * float(values.size() - 1);
    std::size_t before = std::size_t(place);
    return Mix(values[before], values[std::min(before + 1, values.size() - 1)], place - float(before));
}

}  // namespace Engine::Detail
