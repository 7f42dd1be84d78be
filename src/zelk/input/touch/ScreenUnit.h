#pragma once

#include "engine/base/Enumeration.h"
#include "engine/base/Object.h"
#include "engine/math/Vector.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// In what lengths and points of the screen are measured. Points count from the lower left corner.
enum class ScreenUnit {
    Pixel,
    Inch,
    CM,
    /// A camera's picture, from (0, 0) to (1, 1). For points only.
    Viewport,
    /// Gives 0.
    Unknown
};

namespace ScreenUnitExt {

float Convert(float length, ScreenUnit from, ScreenUnit to);
/// Without a camera the main one counts.
Vector2 Convert(Vector2 point, ScreenUnit from, ScreenUnit to, const Ref<Camera>& camera = nullptr);

}  // namespace ScreenUnitExt

/// A length that cannot be mistaken for one in another unit.
template <ScreenUnit unit>
struct ScreenValue {
    float Value = 0;

    bool operator==(const ScreenValue&) const = default;
    int GetHashCode() const;
};
using ScreenPixelValue = ScreenValue<ScreenUnit::Pixel>;
using ScreenInchValue = ScreenValue<ScreenUnit::Inch>;
using ScreenCMValue = ScreenValue<ScreenUnit::CM>;
using ScreenViewportValue = ScreenValue<ScreenUnit::Viewport>;

/// A point of a camera's picture, which is the same whatever the size of the screen. Without a camera,
/// conversions from and to the screen give (0, 0).
struct ViewportPoint {
    Vector2 vpos;

    static ViewportPoint FromScreen(const Ref<Camera>& camera, ScreenUnit unit, Vector2 point);
    Vector2 ToScreen(const Ref<Camera>& camera, ScreenUnit unit) const;
    /// Counted from the upper left corner.
    Vector2 TextureCoord() const { return {vpos.x, 1 - vpos.y}; }

    friend ViewportPoint operator+(ViewportPoint a, ViewportPoint b) { return {a.vpos + b.vpos}; }
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::ScreenUnit> Engine::enumerationNames<Zelk::ScreenUnit>{
    {{"Pixel", Zelk::ScreenUnit::Pixel},
     {"Inch", Zelk::ScreenUnit::Inch},
     {"CM", Zelk::ScreenUnit::CM},
     {"Viewport", Zelk::ScreenUnit::Viewport},
     {"Unknown", Zelk::ScreenUnit::Unknown}}};
