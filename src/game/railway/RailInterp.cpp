#include "game/railway/RailInterp.h"

#include "game/railway/RailPoint.h"

using namespace Engine;

RailInterpPoint RailInterp::Evaluate(float time) const {
    auto [before, after, share] = Find(time);
    return {before.trans,
            Mix(before.pos, after.pos, share),
            before.warp || after.warp,
            after.warp,
            before.widthRightSide,
            before.widthLeftSide};
}

Vector3 RailInterp::PositionAt(float time) const {
    auto [before, after, share] = Find(time);
    return Mix(before.pos, after.pos, share);
}

bool RailInterp::IsWarpAt(float time) const {
    auto [before, after, share] = Find(time);
    return before.warp || after.warp;
}

RailInterp::EvaluateResult RailInterp::Find(float time) const {
    float length = Length();
    if (length > 0 && (time < 0 || time >= length)) {
        time = std::fmod(time, length);
        if (time < 0) time += length;
    }
    return EvaluateInternal(time);
}
