#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/base/Object.h"
#include "engine/text/Fwd.h"
#include "engine/text/TextLayout.h"
#include "engine/text/TextStyle.h"

namespace Engine {

/// A typeface, from a font file. Characters that it lacks are taken from the machine's fonts, or show as a
/// box. Asset "RocknRollOne" is the game's own. Main thread only.
class Font final : public Object {
public:
    static const Type<Font> type;

    /// Throws a FormatError when the file is no font.
    explicit Font(const std::string& path);
    ~Font() override;

    /// Places a text within bounds, either of which may be infinite. Any string is fine. Takes about 0.1 µs a
    /// character, and 0.06 ms for each letter that the atlas has never seen. Pass the text's former layout to
    /// use its memory again.
    TextLayout Layout(std::u16string_view text, const TextStyle& style, Vector2 bounds,
                      TextLayout former = {});
    /// The same without glyphs, for texts that are not going to be shown.
    TextLayout Measure(std::u16string_view text, const TextStyle& style, Vector2 bounds,
                       TextLayout former = {});

    /// The picture that the glyphs of a layout refer to.
    const GlyphAtlas& Atlas() const;

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};

}  // namespace Engine
