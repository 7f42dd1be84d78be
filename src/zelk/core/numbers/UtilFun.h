#pragma once

#include <cmath>
#include <unordered_map>

#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk::UtilFun {

/// Two numbers from 0 to 1 in one float, in steps of 1/512. Shaders take them apart again.
inline float PackUV(float u, float v) { return std::floor(u * 512) * 4096 + std::floor(v * 512); }
inline float PackUV(Vector2 uv) { return PackUV(uv.x, uv.y); }

/// From 0 at one edge to 1 at the other, flat at both.
constexpr float Smoothstep(float edge0, float edge1, float x) {
    float t = Clamp01((x - edge0) / (edge1 - edge0));
    return t * t * (3 - 2 * t);
}

/// The greater of a number and the one half a unit below: the number itself.
constexpr float TurnCenter(float v) { return std::max(v - 0.5f, v); }

// Between the plane of the ground, or of the screen, and space. The gap takes the other number.
constexpr Vector2 XY(Vector3 a) { return {a.x, a.y}; }
constexpr Vector2 XZ(Vector3 a) { return {a.x, a.z}; }
constexpr Vector3 X_Z(Vector2 a, float b) { return {a.x, b, a.y}; }
constexpr Vector3 XY_(Vector2 a, float b) { return {a.x, a.y, b}; }

/// Where the line through two points meets the plane Dot(normal, p) = d. False and zero when it runs along
/// it.
bool CollidePlaneWithLine(Vector3 planeNormal, float planeD, Vector3 lineBegin, Vector3 lineEnd,
                          Vector3& ret);

/// The values by their keys. Of several with the same key the first one counts.
template <class List, class KeyOf>
auto ToDictDupOK(const List& values, KeyOf keyOf) {
    using Value = std::decay_t<decltype(*std::begin(values))>;
    std::unordered_map<std::decay_t<std::invoke_result_t<KeyOf, const Value&>>, Value> dict;
    for (const Value& value : values) dict.try_emplace(keyOf(value), value);
    return dict;
}

/// Does something to a value on its way: `Show(UtilFun::Self(New<Material>(shader), PaintRed))`.
template <class T, class Action>
T Self(T self, Action action) {
    action(self);
    return self;
}

/// Simplex noise: soft hills between -1 and 1, about one to each unit, the same for ever.
float SNoise(Vector2 v);

}  // namespace Zelk::UtilFun
