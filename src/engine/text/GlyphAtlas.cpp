#include "engine/text/GlyphAtlas.h"

#include <algorithm>

#include "engine/text/detail/GlyphPicture.h"

namespace Engine {

constexpr int side = Detail::GlyphPicture::side;

GlyphAtlas::GlyphAtlas(int width, int maximumHeight)
    : width(std::max(width / side, 1) * side), maximumHeight(std::max(maximumHeight / side, 1) * side) {}

PixelArea GlyphAtlas::ChangedSince(int shownVersion) const {
    if (shownVersion >= version) return {};
    if (shownVersion < versionOfHeight) return {0, 0, width, height};
    int columns = width / side;
    int left = columns, right = 0, bottom = height / side, top = 0;
    for (int i = 0; i < int(cells.size()); i++) {
        if (cells[i].version <= shownVersion) continue;
        left = std::min(left, i % columns);
        right = std::max(right, i % columns + 1);
        bottom = std::min(bottom, i / columns);
        top = std::max(top, i / columns + 1);
    }
    return {left * side, bottom * side, (right - left) * side, (top - bottom) * side};
}

const GlyphAtlas::Place* GlyphAtlas::TryFind(std::uint32_t glyph) {
    auto found = places.find(glyph);
    if (found == places.end()) return nullptr;
    if (found->second.cell >= 0) cells[found->second.cell].lastUse = now;
    return &found->second;
}

const GlyphAtlas::Place* GlyphAtlas::TryAdd(std::uint32_t glyph, const Detail::GlyphPicture& picture) {
    if (picture.width == 0) return &places[glyph];
    int cell = TakeCell();
    if (cell < 0) return nullptr;
    cells[cell] = {glyph, now, ++version};
    int x = cell % (width / side) * side;
    int y = cell / (width / side) * side;
    for (int row = 0; row < side; row++)
        std::copy_n(&picture.pixels[row * side], side, &pixels[std::size_t(y + row) * width + x]);
    Rect atlas{float(x), float(y), float(picture.width), float(picture.height)};
    return &(places[glyph] = {picture.rect, atlas, cell});
}

int GlyphAtlas::TakeCell() {
    int room = width / side * (height / side);
    if (freeCells.empty() && int(cells.size()) == room) {
        if (height < maximumHeight) {
            height = std::clamp(height * 2, std::min(4 * side, maximumHeight), maximumHeight);
            pixels.resize(std::size_t(width) * height);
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

/// A quarter of them at once, since every text on the screen is then laid out again.
void GlyphAtlas::EvictOldest() {
    std::vector<int> oldest;
    for (int i = 0; i < int(cells.size()); i++)
        if (cells[i].lastUse != now) oldest.push_back(i);
    if (oldest.empty()) return;
    std::size_t count = std::min(oldest.size(), cells.size() / 4 + 1);
    std::ranges::nth_element(oldest, oldest.begin() + std::ptrdiff_t(count) - 1, {},
                             [this](int cell) { return cells[cell].lastUse; });
    oldest.resize(count);
    for (int cell : oldest) places.erase(cells[cell].glyph);
    freeCells = std::move(oldest);
    evictions++;
}

}  // namespace Engine
