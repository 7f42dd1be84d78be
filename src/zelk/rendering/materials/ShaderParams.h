#pragma once

#include "zelk/app/display/ScreenResolutionManager.h"

namespace Zelk {

/// Values that several shaders are given in the same form.
class ShaderParams {
public:
    /// Width by height, height by width, 1 for portrait, 1 for landscape.
    static Vector4 CalcAspect(Size2D size) {
        float isPortrait = size.width < size.height ? 1 : 0;
        return {size.AspectWH(), size.AspectHW(), isPortrait, 1 - isPortrait};
    }
    /// Of the screen.
    static Vector4 CalcAspect() { return CalcAspect(ScreenResolutionManager::RawSize()); }
};

}  // namespace Zelk
