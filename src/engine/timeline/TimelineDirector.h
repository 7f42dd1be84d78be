#pragma once

#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"

namespace Engine {

/// Plays a timeline: moves on with game time and shows each moment after the updates of the frame. Stops when
/// it is switched off. Times in seconds.
///
///     +TimelineDirector: {timeline: Opening, bindings: [{track: Subtitles, target: Hud/Words}]}
class TimelineDirector final : public Component {
public:
    static const Type<TimelineDirector> type;
    /// What follows the last moment: all is taken back, stays as it is, or begins anew.
    enum class Ending { Stop, Hold, Loop };
    /// What a track works on.
    struct Binding {
        static const Type<Binding> type;
        std::string track;
        Ref<SceneObject> target;
    };

    const Ref<Timeline>& GetTimeline() const { return timeline; }
    void SetTimeline(const Ref<Timeline>& newTimeline);
    Ending GetEnding() const { return ending; }
    void SetEnding(Ending newEnding) { ending = newEnding; }
    void Bind(std::string_view track, const Ref<SceneObject>& target);

    double Time() const { return time; }
    /// Shown with the next frame that is played, or by Evaluate.
    void SetTime(double seconds) { time = seconds; }
    double Duration() const { return timeline ? timeline->Duration() : 0; }
    bool IsPlaying() const { return isPlaying; }
    /// How often it has begun anew by itself.
    int Rounds() const { return rounds; }

    /// Goes on from where it is; from the beginning when that is the end.
    void Play();
    void Pause() { isPlaying = false; }
    /// Takes back what the tracks do, and goes back to the beginning.
    void Stop();
    /// Shows the present moment at once.
    void Evaluate();

private:
    friend struct TimelineStep;
    struct Playing {
        std::shared_ptr<TimelineTrack> track;
        std::shared_ptr<TimelineMixer> mixer;
    };
    void OnEnable() override;
    void OnStart() override;
    void OnDisable() override;
    void Advance();
    void Show(const TimelineTrack& track, TimelineMixer& mixer, double end) const;
    void StopMixers();

    // Saved.
    Ref<Timeline> timeline;
    std::vector<Binding> bindings;
    Ending ending = Ending::Stop;
    bool playsOnStart = true;

    // This run only.
    double time = 0;
    int rounds = 0;
    bool isPlaying = false;
    /// The moment at which it begins is shown, too.
    bool isFirstFrame = false;
    bool isStopped = true;
    std::vector<Playing> playing;
};

}  // namespace Engine

template <>
inline const Engine::EnumerationNames<Engine::TimelineDirector::Ending>
    Engine::enumerationNames<Engine::TimelineDirector::Ending>{
        {{"Stop", Engine::TimelineDirector::Ending::Stop},
         {"Hold", Engine::TimelineDirector::Ending::Hold},
         {"Loop", Engine::TimelineDirector::Ending::Loop}}};
