#pragma once

#include "engine/graphics/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

class GaussianBlur;
class IPass;
class IScreenWithUICopyRenderTexture;
class MaterialOrShader;
class RenderTarget;
class ScreenCopyManager;
class ScreenWithUICopyManager;

}  // namespace Zelk
