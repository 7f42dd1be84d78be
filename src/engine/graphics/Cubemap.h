#pragma once

#include <array>

#include "engine/graphics/Image.h"
#include "engine/graphics/Texture.h"

namespace Engine {

/// Six square pictures around a point, each upright as seen from there: right, left, up, down, forward, back.
/// The picture above has "back" at its top, the one below "forward". As an asset, "Sky" is the file
/// `textures/Sky.cube.png` with the six side by side.
class Cubemap final : public Texture {
public:
    static const Type<Cubemap> type;

    /// Throws an ArgumentError unless all six are square and equally large.
    explicit Cubemap(std::array<Image, 6> faces);

private:
    Detail::GpuName Create(Detail::GlDevice& device) override;
    std::array<Image, 6> faces;
};

}  // namespace Engine
