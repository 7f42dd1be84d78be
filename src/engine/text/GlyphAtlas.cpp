/*
 * Keeps pictures of glyphs in one image, cut into square cells of equal size. TryFind looks a
 * glyph up, and TryAdd copies a new picture into as many cells as it needs. When cells run out the
 * image grows in height, and at its maximum the letters unused for longest make room. Each write
 * raises a version, from which ChangedSince works out the area to copy again.
 */
#include "engine/text/GlyphAtlas.h"

#include <algorithm>

#include "engine/text/detail/GlyphPicture.h"

namespace Engine {
namespace {

constexpr int side = GlyphAtlas::cellSide;

// The low 8 bits hold the detail, which must stay below 256: glyph 3 at detail 2 gives 770.
std::uint64_t KeyOf(std::uint32_t glyph, int detail) { return std::uint64_t(glyph) << 8 | unsigned(detail); }

}  // namespace

int GlyphAtlas::DetailFor(float pixels) {
    constexpr float largest = letterSize * 1.25f;
    return pixels <= largest ? 1 : pixels <= largest * 2 ? 2 : finestDetail;
}

// Both sizes are rounded down to whole cells, but never below one.
GlyphAtlas::GlyphAtlas(int width, int maximumHeight)
    : width(std::max(width / side, 1) * side), maximumHeight(std::max(maximumHeight / side, 1) * side) {}

// Gives the smallest rectangle around all cells written after shownVersion, or the whole image if
// it has grown since.
PixelArea GlyphAtlas::ChangedSince(int shownVersion) const {
    if (shownVersion >= version) return {};
    if (shownVersion < versionOfHeight) return {0, 0, width, height};
    int columns = width / side;
    int left = columns, right = 0, bottom = height / side, top = 0;
    for (int i = 0; i < int(cells.size()); i++) {
        if (cells[i] <= shownVersion) continue;
        left = std::min(left, i % columns);
        right = std::max(right, i % columns + 1);
        bottom = std::min(bottom, i / columns);
        top = std::max(top, i / columns + 1);
    }
    return {left * side, bottom * side, (right - left) * side, (top - bottom) * side};
}

const GlyphAtlas::Letter* GlyphAtlas::TryFind(std::uint32_t glyph, int detail) {
    auto found = letters.find(KeyOf(glyph, detail));
    if (found == letters.end()) return nullptr;
    // Marks the letter as in use, which keeps EvictOldest from taking it while now stays the same.
    found->second.lastUse = now;
    return &found->second;
}

const GlyphAtlas::Letter* GlyphAtlas::TryAdd(std::uint32_t glyph, const Detail::GlyphPicture& picture) {
    Letter letter;
    letter.step = 1 / (float(2 * picture.margin) * picture.scale);
    letter.lastUse = now;
    Vector2 pixel = picture.width ? picture.rect.Size() / Vector2{float(picture.width), float(picture.height)}
                                  : Vector2{};
    // Neighbours share a row of pixels, in whose middle they meet.
    constexpr int step = side - 1;
    // Whole cells are read even at the edges, so the picture's buffer must reach beyond its width
    // and height there. A width of 2 * step + 1 takes two cells, not three, because of the shared
    // pixels.
    for (int y = 0; y + 1 < picture.height; y += step) {
        for (int x = 0; x + 1 < picture.width; x += step) {
            auto row = [&](int i) { return picture.pixels.begin() + (y + i) * picture.side + x; };
            bool isEmpty = true;
            for (int i = 0; i < side && isEmpty; i++)
                isEmpty = std::all_of(row(i), row(i) + side, [](std::uint8_t value) { return value == 0; });
            if (isEmpty) continue;
            int cell = TakeCell();
            if (cell < 0) {
                // Cells taken so far go back, as the letter is not in the map yet and nothing else
                // would free them.
                for (const Part& part : letter.parts) freeCells.push_back(part.cell);
                return nullptr;
            }
            cells[cell] = ++version;
            int column = cell % (width / side) * side, line = cell / (width / side) * side;
            for (int i = 0; i < side; i++)
                std::copy_n(row(i), side, pixels.begin() + std::ptrdiff_t(line + i) * width + column);
            // Sizes run between pixel centres, hence the 1 taken off and the halves added below.
            Vector2 size{float(std::min(step, picture.width - 1 - x)),
                         float(std::min(step, picture.height - 1 - y))};
            Vector2 corner = picture.rect.Min() + Vector2{float(x) + 0.5f, float(y) + 0.5f} * pixel;
            letter.parts.push_back({Rect::FromCorners(corner, corner + size * pixel),
                                    {float(column) + 0.5f, float(line) + 0.5f, size.x, size.y},
                                    cell});
        }
    }
    return &(letters[KeyOf(glyph, picture.detail)] = std::move(letter));
}

int GlyphAtlas::TakeCell() {
    int room = width / side * (height / side);
    if (freeCells.empty() && int(cells.size()) == room) {
        if (height < maximumHeight) {
            // Doubles the height, starting from at least four rows if the maximum allows. The
            // width stays, so old cells keep their places.
            height = std::clamp(height * 2, std::min(4 * side, maximumHeight), maximumHeight);
            pixels.resize(std::size_t(width) * height);
            // One ahead, because TryAdd raises the version when it fills the cell returned here.
            versionOfHeight = version + 1;
        } else {
            EvictOldest();
            if (freeCells.empty()) return -1;
        }
    }
    if (freeCells.empty()) {
        cells.emplace_back();
        return int(cells.size()) - 1;
    }
    int cell = freeCells.back();
    freeCells.pop_back();
    return cell;
}

/// A quarter of them at once, since every text on the screen is then drawn again.
void GlyphAtlas::EvictOldest() {
    std::vector<std::pair<std::uint32_t, std::uint64_t>> oldest;
    // Letters without parts are passed over, since removing them would free no cell.
    for (const auto& [key, letter] : letters)
        if (letter.lastUse != now && !letter.parts.empty()) oldest.emplace_back(letter.lastUse, key);
    std::ranges::sort(oldest);
    for (const auto& [lastUse, key] : oldest) {
        // With 100 cells it stops once 26 are free.
        if (freeCells.size() > cells.size() / 4) break;
        for (const Part& part : letters[key].parts) freeCells.push_back(part.cell);
        letters.erase(key);
    }
    if (!oldest.empty()) evictions++;
}

}  // namespace Engine
