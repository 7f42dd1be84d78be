#pragma once

#include <array>
#include <cstdint>

#include "engine/text/GlyphAtlas.h"

namespace Engine::Detail {

/// One letter in a cell of the atlas, at its lower left, margins included.
struct GlyphPicture {
    static constexpr int side = GlyphAtlas::letterSize + 2 * GlyphAtlas::margin;

    /// How much of each pixel is within the letter; after ToDistances, how far away its edge is.
    std::array<std::uint8_t, side * side> pixels = {};
    int width = 0;
    int height = 0;
    /// Around the letter's origin, in letter sizes.
    Rect rect;
    /// Below 1 for letters that would not fit.
    float scale = 1;

    void ToDistances();
};

}  // namespace Engine::Detail
