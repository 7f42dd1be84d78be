#include "zelk/rendering/sharing/Downscaling.h"

#include "zelk/geometry/PerceptualDownscaling.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"

namespace Zelk {

Ref<Texture2D> Downscaling::Downscale(const Ref<Texture2D>& texture) {
    Size2D size(texture->Width(), texture->Height()), small = size.AdjustedMaxSize(800);
    // Of a very long picture at least a line is left.
    small = {std::max(small.width, 1), std::max(small.height, 1)};
    if (small != size && texture->IsReadable())
        return PerceptualDownscaling::Downscale(texture, small.width, small.height);
    return RenderTextureUtil::Convert(texture, RenderFormat::Argb32, texture->Format(), small);
}

}  // namespace Zelk
