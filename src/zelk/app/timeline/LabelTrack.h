#pragma once

#include "engine/timeline/Timeline.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Marks a stretch of time with its display name, for TimelineHelper. Shows nothing.
class LabelClip final : public TimelineClip {
public:
    static const Type<LabelClip> type;
    LabelClip() { duration = 0.5; }
};

class LabelTrack final : public TimelineTrack {
public:
    static const Type<LabelTrack> type;
};

}  // namespace Zelk
