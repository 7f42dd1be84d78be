#pragma once

#include "engine/timeline/Timeline.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A point of a stretch of time, counted from its start or its end, in seconds or as a fraction of it.
class TimeParam {
public:
    enum class Kind { Norm, NormEnd, Sec, SecEnd, Frame, FrameEnd };

    /// The start.
    TimeParam() = default;
    static TimeParam Norm(double fraction) { return {Kind::Norm, fraction}; }
    static TimeParam NormEnd(double fraction) { return {Kind::NormEnd, fraction}; }
    static TimeParam Sec(double seconds) { return {Kind::Sec, seconds}; }
    static TimeParam SecEnd(double seconds) { return {Kind::SecEnd, seconds}; }

    Kind kind() const { return _kind; }
    double value() const { return _value; }

    double GetSec(double start, double end) const {
        switch (_kind) {
            case Kind::NormEnd:
                return start * _value + end * (1 - _value);
            case Kind::Sec:
                return start + _value;
            case Kind::SecEnd:
                return end - _value;
            default:
                return end * _value + start * (1 - _value);
        }
    }
    double GetSec(const TimelineClip& clip) const { return GetSec(clip.start, clip.End()); }
    /// Where x lies between a and b, as a fraction.
    static double InverseLerp(double a, double b, double x) { return (x - a) / (b - a); }

private:
    TimeParam(Kind kind, double value) : _kind(kind), _value(value) {}
    Kind _kind = Kind::Norm;
    double _value = 0;
};

}  // namespace Zelk
