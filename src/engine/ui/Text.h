#pragma once

#include <string>
#include <string_view>

#include "engine/text/Fwd.h"
#include "engine/text/TextLayout.h"
#include "engine/text/TextStyle.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"

namespace Engine {

namespace Detail {
class GlyphTexture;
}

/// Shows a text in its rectangle. The graphic's colour multiplies that of the style; letters whose colour
/// comes from a tag only take over its alpha.
class Text final : public Graphic, public LayoutItem {
public:
    static const Type<Text> type;

    const std::string& GetText() const { return text; }
    void SetText(std::string_view newText);
    /// Until the next text, best fit goes no further: its lines were chosen for letters of this size.
    void LimitSize(float largest);
    /// Null means the game's own, "RocknRollOne".
    const Ref<Font>& GetFont() const { return font; }
    void SetFont(const Ref<Font>& newFont);
    const TextStyle& Style() const { return style; }
    void SetStyle(const TextStyle& newStyle);
    /// Shows only the first characters, as if being typed; -1 shows all.
    int MaxVisibleCharacters() const { return maxVisible; }
    void SetMaxVisibleCharacters(int count);

    /// The text as it stands in the rectangle now: a place and a line for each character. Valid until
    /// something changes.
    const TextLayout& GetLayout() const;
    /// Any text, laid out with this one's settings and size, without showing it. A text that goes on where
    /// the last one ended costs what was added. Valid until the next call for any text.
    const TextLayout& LayoutOf(std::u16string_view other) const { return LayoutOf(other, style); }
    const TextLayout& LayoutOf(std::u16string_view other, const TextStyle& otherStyle) const;
    /// The room that the text takes within the bounds, which may be infinite.
    Vector2 PreferredSize(Vector2 bounds) const;

    SizeWish Wish(Axis axis) const override;

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnPlaced(const Matrix4x4& toCanvas, const Bounds& seen, float pixelsPerUnit) override;
    void Populate(MeshBuffer& mesh) override;
    Ref<Texture> GlyphPicture() const override;
    Font& UsedFont() const;
    const TextLayout& LayOut(Vector2 bounds) const;
    void MarkTextChanged();

    // Saved.
    std::string text;
    Ref<Font> font;
    TextStyle style;
    int maxVisible = -1;

    // This run only.
    float sizeLimit = std::numeric_limits<float>::infinity();
    mutable TextLayout layout;
    mutable bool isLaidOut = false;
    /// In units of the rectangle. Of a long text, only what lies around the part that can be seen is drawn.
    TextView seen, drawn;
    Ref<Detail::GlyphTexture> glyphs;  // While it is enabled.
};

}  // namespace Engine
