#pragma once

#include "engine/base/Object.h"
#include "game/railway/Fwd.h"
#include "zelk/core/numbers/LinearInterp.h"

/// A place on a rail.
struct RailInterpPoint {
    RailInterpPoint() = default;
    /// Widths of 0 and less are kept as -1: not set.
    RailInterpPoint(const Engine::Ref<RailPoint>& trans, Engine::Vector3 pos, bool warp, bool nextwarp,
                    float widthRightSide, float widthLeftSide)
        : trans(trans),
          pos(pos),
          warp(warp),
          nextwarp(nextwarp),
          widthRightSide(widthRightSide > 0 ? widthRightSide : -1),
          widthLeftSide(widthLeftSide > 0 ? widthLeftSide : -1) {}

    friend float Distance(const RailInterpPoint& a, const RailInterpPoint& b) {
        return Engine::Distance(a.pos, b.pos);
    }

    /// Where the stretch begins that this place is on.
    Engine::Ref<RailPoint> trans;
    Engine::Vector3 pos;
    /// On a stretch that trains leave out.
    bool warp = false;
    /// The next sample is on such a stretch.
    bool nextwarp = false;
    float widthRightSide = -1;
    float widthLeftSide = -1;
};

/// A closed way by the metres along it. Every distance is good, below 0 and beyond the end, too: the way goes
/// round and round.
class RailInterp final : public Zelk::LinearInterp<RailInterpPoint> {
public:
    /// 0 without samples.
    float Length() const { return values.empty() ? 0 : values.back().key; }

    RailInterpPoint Evaluate(float time) const;
    // Single values of the same place.
    Engine::Vector3 PositionAt(float time) const;
    bool IsWarpAt(float time) const;

private:
    EvaluateResult Find(float time) const;
};
