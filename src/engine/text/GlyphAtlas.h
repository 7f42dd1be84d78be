#pragma once

#include <cstdint>
#include <span>
#include <unordered_map>
#include <vector>

#include "engine/math/Shapes.h"

namespace Engine {

namespace Detail {
struct GlyphPicture;
}

struct PixelArea {
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;

    bool IsEmpty() const { return width == 0; }
};

/// All letters that a font has drawn so far, in one picture with one byte a pixel, row 0 at the bottom. A
/// byte tells how far the pixel's centre is from the letter's edge: half of 255 on it, more inside. So
/// letters are sharp at every size. To a shader, which reads 0 to 1, a letter begins at its TextGlyph::edge,
/// and an outline of some width, in letter sizes, at `edge - width * rangePerSize`.
///
/// The picture consists of equal cells. A letter that is shown large is drawn with more detail and lies in
/// several of them. The picture grows in height while letters come in. When it can grow no more, those that
/// were not drawn for the longest time give their places away. Main thread only.
class GlyphAtlas {
public:
    static constexpr int letterSize = 48;
    static constexpr int margin = 8;
    static constexpr int cellSide = letterSize + 2 * margin;
    static constexpr float rangePerSize = float(letterSize) / (2 * margin);
    static constexpr int finestDetail = 4;

    /// How much detail a letter needs that is so many pixels large on the screen: 1, 2 or 4 times the letter
    /// size.
    static int DetailFor(float pixels);

    /// In pixels; 4 MB hold 1024 letters.
    explicit GlyphAtlas(int width = 2048, int maximumHeight = 4096);

    int Width() const { return width; }
    int Height() const { return height; }
    std::span<const std::uint8_t> Pixels() const { return pixels; }

    /// Goes up with each change of the picture.
    int Version() const { return version; }
    /// The rectangle around all that is new since that version; everything when the height is new.
    PixelArea ChangedSince(int shownVersion) const;
    /// Goes up when letters have lost their places: a text that was drawn before may show others.
    int Evictions() const { return evictions; }

    // For Font.
    struct Part {
        /// Around the letter's origin, in letter sizes.
        Rect rect;
        Rect atlas;
        int cell;
    };
    struct Letter {
        /// Empty for blanks.
        std::vector<Part> parts;
        /// How much the value changes from one pixel to the next.
        float step = 0;
        std::uint32_t lastUse = 0;
    };
    /// Letters that are found or added from now on stay until the next call.
    void BeginText() { now++; }
    const Letter* TryFind(std::uint32_t glyph, int detail);
    /// Null when all places are taken by letters of the same text.
    const Letter* TryAdd(std::uint32_t glyph, const Detail::GlyphPicture& picture);

private:
    int TakeCell();
    void EvictOldest();

    int width;
    int maximumHeight;
    int height = 0;
    std::vector<std::uint8_t> pixels;
    std::unordered_map<std::uint64_t, Letter> letters;
    /// The version in which each cell was written.
    std::vector<int> cells;
    std::vector<int> freeCells;
    std::uint32_t now = 0;
    int version = 0;
    int versionOfHeight = 0;
    int evictions = 0;
};

}  // namespace Engine
