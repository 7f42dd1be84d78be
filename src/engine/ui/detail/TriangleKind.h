#pragma once

namespace Engine::Detail {

/// What a triangle of the shader Zelk/UI/Default is, in uv0.w of its vertices, with its own numbers.
namespace TriangleKind {

/// Nothing but the colour.
constexpr float plain = -1;
/// uv0.xy: texture coordinates.
constexpr float picture = 0;
/// uv0.xy: pixels of the letters' picture; uv0.z: edge; uv1.x: inner edge, more than 1 when there is none;
/// uv1.y: softness; uv1.z: how much the value changes from pixel to pixel. letters.glsl draws them.
constexpr float letter = 1;
/// uv0.xy: place from the middle; uv0.z: radius; uv1.xy: half the size; uv1.w: shine.
constexpr float plate = 2;
/// The same, but uv1.z: softness.
constexpr float shadow = 3;

}  // namespace TriangleKind
}  // namespace Engine::Detail
