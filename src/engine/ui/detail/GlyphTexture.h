#pragma once

#include "engine/graphics/Texture2D.h"
#include "engine/text/Font.h"

namespace Engine::Detail {

/// The letters of a font where shaders can read them. Held by the texts that need it.
class GlyphTexture final : public Object {
public:
    /// The one of that font.
    static Ref<GlyphTexture> Of(const Ref<Font>& font);
    /// Shows all letters that were laid out since the last time.
    static void UpdateAll();
    /// Goes up when letters that may be in use have lost their places.
    static int Evictions();

    explicit GlyphTexture(const Ref<Font>& font);
    ~GlyphTexture() override;
    const Ref<Font>& GetFont() const { return font; }
    const Ref<Texture2D>& Picture() const { return picture; }

private:
    void Update();

    Ref<Font> font;
    Ref<Texture2D> picture;
    int shownVersion = 0;
};

}  // namespace Engine::Detail
