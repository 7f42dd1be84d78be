#pragma once

#include "engine/math/Vector.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

/// Decides how large the things on its canvas are. Screens differ: with ScreenSize, a canvas always has the
/// reference size, or more in one direction.
class CanvasScaler final : public UiComponent {
public:
    static const Type<CanvasScaler> type;

    enum class Mode : unsigned char { Constant, ScreenSize };

    /// For a screen of that size, in pixels.
    float FactorFor(Vector2 screen) const;

    Mode GetMode() const { return mode; }
    void SetMode(Mode newMode);
    /// Pixels to a unit in constant mode.
    float Factor() const { return factor; }
    void SetFactor(float newFactor);
    Vector2 ReferenceSize() const { return referenceSize; }
    void SetReferenceSize(Vector2 size);
    /// 0 keeps the reference width, 1 the height; between them lies a compromise.
    float Match() const { return match; }
    void SetMatch(float newMatch);

private:
    void OnEnable() override;
    void OnDisable() override;
    void Apply();

    // Saved.
    Mode mode = Mode::ScreenSize;
    float factor = 1;
    Vector2 referenceSize{1920, 1080};
    float match = 0;
};
template <>
inline const EnumerationNames<CanvasScaler::Mode> enumerationNames<CanvasScaler::Mode>{
    {{"Constant", CanvasScaler::Mode::Constant}, {"ScreenSize", CanvasScaler::Mode::ScreenSize}}};

}  // namespace Engine
