#pragma once

#include "engine/timeline/TimelineDirector.h"
#include "zelk/app/sound/BeatDetector.h"
#include "zelk/app/timeline/LabelTrack.h"

namespace Zelk {

/// Listens to music while a timeline is playing, and writes each beat into it as a label: "0", "1" and so on,
/// on a track for each kind, in a group "Beat". The timeline needs a duration of its own to be played so
/// long.
class DetectBeatToTimeline final : public Component {
public:
    static const Type<DetectBeatToTimeline> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Mark(BeatType kind, LabelTrack& track, int& count) const;

    // Saved.
    Ref<TimelineDirector> timeline;
    Ref<AudioSource> audioSource;

    // This run only.
    std::unique_ptr<BeatDetector> beat;
    std::shared_ptr<LabelTrack> hihatTrack, kickTrack, snareTrack, energyTrack;
    int Kick = 0, Hithat = 0, Snare = 0, Energy = 0;
};

}  // namespace Zelk
