#pragma once

#include "engine/timeline/Timeline.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

class ScreenEffectClip final : public TimelineClip {
public:
    static const Type<ScreenEffectClip> type;
};

/// Plays the UIEffect of the bound object, as strongly as its strongest clip counts.
class ScreenEffectTrack final : public TimelineTrack {
public:
    static const Type<ScreenEffectTrack> type;
    bool CanBlend() const override { return true; }
    std::unique_ptr<TimelineMixer> MakeMixer() override;
};

}  // namespace Zelk
