#include "engine/text/detail/GlyphPicture.h"

#include <cmath>
#include <vector>

namespace Engine::Detail {
namespace {

constexpr float farAway = 1e10f;

/// The piece of a letter's outline within a pixel, which is taken for straight.
struct EdgePiece {
    /// Where it is nearest to the pixel's centre.
    Vector2 place;
    Vector2 inwards;
    /// How far inside the letter the centre is.
    float depth = 0;

    float SquaredDistanceTo(Vector2 point) const {
        Vector2 way = point - place, along{-inwards.y, inwards.x};
        Vector2 rest = way - along * std::clamp(Dot(way, along), -0.7f, 0.7f);
        return Dot(rest, rest);
    }
};

/// Each pixel that the outline runs through has one, and so has the inner one of two between which it runs.
bool HasEdge(const std::uint8_t* share, int side) {
    if (*share < 255) return *share > 0;
    return !share[-1] || !share[1] || !share[-side] || !share[side];
}

EdgePiece EdgeIn(const std::uint8_t* share, int side, Vector2 centre) {
    // Shares grow towards the inside.
    auto growth = [share](int ahead, int beside) {
        return float(share[ahead] - share[-ahead]) * 1.41421f + float(share[ahead + beside]) +
               float(share[ahead - beside]) - float(share[-ahead + beside]) - float(share[-ahead - beside]);
    };
    Vector2 inwards{growth(1, side), growth(side, 1)};
    float length = Length(inwards);
    inwards = length > 0 ? inwards / length : Vector2{};

    // The straight line of that direction that leaves as much of the pixel inside.
    float steep = std::max(std::abs(inwards.x), std::abs(inwards.y));
    float flat = std::min(std::abs(inwards.x), std::abs(inwards.y));
    float inside = float(*share) / 255, smaller = std::min(inside, 1 - inside);
    float depth = 2 * smaller * steep < flat ? std::sqrt(2 * steep * flat * smaller) - (steep + flat) / 2
                                             : (smaller - 0.5f) * steep;
    if (inside > 0.5f) depth = -depth;
    return {centre - inwards * depth, inwards, depth};
}

/// What lies nearest to a pixel, as far as is known.
struct Nearest {
    float squaredDistance = farAway;
    int edge = 0;
};

/// Tells each pixel of a row or column what is nearest along it: the lower envelope of a parabola over each.
void Spread(Nearest* pixels, int step, int count) {
    constexpr int most = GlyphAtlas::cellSide * GlyphAtlas::finestDetail;
    int roots[most];
    float starts[most + 1];  // Where the parabola of each root begins to be the lowest.
    Nearest result[most];
    int last = -1;
    for (int i = 0; i < count; i++) {
        float value = pixels[i * step].squaredDistance;
        if (value >= farAway) continue;
        float start = -farAway;
        while (last >= 0) {
            int root = roots[last];
            start = (value - pixels[root * step].squaredDistance + float(i * i - root * root)) /
                    float(2 * (i - root));
            if (start > starts[last]) break;
            start = -farAway;
            last--;
        }
        last++;
        roots[last] = i;
        starts[last] = start;
    }
    if (last < 0) return;
    starts[last + 1] = farAway;
    for (int i = 0, k = 0; i < count; i++) {
        while (starts[k + 1] < float(i)) k++;
        int way = i - roots[k];
        result[i] = pixels[roots[k] * step];
        result[i].squaredDistance += float(way * way);
    }
    for (int i = 0; i < count; i++) pixels[i * step] = result[i];
}

}  // namespace

void GlyphPicture::ToDistances() {
    std::vector<EdgePiece> edges;
    std::vector<Nearest> nearest(pixels.size());
    // The margin keeps the outline and its neighbours off the rim.
    for (int y = 1; y < height - 1; y++) {
        for (int x = 1; x < width - 1; x++) {
            int i = y * side + x;
            if (!HasEdge(&pixels[i], side)) continue;
            nearest[i] = {0, int(edges.size())};
            edges.push_back(EdgeIn(&pixels[i], side, {float(x), float(y)}));
        }
    }
    if (edges.empty()) return;
    for (int x = 0; x < width; x++) Spread(&nearest[x], side, height);
    for (int y = 0; y < height; y++) Spread(&nearest[y * side], 1, width);

    float range = float(2 * margin) * scale;
    int last = int(pixels.size()) - 1;
    for (int y = 0; y < height; y++) {
        for (int x = 0; x < width; x++) {
            int i = y * side + x;
            float depth = edges[nearest[i].edge].depth;
            if (nearest[i].squaredDistance > 0) {
                // The nearest pixel on the edge does not always have the nearest piece of it; that of a
                // neighbour may be nearer.
                float squared = farAway;
                for (int beside : {i, i - side - 1, i + side + 1}) {
                    const EdgePiece& edge = edges[nearest[std::clamp(beside, 0, last)].edge];
                    squared = std::min(squared, edge.SquaredDistanceTo({float(x), float(y)}));
                }
                float distance = std::sqrt(squared);
                depth = std::copysign(distance, float(pixels[i]) - 127.5f);
            }
            pixels[i] = std::uint8_t(255 * Clamp01(0.5f + depth / range) + 0.5f);
        }
    }
}

}  // namespace Engine::Detail
