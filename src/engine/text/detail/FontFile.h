#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Vector.h"

namespace Engine::Detail {

struct GlyphPicture;

/// Lengths in letter sizes.
struct ShapedGlyph {
    std::uint32_t glyph = 0;
    /// The first unit of what it shows, counted in the whole text that was shaped.
    int character = 0;
    float advance = 0;
    Vector2 offset;
};

/// One font file and the two libraries that read it.
class FontFile {
public:
    /// Null when it is no scalable font.
    static std::unique_ptr<FontFile> TryOpen(const std::string& path);
    ~FontFile();

    /// Of a line, around the base line, so that capital letters lie in its middle.
    float Ascent() const { return ascent; }
    float Descent() const { return descent; }

    bool Has(char32_t character) const;
    /// Appends the glyphs of a part of a text, from left to right. Glyph 0 is what the file lacks.
    void Shape(std::u16string_view text, int first, int count, std::vector<ShapedGlyph>& glyphs);
    /// Leaves the picture empty when there is nothing to see.
    void Draw(std::uint32_t glyph, GlyphPicture& picture);

private:
    struct Handles;
    explicit FontFile(std::unique_ptr<Handles> handles);

    std::unique_ptr<Handles> handles;
    float ascent = 0;
    float descent = 0;
};

}  // namespace Engine::Detail
