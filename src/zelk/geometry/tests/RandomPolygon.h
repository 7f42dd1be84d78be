#pragma once

#include <algorithm>
#include <random>
#include <vector>

#include "engine/math/Vector.h"

namespace Zelk {

/// Points in a random order, turned about until no two edges cross: as hollow as outlines get.
/// Counter-clockwise or not, as it happens.
inline std::vector<Engine::Vector2> RandomPolygon(std::mt19937& random, int corners) {
    using Engine::Vector2;
    std::uniform_real_distribution<float> place(-10, 10);
    std::vector<Vector2> ring;
    for (int i = 0; i < corners; i++) ring.push_back({place(random), place(random)});
    auto isLeft = [](Vector2 a, Vector2 b, Vector2 c) {
        return (double(b.x) - a.x) * (double(c.y) - a.y) > (double(b.y) - a.y) * (double(c.x) - a.x);
    };
    auto cross = [&](Vector2 a, Vector2 b, Vector2 c, Vector2 d) {
        return isLeft(a, b, c) != isLeft(a, b, d) && isLeft(c, d, a) != isLeft(c, d, b);
    };
    for (bool isCrossed = true; isCrossed;) {
        isCrossed = false;
        for (int i = 0; i < corners; i++)
            for (int j = i + 2; j < corners - (i == 0); j++) {
                if (!cross(ring[i], ring[i + 1], ring[j], ring[(j + 1) % corners])) continue;
                std::reverse(ring.begin() + i + 1, ring.begin() + j + 1);
                isCrossed = true;
            }
    }
    return ring;
}

}  // namespace Zelk
