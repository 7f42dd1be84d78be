#include "engine/ui/CanvasScaler.h"

#include <cmath>

namespace Engine {

const Type<CanvasScaler> CanvasScaler::type{"CanvasScaler",
                                            UiComponent::type,
                                            {{"mode", &CanvasScaler::mode},
                                             {"factor", &CanvasScaler::factor},
                                             {"referenceSize", &CanvasScaler::referenceSize},
                                             {"match", &CanvasScaler::match}}};

float CanvasScaler::FactorFor(Vector2 screen) const {
    if (mode == Mode::Constant) return factor;
    // Twice and half as large are equally far from the reference.
    float width = std::log2(screen.x / referenceSize.x);
    float height = std::log2(screen.y / referenceSize.y);
    return std::exp2(width + (height - width) * match);
}

}  // namespace Engine
