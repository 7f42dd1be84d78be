/*
 * Converts lengths and points between units by way of pixels. Pixels, inches and centimetres
 * differ by a plain factor; viewport points also need a camera's pixel rectangle. ViewportPoint
 * builds on the point conversion, but does not fall back to the main camera.
 */
#include "zelk/input/touch/ScreenUnit.h"

#include <bit>
#include <cstdint>

#include "engine/base/Log.h"
#include "engine/rendering/Camera.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/CameraHolder.h"

namespace Zelk {
namespace {

/// 0 for what is no length.
float PixelsPer(ScreenUnit unit) {
    switch (unit) {
        case ScreenUnit::Pixel:
            return 1;
        case ScreenUnit::Inch:
            return ScreenResolutionManager::InchToScreen(1);
        case ScreenUnit::CM:
            return ScreenResolutionManager::CMToScreen(1);
        default:
            return 0;
    }
}

}  // namespace

float ScreenUnitExt::Convert(float length, ScreenUnit from, ScreenUnit to) {
    if (from == ScreenUnit::Unknown || to == ScreenUnit::Unknown) return 0;
    if (from == ScreenUnit::Viewport || to == ScreenUnit::Viewport) {
        Log::Error("Invalid Convert");
        return 0;
    }
    // At 100 pixels to the centimetre, 0.5 cm becomes 0.5 * 100 / 1 = 50 pixels.
    return from == to ? length : length * PixelsPer(from) / PixelsPer(to);
}

Vector2 ScreenUnitExt::Convert(Vector2 point, ScreenUnit from, ScreenUnit to, const Ref<Camera>& camera) {
    if (from == ScreenUnit::Unknown || to == ScreenUnit::Unknown) return {};
    if (from == to) return point;
    if (from != ScreenUnit::Viewport && to != ScreenUnit::Viewport)
        return point * (PixelsPer(from) / PixelsPer(to));
    const Ref<Camera>& seenThrough = camera ? camera : CameraHolder::Main();
    if (!seenThrough) return {};
    Rect picture = seenThrough->PixelRect();
    // For a picture that starts at pixel 100 and is 800 wide, x = 0.25 gives 100 + 0.25 * 800 =
    // 300 pixels. The line below goes the opposite way.
    if (from == ScreenUnit::Viewport) return (picture.Min() + point * picture.Size()) / PixelsPer(to);
    return (point * PixelsPer(from) - picture.Min()) / picture.Size();
}

template <ScreenUnit unit>
int ScreenValue<unit>::GetHashCode() const {
    float number = Value == 0 ? 0 : Value;  // 0 and -0 are equal.
    // The subtraction is unsigned, so it wraps instead of overflowing.
    return int(std::bit_cast<std::uint32_t>(number) - 1937169414u);
}
// GetHashCode is defined in this source file, so each unit that uses it needs its instantiation
// here.
template struct ScreenValue<ScreenUnit::Pixel>;
template struct ScreenValue<ScreenUnit::Inch>;
template struct ScreenValue<ScreenUnit::CM>;
template struct ScreenValue<ScreenUnit::Viewport>;

ViewportPoint ViewportPoint::FromScreen(const Ref<Camera>& camera, ScreenUnit unit, Vector2 point) {
    // The test comes first because Convert would take the main camera in place of a null one.
    return {camera ? ScreenUnitExt::Convert(point, unit, ScreenUnit::Viewport, camera) : Vector2()};
}

Vector2 ViewportPoint::ToScreen(const Ref<Camera>& camera, ScreenUnit unit) const {
    // To Viewport no camera is needed: Convert returns the point unchanged when both units are
    // equal.
    if (!camera && unit != ScreenUnit::Viewport) return {};
    return ScreenUnitExt::Convert(vpos, ScreenUnit::Viewport, unit, camera);
}

}  // namespace Zelk
