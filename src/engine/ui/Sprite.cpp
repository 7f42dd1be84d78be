/*
 * Turns picture files into sprites as they are loaded. Read gives the description in a YAML file,
 * or empty data for a bare picture; Make then finds the texture, picks the area and applies the
 * other words through ReadWords. Unknown words, missing pictures and missing parts end in an error
 * that names them.
 */
#include "engine/ui/Sprite.h"

#include <algorithm>

#include "engine/assets/Description.h"
#include "engine/base/Errors.h"
#include "engine/graphics/Texture2D.h"

namespace Engine {

const Type<Sprite> Sprite::type{"Sprite", Object::type};

Sprite::Sprite(const Ref<Texture>& texture)
    : Sprite(texture, {0, 0, float(texture->Width()), float(texture->Height())}) {}

Sprite::Sprite(const Ref<Texture>& texture, const Rect& area, const Sides& border)
    : texture(texture), area(area), border(border) {}

Rect Sprite::Coordinates() const {
    // An area of 64 by 64 pixels at (64, 0) on a texture of 128 by 64 gets the corners (0.5, 0)
    // and (1, 1).
    Vector2 size{float(texture->Width()), float(texture->Height())};
    return Rect::FromCorners(area.Min() / size, area.Max() / size);
}

namespace {

void ReadWords(Sprite& sprite, const Data& data) {
    for (const Data& entry : data.Items()) {
        const std::string& name = entry.Name();
        if (name == "border") {
            Sides border;
            ReadPlain(border, entry);
            sprite.SetBorder(border);
        } else if (name == "padding") {
            Sides padding;
            ReadPlain(padding, entry);
            sprite.SetPadding(padding);
        } else if (name == "pivot") {
            Vector2 pivot;
            ReadPlain(pivot, entry);
            sprite.SetPivot(pivot);
        } else if (name == "pixelsPerUnit") {
            float pixels = 1;
            ReadPlain(pixels, entry);
            // Written this way round, it turns down NaN as well. SpriteRenderer divides by this
            // number.
            if (!(pixels > 0)) entry.Fail("more than 0 pixels are wanted here");
            sprite.SetPixelsPerUnit(pixels);
        } else if (name != "area" && name != "parts" && name != "picture") {
            // Make reads area, parts and picture itself, so they pass; any other word is an error
            // in the file.
            entry.Fail("a sprite has no '" + name + "'");
        }
    }
}

/// The file is a picture, or a description of one.
Data Read(const AssetFile& file) { return file.path.ends_with(".yaml") ? ReadDescription(file) : Data(); }

Ref<Object> Make(const AssetFile& file, const Data& data) {
    const Data* picture = data.TryFind("picture");
    std::string pictureName = picture ? picture->AsText() : file.name;
    Ref<Texture2D> texture = Assets::TryLoad<Texture2D>(pictureName);
    if (!texture) throw FormatError(file.path + ": there is no picture '" + pictureName + "'");
    // Stretched pictures must not show their other end at the edge.
    texture->SetWrap(WrapMode::Clamp);

    const Data* part = nullptr;
    if (!file.part.empty()) {
        const Data* parts = data.TryFind("parts");
        part = parts ? parts->TryFind(file.part) : nullptr;
        if (!part) throw FormatError(file.path + ": there is no part '" + file.part + "'");
    }
    Rect area{0, 0, float(texture->Width()), float(texture->Height())};
    // With a part, the area at the top of the file is not looked at.
    if (part)
        ReadPlain(area, part->Get("area"));
    else if (const Data* own = data.TryFind("area"))
        ReadPlain(area, *own);
    Ref<Sprite> sprite = New<Sprite>(texture, area);
    ReadWords(*sprite, data);
    // The part comes second, so its words win: with a border of 24 for the file and 8 for Moon,
    // Moon gets 8 and Star keeps 24.
    if (part) ReadWords(*sprite, *part);
    return sprite;
}

const AssetLoader loader(TypeOf<Sprite>(), {"pictures/*.sprite.yaml", "pictures/*.png", "pictures/*.jpg"},
                         Read, Make);

}  // namespace
}  // namespace Engine
