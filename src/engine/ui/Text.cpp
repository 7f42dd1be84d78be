/*
 * Lays out a text with its font and turns the letters into quads. Setters only mark what is out of
 * date; LayOut does the work when someone asks, and keeps one layout for the bounds last asked
 * for. OnPlaced notes which part is seen and how large, and Populate draws for that view, so a
 * text is drawn again only when it has moved or grown too far from what was drawn.
 */
#include "engine/ui/Text.h"

#include <cmath>
#include <limits>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Font.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/ui/MeshBuffer.h"
#include "engine/ui/detail/GlyphTexture.h"
#include "engine/ui/detail/TriangleKind.h"

namespace Engine {

const Type<Text> Text::type{
    "Text",
    Graphic::type,
    {{"text", &Text::GetText, &Text::SetText},
     {"font", &Text::GetFont, &Text::SetFont},
     {"style", &Text::Style, &Text::SetStyle},
     {"maxVisibleCharacters", &Text::MaxVisibleCharacters, &Text::SetMaxVisibleCharacters}}};

// `text: Back` gives an object its label.
static const SceneWord word("text", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    Ref<Text> label = object->TryGetComponentInChildren<Text>(true);
    if (!label) value.Fail("'" + object->Name() + "' has no text to write on");
    label->SetText(value.AsText());
});

void Text::SetText(std::string_view newText) {
    if (newText == text) return;
    text = newText;
    // The limit belonged to the old text's lines.
    sizeLimit = std::numeric_limits<float>::infinity();
    MarkTextChanged();
}

void Text::LimitSize(float largest) {
    if (largest == sizeLimit) return;
    sizeLimit = largest;
    MarkTextChanged();
}

void Text::SetFont(const Ref<Font>& newFont) {
    if (newFont == font) return;
    font = newFont;
    // Emptied first, since UsedFont would otherwise answer with the old texture's font when the
    // new font is null. A disabled text has no glyphs and gets none here.
    if (std::exchange(glyphs, nullptr)) glyphs = Detail::GlyphTexture::Of(&UsedFont());
    // LayOut hands the old layout to the font for reuse; nothing of another font may be in it.
    layout = {};
    MarkTextChanged();
}

void Text::SetStyle(const TextStyle& newStyle) {
    if (newStyle == style) return;
    style = newStyle;
    MarkTextChanged();
}

void Text::MarkTextChanged() {
    isLaidOut = false;
    MarkDirty(GraphicPart::Layout);
    MarkDirty(GraphicPart::Vertices);
}

void Text::SetMaxVisibleCharacters(int count) {
    if (count == maxVisible) return;
    maxVisible = count;
    // The places of the letters stay as they are, so no new layout is needed.
    MarkDirty(GraphicPart::Vertices);
}

Font& Text::UsedFont() const {
    if (font) return *font;
    // While enabled, this spares the search among the assets.
    if (glyphs) return *glyphs->GetFont();
    Ref<Font> own = Assets::TryLoad<Font>("RocknRollOne");
    if (!own) throw IoError("The font \"RocknRollOne\" is missing.");
    return *own;
}

const TextLayout& Text::GetLayout() const { return LayOut(GetRect().Size()); }

const TextLayout& Text::LayOut(Vector2 bounds) const {
    // There is only one layout: a question about other bounds, as from Wish, replaces it, and the
    // next GetLayout lays out anew. References returned earlier then show the new content.
    if (isLaidOut && bounds == layout.bounds) return layout;
    // Its memory stays, so that a text may change in each frame.
    static std::u16string text16;
    text16.clear();
    for (char32_t c : CodePoints(text)) AppendCodePoint(text16, c);
    TextStyle used = style;
    // A style that goes up to 40 with a limit of 28 stops at 28; the infinite limit changes
    // nothing.
    used.maximumSize = std::min(style.maximumSize, sizeLimit);
    layout = UsedFont().Layout(text16, used, bounds, std::move(layout));
    isLaidOut = true;
    return layout;
}

const TextLayout& Text::LayoutOf(std::u16string_view other, const TextStyle& otherStyle) const {
    return UsedFont().Measure(other, otherStyle, GetRect().Size());
}

Vector2 Text::PreferredSize(Vector2 bounds) const { return LayOut(bounds).preferredSize; }

SizeWish Text::Wish(Axis axis) const {
    constexpr float infinite = std::numeric_limits<float>::infinity();
    if (axis == Axis::Horizontal) return {.preferred = PreferredSize({infinite, infinite}).x};
    // The height depends on where lines break, so the width must be settled before this is asked.
    return {.preferred = PreferredSize({GetRect().Size().x, infinite}).y};
}

