#pragma once

#include "engine/math/Vector.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Decides how large the things on its object's canvas are. Screens differ: with ScreenSize, a canvas always
/// has the reference size, or more in one direction. What is written here counts from the next frame on.
class CanvasScaler final : public UiComponent {
public:
    static const Type<CanvasScaler> type;

    enum class Mode : unsigned char { Constant, ScreenSize };

    /// Pixels to a unit, on a screen of that size in pixels.
    float FactorFor(Vector2 screen) const;

    // Saved.
    Mode mode = Mode::ScreenSize;
    /// Of constant mode.
    float factor = 1;
    Vector2 referenceSize{1920, 1080};
    static constexpr float byShape = -1;
    /// 0 keeps the reference width, 1 the height; between them lies a compromise. By the shape of the screen
    /// it is the one that leaves room for the other.
    float match = byShape;
};
template <>
inline const EnumerationNames<CanvasScaler::Mode> enumerationNames<CanvasScaler::Mode>{
    {{"Constant", CanvasScaler::Mode::Constant}, {"ScreenSize", CanvasScaler::Mode::ScreenSize}}};

}  // namespace Engine
