#pragma once

namespace Engine::Detail {

/// What a triangle of the shader Zelk/UI/Default is, in uv0.w of its vertices. The other numbers:
///
/// | Picture | uv0.xy texture coordinates |
/// | Letter  | uv0.xy pixels of the letters' picture, uv0.z edge, uv1.x inner edge or 2 for none, uv1.y
/// softness | | Plate   | uv0.xy place from the middle, uv0.z radius, uv1.xy half the size, uv1.z softness,
/// uv1.w shine |
namespace Shape {
constexpr float picture = 0;
constexpr float letter = 1;
constexpr float plate = 2;
}  // namespace Shape

}  // namespace Engine::Detail