void Text::OnEnable() {
    // Fetched before the base is enabled and let go after it is disabled, so that GlyphPicture can
    // answer during both.
    glyphs = Detail::GlyphTexture::Of(&UsedFont());
    Graphic::OnEnable();
}

void Text::OnDisable() {
    Graphic::OnDisable();
    glyphs = nullptr;
}

Ref<Texture> Text::GlyphPicture() const { return glyphs ? glyphs->Picture() : nullptr; }

void Text::OnPlaced(const Matrix4x4& toCanvas, const Bounds& area, float pixelsPerUnit) {
    Vector3 scale = toCanvas.LossyScale();
    if (scale.x == 0 || scale.y == 0) return;  // On its way to being seen.
    // The seen area comes in canvas units and goes back into those of this rectangle, where the
    // letters are placed. A scale of zero could not be inverted.
    Bounds box = toCanvas.Inverse().Box(area);
    seen = {box.Min().Xy(), box.Max().Xy(), std::max(std::abs(scale.x), scale.y) * pixelsPerUnit};
    bool isWithin = seen.min.x >= drawn.min.x && seen.min.y >= drawn.min.y && seen.max.x <= drawn.max.x &&
                    seen.max.y <= drawn.max.y;
    // A button that swells a little keeps its letters.
    float growth = seen.pixelsPerUnit / drawn.pixelsPerUnit;
    // Growth by a fifth passes at once. Doubling passes only if the atlas would pick the same
    // detail for both sizes.
    bool isFine =
        (growth > 0.75f && growth < 1.25f) || GlyphAtlas::DetailFor(layout.size * seen.pixelsPerUnit) ==
                                                  GlyphAtlas::DetailFor(layout.size * drawn.pixelsPerUnit);
    if (!isWithin || !isFine) MarkDirty(GraphicPart::Vertices);
}

void Text::Populate(MeshBuffer& mesh) {
    const TextLayout& placed = GetLayout();
    Rect rect = GetRect().Rect();
    Vector2 topLeft{rect.x, rect.y + rect.height};
    drawn = {.pixelsPerUnit = seen.pixelsPerUnit};
    constexpr std::size_t longText = 1000;
    if (placed.characters.size() > longText) {
        // Half a view more on each side: if 0 to 400 is seen, -200 to 600 is drawn, and scrolling
        // within that needs no new vertices.
        Vector2 roomToScroll = (seen.max - seen.min) / 2;
        drawn.min = seen.min - roomToScroll;
        drawn.max = seen.max + roomToScroll;
    }
    int end = maxVisible < 0 ? int(placed.characters.size()) : maxVisible;

    // Letters reach into each other's outline, so all outlines lie below all letters.
    struct Layer {
        Color color;
        float width = 0;
        Vector2 offset = {};
        float softness = 0;
        bool isRing = false;
    };
    static std::vector<TextGlyph> letters;
    // The layout counts from the top left corner, so the view is shifted to match.
    UsedFont().Draw(placed, letters, {drawn.min - topLeft, drawn.max - topLeft, drawn.pixelsPerUnit});
    auto add = [&](const Layer& layer, bool isLetter) {
        for (const TextGlyph& glyph : letters) {
            // Letters come in the order of their characters, so the first one too far ends the
            // layer.
            if (glyph.character >= end) break;
            Vector2 corner = topLeft + glyph.rect.Min() + layer.offset * glyph.size;
            Color color = glyph.color;
            // Alphas multiply: a shadow of 0.5 under a letter of 0.5 in a graphic of 0.5 ends at
            // 0.125. Only untagged letters take on the graphic's red, green and blue.
            if (!isLetter) color = layer.color.WithAlpha(layer.color.a * color.a);
            color = isLetter && !glyph.isColorTagged ? color * GetColor()
                                                     : color.WithAlpha(color.a * GetColor().a);
            UiVertex vertex;
            vertex.color = Color32(color);
            vertex.uv0 = {0, 0, glyph.edge - layer.width * GlyphAtlas::rangePerSize,
                          Detail::TriangleKind::letter};
            vertex.uv1 = {layer.isRing ? glyph.edge : 2, layer.softness * GlyphAtlas::rangePerSize,
                          glyph.step, 0};
            mesh.AddQuad(vertex, {corner.x, corner.y, glyph.rect.width, glyph.rect.height}, glyph.atlas);
        }
    };
    // What is added first lies lowest: shadow, outline, letters. The shadow is as wide as the
    // outlined letter, and layers that would be invisible cost no quads.
    if (style.shadowColor.a > 0)
        add({style.shadowColor, style.outlineWidth, style.shadowOffset, style.shadowSoftness}, false);
    if (style.outlineWidth > 0 && style.outlineColor.a > 0)
        add({.color = style.outlineColor, .width = style.outlineWidth, .isRing = true}, false);
    add({}, true);
}

}  // namespace Engine
