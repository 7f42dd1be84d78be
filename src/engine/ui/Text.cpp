#include "engine/ui/Text.h"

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
#include "engine/ui/detail/Shapes.h"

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
    MarkTextChanged();
}

void Text::SetFont(const Ref<Font>& newFont) {
    if (newFont == font) return;
    font = newFont;
    if (std::exchange(glyphs, nullptr)) glyphs = Detail::GlyphTexture::Of(&UsedFont());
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
    MarkDirty(GraphicPart::Vertices);
}

Font& Text::UsedFont() const {
    if (font) return *font;
    if (glyphs) return *glyphs->GetFont();
    Ref<Font> own = Assets::TryLoad<Font>("RocknRollOne");
    if (!own) throw IoError("The font \"RocknRollOne\" is missing.");
    return *own;
}

const TextLayout& Text::GetLayout() const {
    Font& used = UsedFont();
    Vector2 bounds = GetRect().Size();
    bool isCurrent = isLaidOut && bounds == layoutBounds && layout.evictions == used.Atlas().Evictions();
    if (!isCurrent) layout = used.Layout(ToUtf16(text), style, bounds, std::move(layout));
    layoutBounds = bounds;
    isLaidOut = true;
    return layout;
}

TextLayout Text::LayoutOf(std::string_view other) const { return LayoutOf(other, GetRect().Size()); }
TextLayout Text::LayoutOf(std::string_view other, Vector2 bounds) const {
    return UsedFont().Measure(ToUtf16(other), style, bounds);
}
Vector2 Text::PreferredSize(Vector2 bounds) const { return LayoutOf(text, bounds).preferredSize; }

SizeWish Text::Wish(Axis axis) const {
    constexpr float infinite = std::numeric_limits<float>::infinity();
    if (axis == Axis::Horizontal) return {.preferred = PreferredSize({infinite, infinite}).x};
    return {.preferred = PreferredSize({GetRect().Size().x, infinite}).y};
}

void Text::OnEnable() {
    glyphs = Detail::GlyphTexture::Of(&UsedFont());
    Graphic::OnEnable();
}

void Text::OnDisable() {
    Graphic::OnDisable();
    glyphs = nullptr;
}

Ref<Texture> Text::GlyphPicture() const { return glyphs ? glyphs->Picture() : nullptr; }

void Text::Populate(MeshBuffer& mesh) {
    const TextLayout& placed = GetLayout();
    Rect rect = GetRect().Rect();
    Vector2 topLeft{rect.x, rect.y + rect.height};
    int end = maxVisible < 0 ? int(placed.characters.size()) : maxVisible;

    // Letters reach into each other's outline, so all outlines lie below all letters.
    struct Layer {
        Color color;
        float width = 0;
        Vector2 offset = {};
        float softness = 0;
        bool isRing = false;
    };
    auto add = [&](const Layer& layer, bool isLetter) {
        for (const TextGlyph& glyph : placed.glyphs) {
            if (glyph.character >= end) break;
            // The letter's own size: those in tags differ.
            float size = glyph.rect.height * GlyphAtlas::letterSize / std::max(glyph.atlas.height, 1.f);
            Vector2 corner = topLeft + glyph.rect.Min() + layer.offset * size;
            Color color =
                isLetter ? GetColor() * Color(glyph.color)
                         : layer.color.WithAlpha(layer.color.a * GetColor().a * (float(glyph.color.a) / 255));
            UiVertex vertex;
            vertex.color = Color32(color);
            vertex.uv0 = {0, 0, glyph.edge - layer.width * GlyphAtlas::rangePerSize, Detail::Shape::letter};
            vertex.uv1 = {layer.isRing ? glyph.edge : 2, layer.softness * GlyphAtlas::rangePerSize, 0, 0};
            mesh.AddQuad(vertex, {corner.x, corner.y, glyph.rect.width, glyph.rect.height}, glyph.atlas);
        }
    };
    if (style.shadowColor.a > 0)
        add({style.shadowColor, style.outlineWidth, style.shadowOffset, style.shadowSoftness}, false);
    if (style.outlineWidth > 0 && style.outlineColor.a > 0)
        add({.color = style.outlineColor, .width = style.outlineWidth, .isRing = true}, false);
    add({}, true);
}

}  // namespace Engine
