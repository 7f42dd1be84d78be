#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Object.h"
#include "engine/text/Fwd.h"
#include "engine/text/TextLayout.h"

namespace Engine {

/// A typeface, from a font file. Characters that it lacks are taken from the machine's fonts, or show as a
/// box. Asset "RocknRollOne" is the game's own. Main thread only.
class Font final : public Object {
public:
    static const Type<Font> type;

    /// Throws a FormatError when the file is no font.
    explicit Font(const std::string& path);
    ~Font() override;

    /// Places a text within bounds, either of which may be infinite. Any string is fine. Takes about 0.03 µs
    /// a character. Pass a former layout of the same font to use its memory again: what both texts have in
    /// common at their beginning then costs next to nothing.
    TextLayout Layout(std::u16string_view text, const TextStyle& style, Vector2 bounds,
                      TextLayout former = {});
    /// The same for texts that are not going to be shown, one after the other. Valid until the next call.
    const TextLayout& Measure(std::u16string_view text, const TextStyle& style, Vector2 bounds);
    /// The letters to draw, in place of those that the list has. Takes 0.06 ms for each that the atlas has
    /// never seen, and more for large ones.
    void Draw(const TextLayout& layout, std::vector<TextGlyph>& glyphs, const TextView& view = {});

    /// The picture that glyphs refer to.
    const GlyphAtlas& Atlas() const;

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};

}  // namespace Engine
