#pragma once

#include "engine/base/Enumeration.h"
#include "engine/math/Vector.h"
#include "engine/scene/Transform.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A point of interest on the screen: where a transition begins, or where an effect bursts. It may follow a
/// thing in the world, or the player's finger.
struct AttentionPoint {
    static const Type<AttentionPoint> type;
    enum class Kind {
        ScreenCenter,
        /// In pixels.
        Screen,
        /// From 0 to 1.
        Screen01,
        World,
        Transform,
        Touching
    };

    bool operator==(const AttentionPoint&) const = default;

    static AttentionPoint FromScreenCenter() { return {}; }
    static AttentionPoint FromScreen(Vector2 point) { return {Kind::Screen, {point.x, point.y, 0}, nullptr}; }
    static AttentionPoint FormScreen01(Vector2 point) {
        return {Kind::Screen01, {point.x, point.y, 0}, nullptr};
    }
    static AttentionPoint FromWorld(Vector3 point) { return {Kind::World, point, nullptr}; }
    static AttentionPoint FromTarget(const Ref<Engine::Transform>& target) {
        return {Kind::Transform, {}, target};
    }
    static AttentionPoint FromTouching() { return {Kind::Touching, {}, nullptr}; }

    /// In pixels. The centre when there is no such point now.
    Vector2 ToScreen() const;
    /// From 0 to 1, also for what lies beside the screen.
    Vector2 ToScreen01() const { return ScreenToScreen01(ToScreen()); }
    static Vector2 ScreenToScreen01(Vector2 pixels);

    Kind kind = Kind::ScreenCenter;
    Vector3 pos;
    Ref<Engine::Transform> targetTransform;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::AttentionPoint::Kind>
    Engine::enumerationNames<Zelk::AttentionPoint::Kind>{
        {{"ScreenCenter", Zelk::AttentionPoint::Kind::ScreenCenter},
         {"Screen", Zelk::AttentionPoint::Kind::Screen},
         {"Screen01", Zelk::AttentionPoint::Kind::Screen01},
         {"World", Zelk::AttentionPoint::Kind::World},
         {"Transform", Zelk::AttentionPoint::Kind::Transform},
         {"Touching", Zelk::AttentionPoint::Kind::Touching}}};
