#include "layout_view/RailInterp.h"

#include "layout_view/RailPoint.h"

using namespace Engine;

RailInterpPoint RailInterp::Evaluate(float time) const {
    Place place = Find(time);
    const RailInterpPoint& before = place.before;
    return {before.trans,
            Mix(before.pos, place.after.pos, place.share),
            before.warp || place.after.warp,
            place.after.warp,
            before.widthRightSide,
            before.widthLeftSide};
}

Vector3 RailInterp::PositionAt(float time) const {
    Place place = Find(time);
    return Mix(place.before.pos, place.after.pos, place.share);
}

bool RailInterp::IsWarpAt(float time) const {
    Place place = Find(time);
    return place.before.warp || place.after.warp;
}

RailInterp::Place RailInterp::Find(float time) const {
    static const RailInterpPoint nowhere;
    if (values.empty()) return {nowhere, nowhere, 0};
    float length = Length();
    if (length > 0 && (time < 0 || time >= length)) {
        time = std::fmod(time, length);
        if (time < 0) time += length;
    }
    int i = BSearch(time);
    if (i == 0) return {values.front().v, values.front().v, 0};
    if (i == Count()) return {values.back().v, values.back().v, 0};
    const Pair& before = values[std::size_t(i - 1)];
    const Pair& after = values[std::size_t(i)];
    return {before.v, after.v, (time - before.k) / (after.k - before.k)};
}
