#include "engine/ui/CanvasScaler.h"

#include <algorithm>

namespace Engine {

const Type<CanvasScaler> CanvasScaler::type{"CanvasScaler",
                                            UiComponent::type,
                                            {{"mode", &CanvasScaler::mode},
                                             {"factor", &CanvasScaler::factor},
                                             {"referenceSize", &CanvasScaler::referenceSize}}};

float CanvasScaler::FactorFor(Vector2 screen) const {
    if (mode == Mode::Constant) return factor;
    return std::min(screen.x / referenceSize.x, screen.y / referenceSize.y);
}

}  // namespace Engine
