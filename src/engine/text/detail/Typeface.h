#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/text/detail/FontFile.h"

namespace Engine::Detail {

/// A font file and, for what it lacks, the machine's fonts. Remembers each word that it has shaped.
class Typeface {
public:
    /// Throws a FormatError when the file is no font.
    explicit Typeface(const std::string& path);

    float Ascent() const { return files[0]->Ascent(); }
    float Descent() const { return files[0]->Descent(); }

    /// The glyphs of a word or a single character, from left to right; their numbers hold the file's, too.
    /// Valid until the next call.
    std::span<const ShapedGlyph> Shape(std::u16string_view word);
    std::span<const ShapedGlyph> Ellipsis() { return Shape(u"…"); }
    void Draw(std::uint32_t glyph, GlyphPicture& picture) const;

private:
    struct Hash {
        using is_transparent = void;
        std::size_t operator()(std::u16string_view text) const {
            return std::hash<std::u16string_view>()(text);
        }
    };
    struct Known {
        std::size_t first;
        std::size_t count;
    };

    /// The file that has the character; `missing` when none has it.
    int FindFile(char32_t character);

    static constexpr int missing = -1;

    std::vector<std::unique_ptr<FontFile>> files;
    bool hasSystemFonts = false;
    std::unordered_map<std::u16string, Known, Hash, std::equal_to<>> words;
    std::vector<ShapedGlyph> glyphs;  // Of all known words.
};

}  // namespace Engine::Detail
