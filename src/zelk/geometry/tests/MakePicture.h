#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A picture whose pixels a function colours, by their places.
inline Ref<Texture2D> MakePicture(int width, int height, auto color) {
    Image image(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) image.SetPixel(x, y, color(x, y));
    return New<Texture2D>(std::move(image), Texture2D::Mips::None);
}

}  // namespace Zelk
