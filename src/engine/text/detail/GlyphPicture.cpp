#include "engine/text/detail/GlyphPicture.h"

#include <cmath>

namespace Engine::Detail {
namespace {

constexpr int side = GlyphPicture::side;
constexpr float farAway = 1e10f;
using Field = std::array<float, side * side>;

/// Replaces squared distances along one row or column by the least sum of a squared distance and the squared
/// way there: the lower envelope of a parabola over each pixel.
void Spread(float* values, int step, int count) {
    int roots[side];
    float starts[side + 1];  // Where the parabola of each root begins to be the lowest.
    float result[side];
    int last = -1;
    for (int i = 0; i < count; i++) {
        float value = values[i * step];
        if (value >= farAway) continue;
        float start = -farAway;
        while (last >= 0) {
            int root = roots[last];
            start = (value - values[root * step] + float(i * i - root * root)) / float(2 * (i - root));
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
        result[i] = values[roots[k] * step] + float(way * way);
    }
    for (int i = 0; i < count; i++) values[i * step] = result[i];
}

void Spread(Field& field, int width, int height) {
    for (int x = 0; x < width; x++) Spread(&field[x], side, height);
    for (int y = 0; y < height; y++) Spread(&field[y * side], 1, width);
}

/// Squares forget where the edge runs within its pixel, which shows in large letters. Beside the edge, the
/// distance is therefore measured from the neighbour that holds it.
float DistanceBesideEdge(const std::uint8_t* share) {
    float nearest = farAway;
    for (int y : {-1, 0, 1}) {
        for (int x : {-1, 0, 1}) {
            float beyond = std::abs(float(share[y * side + x] - *share)) / 255;
            float way = x && y ? 1.41421f : 1;
            if (beyond > 0) nearest = std::min(nearest, way + 0.5f - beyond);
        }
    }
    return nearest;
}

}  // namespace

void GlyphPicture::ToDistances() {
    // Squared distances to the nearest pixel within the letter and outside of it. A pixel on the edge is as
    // far from it as its share tells.
    Field toInside;
    Field toOutside;
    for (int y = 0; y < height; y++) {
        for (int i = y * side; i < y * side + width; i++) {
            float share = float(pixels[i]) / 255;
            float beyond = share - 0.5f;
            toInside[i] = share == 0 ? farAway : beyond < 0 ? beyond * beyond : 0;
            toOutside[i] = share == 1 ? farAway : beyond > 0 ? beyond * beyond : 0;
        }
    }
    Spread(toInside, width, height);
    Spread(toOutside, width, height);
    std::array shares = pixels;
    float range = 2 * GlyphAtlas::margin * scale;
    for (int y = 0; y < height; y++) {
        for (int i = y * side; i < y * side + width; i++) {
            float distance = std::sqrt(toOutside[i]) - std::sqrt(toInside[i]);
            bool isOnEdge = shares[i] > 0 && shares[i] < 255;
            // The margin keeps the edge and its neighbours off the rim.
            if (!isOnEdge && std::abs(distance) < 1.5f)
                distance = std::copysign(DistanceBesideEdge(&shares[i]), distance);
            float value = 0.5f + distance / range;
            pixels[i] = std::uint8_t(std::lround(255 * Clamp01(value)));
        }
    }
}

}  // namespace Engine::Detail
