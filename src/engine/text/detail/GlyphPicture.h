#pragma once

#include <cstdint>
#include <vector>

#include "engine/text/GlyphAtlas.h"

namespace Engine::Detail {

/// One letter as it comes into the atlas, from the lower left, margins included.
struct GlyphPicture {
    /// Draws the letter so many times larger than GlyphAtlas::letterSize.
    explicit GlyphPicture(int detail)
        : detail(detail),
          margin(GlyphAtlas::margin * detail),
          side((GlyphAtlas::cellSide - 1) * detail + 1),
          pixels(std::size_t(side * side)) {}

    int detail;
    int margin;
    /// Of the square that it is drawn in: what so many cells hold that share their outermost pixels.
    int side;
    /// How much of each pixel is within the letter; after ToDistances, how far away its edge is.
    std::vector<std::uint8_t> pixels;
    int width = 0;
    int height = 0;
    /// Around the letter's origin, in letter sizes.
    Rect rect;
    /// Below 1 for letters that would not fit.
    float scale = 1;

    void ToDistances();
};

}  // namespace Engine::Detail
