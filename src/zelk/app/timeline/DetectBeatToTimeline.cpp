/*
 * Turns the beats heard in an audio source into label clips at the timeline's current time.
 * OnStart hangs a group of four tracks on the timeline and keeps a pointer to each; OnUpdate asks
 * the detector once a frame and has Mark append to those same tracks.
 */
#include "zelk/app/timeline/DetectBeatToTimeline.h"

#include "engine/base/Type.h"

namespace Zelk {

const Type<DetectBeatToTimeline> DetectBeatToTimeline::type{
    "Zelk::DetectBeatToTimeline",
    Component::type,
    {{"timeline", &DetectBeatToTimeline::timeline}, {"audioSource", &DetectBeatToTimeline::audioSource}}};

void DetectBeatToTimeline::OnStart() {
    beat = std::make_unique<BeatDetector>();
    beat->SetAudioSource(audioSource);
    auto parentTrack = std::make_shared<TimelineTrack>();
    parentTrack->name = "Beat";
    auto add = [&](const char* name) {
        auto track = std::make_shared<LabelTrack>();
        track->name = name;
        parentTrack->tracks.push_back(track);
        return track;
    };
    hihatTrack = add("Hihat");
    kickTrack = add("Kick");
    snareTrack = add("Snare");
    energyTrack = add("Energy");
    timeline->GetTimeline()->tracks.push_back(parentTrack);
}

void DetectBeatToTimeline::OnUpdate() {
    if (!beat->Update()) return;
    Mark(BeatType::Hithat, *hihatTrack, Hithat);
    Mark(BeatType::Kick, *kickTrack, Kick);
    Mark(BeatType::Snare, *snareTrack, Snare);
    Mark(BeatType::Energy, *energyTrack, Energy);
}

void DetectBeatToTimeline::Mark(BeatType kind, LabelTrack& track, int& count) const {
    // One update may bring several kinds at once, so each kind is tested by itself and can get its
    // own label.
    if (!Contains(beat->DetectedBeat(), kind)) return;
    auto clip = std::make_shared<LabelClip>();
    // The count is taken before it grows, so the first label of a kind is "0".
    clip->displayName = std::to_string(count++);
    clip->start = timeline->Time();
    clip->duration = 0.1;
    track.clips.push_back(std::move(clip));
}

}  // namespace Zelk
