#pragma once

#include <array>

#include "engine/graphics/Mesh.h"

namespace Engine {

/// The vertex of everything in the toy world: 24 bytes. A house with windows, walls and lamps is one draw,
/// because what it is made of stands in its vertices.
struct ToyVertex {
    Vector3 position;
    /// Three signed parts of 10 bits each, x lowest.
    std::uint32_t normal = 0;
    /// Paint, with the share of open sky (ambient occlusion) in alpha.
    Color32 color;
    /// 255 is a window: dark glass by day, a warm room at night.
    std::uint8_t window = 0;
    /// 127 shines as brightly as its paint, 255 twice as much.
    std::uint8_t glow = 0;
    /// Sheen: 0 for ground and plants, 64 for paint, 204 for trains, 255 for glass.
    std::uint8_t gloss = 64;
    std::uint8_t unused = 0;

    static constexpr std::array<VertexElement, 4> layout{{
        {VertexAttribute::Position, VertexFormat::Float32, 3},
        {VertexAttribute::Normal, VertexFormat::SNorm10, 4},
        {VertexAttribute::Color, VertexFormat::UNorm8, 4},
        {VertexAttribute::Surface, VertexFormat::UNorm8, 4},
    }};

    static std::uint32_t Pack(Vector3 normal);
    static Vector3 Unpack(std::uint32_t normal);
};
static_assert(sizeof(ToyVertex) == 24);

}  // namespace Engine
