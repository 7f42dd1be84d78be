#pragma once

#include "engine/timeline/Timeline.h"
#include "zelk/core/Fwd.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/ui/effects/AttentionPoint.h"

namespace Zelk {

/// How a TransitionCanvas covers the screen and shows it again within one clip. The weights say how the
/// clip's time is shared between its three parts.
struct TransitionBehaviour {
    static const Type<TransitionBehaviour> type;
    MaterialOrShader transition;
    MaterialOrShader fadeinTransition;
    MaterialOrShader effect;
    float fadeoutWeight = 1;
    float fadeingWeight = 0.5f;
    float fadeinWeight = 1;
    AttentionPoint startPoint;
};

class TransitionClip final : public TimelineClip {
public:
    static const Type<TransitionClip> type;
    TransitionBehaviour behaviour;
};

/// Plays transitions by the clock of the timeline: they stand still, and run back, with it.
class TransitionTrack final : public TimelineTrack {
public:
    static const Type<TransitionTrack> type;
    std::unique_ptr<TimelineMixer> MakeMixer() override;
};

}  // namespace Zelk
