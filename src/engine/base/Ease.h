#pragma once

#include <cstdint>

#include "engine/base/Enumeration.h"

namespace Engine {

/// How a motion spreads over its time. In starts gently, Out ends gently, InOut does both.
enum class Ease : std::uint8_t {
    Default,  // A gentle end.
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    InFlash,
    OutFlash,
    InOutFlash,
    Flash,  // There and back several times, ending there.
};

/// How far the motion is, 0 to 1, after the part t of its time. Elastic and back curves pass 0 and 1 on the
/// way.
float Eased(Ease ease, float t);
/// The twin that looks the same when time runs backward: in for out and out for in. All others stay.
Ease Mirrored(Ease ease);

template <>
inline const EnumerationNames<Ease> enumerationNames<Ease>{{
    {"Default", Ease::Default},       {"Linear", Ease::Linear},
    {"InSine", Ease::InSine},         {"OutSine", Ease::OutSine},
    {"InOutSine", Ease::InOutSine},   {"InQuad", Ease::InQuad},
    {"OutQuad", Ease::OutQuad},       {"InOutQuad", Ease::InOutQuad},
    {"InCubic", Ease::InCubic},       {"OutCubic", Ease::OutCubic},
    {"InOutCubic", Ease::InOutCubic}, {"InQuart", Ease::InQuart},
    {"OutQuart", Ease::OutQuart},     {"InOutQuart", Ease::InOutQuart},
    {"InQuint", Ease::InQuint},       {"OutQuint", Ease::OutQuint},
    {"InOutQuint", Ease::InOutQuint}, {"InExpo", Ease::InExpo},
    {"OutExpo", Ease::OutExpo},       {"InOutExpo", Ease::InOutExpo},
    {"InCirc", Ease::InCirc},         {"OutCirc", Ease::OutCirc},
    {"InOutCirc", Ease::InOutCirc},   {"InElastic", Ease::InElastic},
    {"OutElastic", Ease::OutElastic}, {"InOutElastic", Ease::InOutElastic},
    {"InBack", Ease::InBack},         {"OutBack", Ease::OutBack},
    {"InOutBack", Ease::InOutBack},   {"InBounce", Ease::InBounce},
    {"OutBounce", Ease::OutBounce},   {"InOutBounce", Ease::InOutBounce},
    {"InFlash", Ease::InFlash},       {"OutFlash", Ease::OutFlash},
    {"InOutFlash", Ease::InOutFlash}, {"Flash", Ease::Flash},
}};

}  // namespace Engine
