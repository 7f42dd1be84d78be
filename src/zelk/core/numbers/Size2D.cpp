/*
 * Fits a size into a shape, a longest side or a number of pixels; fractions are cut off.
 */
#include "zelk/core/numbers/Size2D.h"

#include "engine/base/Type.h"

namespace Zelk {

const Type<Size2D> Size2D::type{"Zelk::Size2D", {{"width", &Size2D::width}, {"height", &Size2D::height}}};

Size2D Size2D::AdjustedAspectInnerMaxSize(float aspectWH) const {
    constexpr float tolerance = 0.001f;
    auto [w, h] = ToVector();
    // Keeps the width if the matching height fits, else the height: 1920 x 1080 at aspect 1
    // becomes 1080 x 1080. The tolerance absorbs rounding.
    if (w / aspectWH <= h + tolerance) return {width, MathUtil::TruncateToInt(w / aspectWH)};
    if (h * aspectWH <= w + tolerance) return {MathUtil::TruncateToInt(h * aspectWH), height};
    return *this;
}

Size2D Size2D::AdjustedMaxSize(std::int32_t size) const {
    std::int64_t longer = MaxElement();
    if (longer < size || longer <= 0) return *this;
    // Multiplies in 64 bits before dividing, so large sides do not overflow: 4000 x 3000 to 1000
    // gives 1000 x 750.
    return {std::int32_t(size * std::int64_t(width) / longer),
            std::int32_t(size * std::int64_t(height) / longer)};
}

Size2D Size2D::AdjustedMaxPixels(std::int32_t pixelNum) const {
    if (pixelNum <= 0) return {};
    for (float factor = 1; factor > 0; factor -= 0.01f) {
        // Scales the original size again, so cut-off fractions do not add up over the steps.
        Size2D size = *this * factor;
        if (std::int64_t(size.width) * size.height <= pixelNum) return size;
    }
    return {};
}

}  // namespace Zelk
