/*
 * Switches one keyword on or off in the global graphics state.
 */
#include "zelk/core/lookups/CachedShaderKeyword.h"

#include "engine/graphics/Graphics.h"

namespace Zelk {

void CachedShaderKeyword::Set(bool enable) const { Graphics::Globals().SetKeyword(keyword, enable); }

}  // namespace Zelk
