/*
 * Reads the palette from its description and paints it into a small picture where shaders can look
 * colours up. A set's index is also its column in that picture, and NameToIndexF turns it into a
 * coordinate. The last three columns are fixed, which lets a missing name end at white without a
 * special case in the shader. Selectors hold only a name and look it up in the current palette at
 * each call.
 */
#include "zelk/ui/images/ColorPalette.h"

#include <array>

#include "engine/assets/Description.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/app/program/LibrarySettings.h"

namespace Zelk {
namespace {

// The columns behind the sets. `transparent` is the first of them, and so also the number of sets
// that fit.
constexpr int columns = 256, white = 255, black = 254, transparent = 253;

Ref<Object> Read(const AssetFile& file) {
    Ref<ColorPalette> palette = New<ColorPalette>();
    ReadContext context;
    ReadMembers(TypeOf<ColorPalette>(), palette.Get(), ReadDescription(file), context);
    return palette;
}

const AssetLoader loader(TypeOf<ColorPalette>(), {"settings/*.yaml"}, Read);

}  // namespace

const Type<ColorPalette::ColorSet> ColorPalette::ColorSet::type{
    "Zelk::ColorPalette.ColorSet", {{"mainColor", &ColorSet::mainColor}, {"subColor", &ColorSet::subColor}}};
const Type<ColorPalette> ColorPalette::type{
    "Zelk::ColorPalette", Object::type, {{"dict", &ColorPalette::dict}}};
const Type<ColorPaletteSelector> ColorPaletteSelector::type{"Zelk::ColorPaletteSelector",
                                                            {{"key", &ColorPaletteSelector::key}}};

ColorPalette::ColorSet ColorPalette::operator[](int index) const {
    return index >= 0 && index < Count() ? dict.GetValueAt(index) : ColorSet();
}

float ColorPalette::NameToIndexF(const std::string& key) const {
    int index = NameToIndex(key);
    // Index 51 becomes 0.2, which at 256 columns is 51.2 and thus falls within column 51.
    return index < 0 ? 1 : float(index) / white;
}

Ref<Texture2D> ColorPalette::CreateTexture() const {
    Ref<Texture2D> texture = New<Texture2D>(columns, COLOR_NUM);
    texture->SetName("ColorPalette");
    CreateTexture(texture);
    return texture;
}

void ColorPalette::CreateTexture(const Ref<Texture2D>& texture) const {
    std::array<Color32, columns * COLOR_NUM> paletteColors;
    // Also makes the transparent column, which nothing below writes to.
    paletteColors.fill({0, 0, 0, 0});
    auto write = [&](int column, const ColorSet& set) {
        paletteColors[std::size_t(column)] = Color32(set.mainColor);
        // The second row begins after 256 pixels: set 3 has its main colour at 3 and its second
        // one at 259.
        paletteColors[std::size_t(columns + column)] = Color32(set.subColor);
    };
    for (int i = 0; i < std::min(Count(), transparent); i++) write(i, (*this)[i]);
    write(black, {Color::Black(), Color::Black()});
    write(white, {});
    // Filtering would blend neighbouring sets, and repeating could turn the coordinate 1 into the
    // first column instead of white.
    texture->SetFilter(FilterMode::Point);
    texture->SetWrap(WrapMode::Clamp);
    texture->SetPixels(paletteColors);
    texture->Apply();
}

int ColorPaletteSelector::GetPaletteIndex() const {
    const Ref<ColorPalette>& palette = LibrarySettings::Instance()->colorPalette;
    // No palette counts as no such set.
    return palette ? palette->NameToIndex(key) : -1;
}

float ColorPaletteSelector::GetPaletteIndexF() const {
    const Ref<ColorPalette>& palette = LibrarySettings::Instance()->colorPalette;
    return palette ? palette->NameToIndexF(key) : 1;
}

}  // namespace Zelk
