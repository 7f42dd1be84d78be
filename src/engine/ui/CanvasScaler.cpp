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
    Vector2 factors = screen / referenceSize;
    if (match == byShape) return std::min(factors.x, factors.y);
    // Twice and half as large are equally far from the reference.
    return std::exp2(Mix(std::log2(factors.x), std::log2(factors.y), match));
}

}  // namespace Engine
