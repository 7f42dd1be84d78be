/*
 * Holds the kinds of movement as structs with the same two methods, so that code visiting the
 * variant Motion need not know which one it has. They reach the moved value only through `get` and
 * `set`. Begin has to come before MoveTo and only once, since a relative end is added to the start
 * in place.
 */
#pragma once

// What a tween can move. Each kind reads its start value once, in Begin, and then sets the value at `t`,
// which is 0 at the start, 1 at the end, and passes both when the ease does.

#include <algorithm>
#include <cmath>
#include <variant>

#include "engine/base/Function.h"
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"

namespace Engine::Detail {

template <class V>
V Between(V a, V b, float t) {
    return Mix(a, b, t);
}
/// Goes on past both ends, unlike Slerp.
inline Quaternion Between(Quaternion a, Quaternion b, float t) {
    Quaternion turn = b * a.Inverse();
    // Both signs mean the same rotation; the one with w >= 0 turns at most 180 degrees, so 270
    // degrees one way become 90 the other.
    if (turn.w < 0) turn = {-turn.x, -turn.y, -turn.z, -turn.w};
    Vector3 axis{turn.x, turn.y, turn.z};
    float sine = Length(axis);
    // With almost no turn there is no axis to divide out.
    if (sine < 1e-6f) return b;
    return Quaternion::AngleAxis(2 * Degrees(std::atan2(sine, turn.w)) * t, axis / sine) * a;
}

template <class V>
V Sum(V start, V way) {
    return start + way;
}
inline Color Sum(Color a, Color b) { return {a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a}; }
inline Quaternion Sum(Quaternion start, Quaternion turn) { return turn * start; }

template <class V>
struct StraightMotion {
    Function<V()> get;
    Function<void(V)> set;
    V end;
    V start{};

    void Begin(bool isRelative) {
        start = get();
        if (isRelative) end = Sum(start, end);
    }
    // The ends are set exactly, without the rounding of a mix.
    void MoveTo(float t) const { set(t == 0 ? start : t == 1 ? end : Between(start, end, t)); }
};

struct TurnMotion {
    Function<Quaternion()> get;
    Function<void(Quaternion)> set;
    Vector3 degrees;
    Quaternion start{};

    void Begin(bool) { start = get(); }
    // Scales the angles and not a quaternion, so whole turns survive: 720 degrees at t = 0.25 is
    // half a turn.
    void MoveTo(float t) const { set(Quaternion::Euler(degrees * t) * start); }
};

struct JumpMotion {
    Function<Vector3()> get;
    Function<void(Vector3)> set;
    Vector3 end;
    float height;
    int jumps;
    Vector3 start{};

    void Begin(bool isRelative) {
        start = get();
        if (isRelative) end = start + end;
    }
    void MoveTo(float t) const {
        float jump = t * float(jumps);
        // The part of the present jump that is done. With 2 jumps, t = 0.25 gives u = 0.5, where
        // 4u(1 - u) is 1, the full height.
        float u = jump - std::floor(jump);
        Vector3 onGround = t == 1 ? end : Mix(start, end, t);
        set(onGround + Vector3::Up() * (height * 4 * u * (1 - u)));
    }
};

struct PunchMotion {
    Function<Vector3()> get;
    Function<void(Vector3)> set;
    Vector3 punch;
    int swings;
    float elasticity;
    Vector3 start{};

    void Begin(bool) { start = get(); }
    void MoveTo(float t) const {
        if (t == 0 || t == 1) return set(start);
        // Needs at least one swing, or the bounds would cross. With 4 swings and an elasticity of
        // 0.5 the strengths are 1, -0.375, 0.5 and -0.125.
        int swing = std::clamp(int(t * float(swings)), 0, swings - 1);
        float strength = 1 - float(swing) / float(swings);
        if (swing % 2) strength *= -elasticity;
        set(start + punch * (strength * std::sin((t * float(swings) - float(swing)) * pi)));
    }
};

/// A sequence moves nothing itself.
using Motion =
    std::variant<std::monostate, StraightMotion<float>, StraightMotion<Vector2>, StraightMotion<Vector3>,
                 StraightMotion<Color>, StraightMotion<Quaternion>, TurnMotion, JumpMotion, PunchMotion>;

}  // namespace Engine::Detail
