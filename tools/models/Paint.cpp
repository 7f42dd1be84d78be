#include "Paint.h"

#include <charconv>

namespace ModelTool {
namespace {

Color ReadColor(const Data& data) {
    const std::string& text = data.AsText();
    std::uint32_t value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
    if (text.size() != 6 || error != std::errc() || end != text.data() + text.size())
        data.Fail("a colour is six hexadecimal digits, such as C4573D");
    return Color::Hex(value);
}

}  // namespace

Paint operator*(Paint paint, float light) {
    Color& color = paint.color;
    color = {Clamp01(color.r * light), Clamp01(color.g * light), Clamp01(color.b * light), color.a};
    return paint;
}

Paints::Paints(const Data& list) {
    for (const Data& entry : list.Items()) {
        Paint paint;
        if (entry.IsMap()) {
            paint.color = ReadColor(entry.Get("colour"));
            for (const Data& property : entry.Items()) {
                if (property.Name() == "colour") continue;
                float* value = property.Name() == "gloss"    ? &paint.gloss
                               : property.Name() == "glow"   ? &paint.glow
                               : property.Name() == "window" ? &paint.window
                                                             : nullptr;
                if (!value) property.Fail("a paint has no \"" + property.Name() + "\"");
                *value = float(property.AsNumber());
            }
        } else {
            paint.color = ReadColor(entry);
        }
        paints[entry.Name()] = paint;
    }
}

const Paint* Paints::TryFind(const std::string& name) const {
    auto found = paints.find(name);
    return found == paints.end() ? nullptr : &found->second;
}

}  // namespace ModelTool
