#pragma once

#include <string>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Color.h"
#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// The colours of the UI by name, each with a second one for shade. Images name a set and not its colours, so
/// all of them change when the palette does. The game's stands in content/settings/ColorPalette.yaml, and
/// LibrarySettings knows it.
class ColorPalette final : public Object {
public:
    static const Type<ColorPalette> type;

    struct ColorSet {
        static const Type<ColorSet> type;
        Color mainColor;
        Color subColor;
    };
    using StringColorSetDictionary = SerializableDictionary<std::string, ColorSet>;
    static constexpr int COLOR_NUM = 2;

    int Count() const { return dict.Count(); }
    /// White beyond the end.
    ColorSet operator[](int index) const;
    /// -1 when there is no such set.
    int NameToIndex(const std::string& key) const { return dict.FindIndex(key); }
    /// As shaders are told it: the index / 255. 1 when there is no such set, which is white.
    float NameToIndexF(const std::string& key) const;
    /// Null when there is no such set.
    const ColorSet* NameToColor(const std::string& key) const { return dict.TryFind(key); }
    auto begin() const { return dict.begin(); }
    auto end() const { return dict.end(); }

    /// A picture with a column for each of the first 253 sets, main colours below; then transparent, black
    /// and white.
    Ref<Texture2D> CreateTexture() const;
    void CreateTexture(const Ref<Texture2D>& texture) const;

    StructChangeCounter ChangedCounter() const { return changedCounter; }
    /// To be called when `dict` is different: what is on the screen follows.
    void MarkChanged() { changedCounter.Inc(); }

    StringColorSetDictionary dict;

private:
    StructChangeCounter changedCounter{77};
};

/// The name of a set in the game's palette.
struct ColorPaletteSelector {
    static const Type<ColorPaletteSelector> type;

    int GetPaletteIndex() const;
    /// See ColorPalette::NameToIndexF.
    float GetPaletteIndexF() const;
    bool operator==(const ColorPaletteSelector&) const = default;

    std::string key;
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::ColorPaletteSelector> {
    std::size_t operator()(const Zelk::ColorPaletteSelector& selector) const {
        return std::hash<std::string>()(selector.key);
    }
};
