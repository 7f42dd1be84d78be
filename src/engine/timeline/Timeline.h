#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/base/Value.h"
#include "engine/scene/Fwd.h"

namespace Engine {

/// A stretch of a track. What happens in it is the matter of classes derived from this. Times in seconds.
class TimelineClip {
public:
    static const Type<TimelineClip> type;
    virtual ~TimelineClip() = default;
    double End() const { return start + duration; }

    std::string displayName;
    double start = 0;
    double duration = 1;
    /// How long it takes to come and to go, on tracks that blend.
    double easeIn = 0;
    double easeOut = 0;
};

/// Brings the clips of one track to life, from the first picture of a director to its stop.
class TimelineMixer {
public:
    struct Input {
        TimelineClip* clip;
        /// 0 outside of the clip.
        double weight;
        /// Since the clip's start.
        double time;
    };
    virtual ~TimelineMixer() = default;
    /// Gets all clips of the track, in order, and what the director has for the track: often null.
    virtual void ProcessFrame(const std::vector<Input>& inputs, const Ref<SceneObject>& binding) = 0;
    /// The director has stopped, or is gone. More frames may follow.
    virtual void OnStop() {}
};

/// Clips of one kind, one after the other. Without a kind it is a group of tracks.
class TimelineTrack {
public:
    static const Type<TimelineTrack> type;
    virtual ~TimelineTrack() = default;
    /// Null for groups.
    virtual std::unique_ptr<TimelineMixer> MakeMixer() { return nullptr; }
    /// Clips may ease in and out, and cross-fade where two of them overlap.
    virtual bool CanBlend() const { return false; }

    std::string name;
    std::vector<std::shared_ptr<TimelineClip>> clips;
    /// Of a group.
    std::vector<std::shared_ptr<TimelineTrack>> tracks;
};

/// What happens when, for a TimelineDirector to play: an asset, `content/timelines/Opening.yaml`:
///
///     tracks:
///       - LabelTrack: {name: Parts, clips: [LabelClip: {displayName: Intro, start: 1, duration: 2}]}
///
/// Tracks and clips may be added while it is played.
class Timeline final : public Object {
public:
    static const Type<Timeline> type;

    /// The end of the last clip, when no duration was set.
    double Duration() const;
    void SetDuration(double seconds) { fixedDuration = seconds; }
    /// In order, without the groups.
    std::vector<std::shared_ptr<TimelineTrack>> OutputTracks() const;

    std::vector<std::shared_ptr<TimelineTrack>> tracks;

private:
    double fixedDuration = 0;
};

}  // namespace Engine
