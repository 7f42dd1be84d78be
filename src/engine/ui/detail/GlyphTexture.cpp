#include "engine/ui/detail/GlyphTexture.h"

#include <algorithm>

#include "engine/text/GlyphAtlas.h"

namespace Engine::Detail {
namespace {

std::vector<GlyphTexture*> all;

}  // namespace

Ref<GlyphTexture> GlyphTexture::Of(const Ref<Font>& font) {
    for (GlyphTexture* each : all)
        if (each->font == font && each->Exists()) return each;
    return New<GlyphTexture>(font);
}

GlyphTexture::GlyphTexture(const Ref<Font>& font) : font(font) {
    picture = New<Texture2D>(font->Atlas().Width(), 1, PixelFormat::R8);
    picture->SetWrap(WrapMode::Clamp);
    all.push_back(this);
}

GlyphTexture::~GlyphTexture() { std::erase(all, this); }

void GlyphTexture::UpdateAll() {
    for (GlyphTexture* each : all)
        if (each->Exists()) each->Update();
}

int GlyphTexture::Evictions() {
    int sum = 0;
    for (GlyphTexture* each : all)
        if (each->Exists()) sum += each->font->Atlas().Evictions();
    return sum;
}

void GlyphTexture::Update() {
    const GlyphAtlas& atlas = font->Atlas();
    if (atlas.Version() == shownVersion) return;
    PixelArea area = atlas.ChangedSince(shownVersion);
    shownVersion = atlas.Version();
    if (area.IsEmpty()) return;
    if (picture->Height() != atlas.Height()) picture->Resize(atlas.Width(), atlas.Height());
    Image part(area.width, area.height, PixelFormat::R8);
    for (int row = 0; row < area.height; row++)
        std::copy_n(atlas.Pixels().begin() + (area.y + row) * atlas.Width() + area.x, area.width,
                    part.Bytes().begin() + row * area.width);
    picture->Put(part, area.x, area.y);
    picture->Apply();
}

}  // namespace Engine::Detail
