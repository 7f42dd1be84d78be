#pragma once

#include <vector>

#include "engine/base/Enumeration.h"
#include "engine/base/Object.h"
#include "engine/math/Color.h"

namespace Engine {

enum class GradientMode : unsigned char { Blend, Fixed };
template <>
inline const EnumerationNames<GradientMode> enumerationNames<GradientMode>{
    {{"Blend", GradientMode::Blend}, {"Fixed", GradientMode::Fixed}}};

struct GradientColorKey {
    static const Type<GradientColorKey> type;
    Color color;
    float time = 0;
};
struct GradientAlphaKey {
    static const Type<GradientAlphaKey> type;
    float alpha = 1;
    float time = 0;
};

/// Colours along a way from 0 to 1, and the opacity, with keys of its own. White at first.
class Gradient {
public:
    static const Type<Gradient> type;

    /// By time. The alpha of their colours plays no part.
    const std::vector<GradientColorKey>& ColorKeys() const { return colorKeys; }
    const std::vector<GradientAlphaKey>& AlphaKeys() const { return alphaKeys; }
    // In any order.
    void SetColorKeys(std::vector<GradientColorKey> keys);
    void SetAlphaKeys(std::vector<GradientAlphaKey> keys);

    Color Evaluate(float time) const;

    /// Fixed colours hold from the key before up to their own.
    GradientMode mode = GradientMode::Blend;

private:
    std::vector<GradientColorKey> colorKeys{{Color::White(), 0}, {Color::White(), 1}};
    std::vector<GradientAlphaKey> alphaKeys{{1, 0}, {1, 1}};
};

}  // namespace Engine
