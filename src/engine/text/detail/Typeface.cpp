/*
 * Turns words into glyphs and draws these, passing from the given font to the machine's fonts for
 * characters that it lacks. Shape splits a word wherever FindFile names another file, puts that
 * file's number into the glyphs, and keeps the result in one list for all words. Draw reads the
 * file's number out of the glyph again, so files may only be added at the end.
 */
#include "engine/text/detail/Typeface.h"

#include "engine/base/Errors.h"
#include "engine/text/detail/CharacterRules.h"
#include "engine/text/detail/GlyphPicture.h"
#include "engine/text/detail/SystemFonts.h"

namespace Engine::Detail {
namespace {

/// The box for characters that no font has.
constexpr std::uint32_t box = ~0u;

// Checked before a word is shaped, so the list can grow beyond it by one word.
constexpr std::size_t mostGlyphs = 50000;

// Draws a frame with lines of 4 pixels times the detail and leaves the margin around it free.
void DrawBox(GlyphPicture& picture) {
    int detail = picture.detail, margin = picture.margin;
    int width = 36 * detail, height = 40 * detail, line = 4 * detail;
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            if (x < line || y < line || x >= width - line || y >= height - line)
                picture.pixels[(margin + y) * picture.side + margin + x] = 255;
    picture.width = width + 2 * margin;
    picture.height = height + 2 * margin;
    // Pixels of a whole letter. Both this and the box grow with the detail, so the box itself has
    // the same size at each.
    float size = float(GlyphAtlas::letterSize * detail);
    picture.rect = {float(6 * detail - margin) / size, float(-detail - margin) / size,
                    float(picture.width) / size, float(picture.height) / size};
    picture.ToDistances();
}

}  // namespace

Typeface::Typeface(const std::string& path) {
    files.push_back(FontFile::TryOpen(path));
    if (!files[0]) throw FormatError(path + ": this is no font");
}

std::span<const ShapedGlyph> Typeface::Shape(std::u16string_view word) {
    // Words hold places in the list rather than pointers, as the list may move when it grows.
    if (auto known = words.find(word); known != words.end())
        return {glyphs.data() + known->second.first, known->second.count};
    if (glyphs.size() > mostGlyphs) {
        // Both go together, since the words point into the glyphs.
        glyphs.clear();
        words.clear();
    }

    std::size_t first = glyphs.size();
    for (int i = 0; i < int(word.size());) {
        // As much as comes from one file.
        int start = i;
        int file = FindFile(CodePointAt(word, i));
        // A mark goes with the letter before it, even if another file would have it.
        while (++i < int(word.size()))
            if (!ContinuesCharacter(word[i - 1], word[i]) && FindFile(CodePointAt(word, i)) != file) break;
        if (file == missing) {
            // One box for a letter with all its marks; a mark that begins the part gets its own.
            for (int k = start; k < i; k++)
                if (k == start || !ContinuesCharacter(word[k - 1], word[k]))
                    glyphs.push_back({box, k, 1, {}});
            continue;
        }
        // A number and not an iterator, which would no longer hold once the file adds its glyphs.
        auto shaped = std::ptrdiff_t(glyphs.size());
        files[file]->Shape(word, start, i - start, glyphs);
        // The letter is there, so these are accents that the file lacks.
        glyphs.erase(std::remove_if(glyphs.begin() + shaped, glyphs.end(),
                                    [](const ShapedGlyph& each) { return each.glyph == 0; }),
                     glyphs.end());
        // The upper 16 bits name the file: glyph 5 of file 2 becomes 0x20005.
        for (auto each = glyphs.begin() + shaped; each != glyphs.end(); ++each)
            each->glyph |= std::uint32_t(file) << 16;
    }
    Known& known = words[std::u16string(word)] = {first, glyphs.size() - first};
    return {glyphs.data() + known.first, known.count};
}

int Typeface::FindFile(char32_t character) {
    auto has = [character](const auto& file) { return file->Has(character); };
    if (has(files[0])) return 0;
    // The machine's fonts are opened only when a character is first lacking, and only once, even
    // if there are none.
    if (!hasSystemFonts) {
        hasSystemFonts = true;
        for (const std::string& path : ListSystemFonts())
            if (auto file = FontFile::TryOpen(path)) files.push_back(std::move(file));
    }
    // Goes through the files in order, so the ranking of ListSystemFonts decides among several
    // that have the character.
    auto found = std::ranges::find_if(files, has);
    return found == files.end() ? missing : int(found - files.begin());
}

void Typeface::Draw(std::uint32_t glyph, GlyphPicture& picture) const {
    // Has to be asked first, for the upper bits of this number name no file.
    if (glyph == box)
        DrawBox(picture);
    else
        files[glyph >> 16]->Draw(glyph & 0xFFFF, picture);
}

}  // namespace Engine::Detail
