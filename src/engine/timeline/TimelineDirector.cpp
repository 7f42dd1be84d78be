/*
 * Plays timelines as a step of the frame loop. Enabled directors stand in a shared list; in each
 * frame those that play move their time on, settle what happens at the end, and show the moment
 * through one mixer per track. Mixers are made when their track is first shown and are kept until
 * the director stops or is disabled. What a mixer shows may stop, enable or disable directors,
 * this one included, so the loops and the order of steps allow for changes in their midst.
 */
#include "engine/timeline/TimelineDirector.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<TimelineDirector::Binding> TimelineDirector::Binding::type{
    "TimelineDirector.Binding", {{"track", &Binding::track}, {"target", &Binding::target}}};
const Type<TimelineDirector> TimelineDirector::type{"TimelineDirector",
                                                    Component::type,
                                                    {{"timeline", &TimelineDirector::timeline},
                                                     {"bindings", &TimelineDirector::bindings},
                                                     {"ending", &TimelineDirector::ending},
                                                     {"playsOnStart", &TimelineDirector::playsOnStart}}};

struct TimelineStep {
    // Holds references, so an enabled director stays alive until it is disabled.
    static inline std::vector<Ref<TimelineDirector>> directors;

    // Goes by index, as a director enabled meanwhile may make the list move in memory. Such a
    // director still gets its turn in this run.
    static void Run() {
        // What they show may switch directors on and off.
        for (std::size_t i = 0; i < directors.size(); i++)
            if (Ref<TimelineDirector> director = directors[i])
                Log::Guard(director->NameInLog(), [&] { director->Advance(); });
        // Empty places go once the loop is over and no index depends on them.
        std::erase(directors, nullptr);
    }
};

static const FrameStep step(FrameMoment::Animate, 0, TimelineStep::Run);

void TimelineDirector::OnEnable() { TimelineStep::directors.push_back(this); }

void TimelineDirector::OnStart() {
    if (playsOnStart) Play();
}

void TimelineDirector::OnDisable() {
    // Its place stays empty, so that none is passed over when this happens between them.
    std::ranges::replace(TimelineStep::directors, Ref<TimelineDirector>(this), Ref<TimelineDirector>());
    // Unlike Stop, this keeps the time, so a later Play goes on from there.
    Pause();
    StopMixers();
}

void TimelineDirector::SetTimeline(const Ref<Timeline>& newTimeline) {
    if (timeline == newTimeline) return;
    // Stops first, so that the mixers of the old timeline are told before it is replaced.
    Stop();
    timeline = newTimeline;
}

void TimelineDirector::Bind(std::string_view track, const Ref<SceneObject>& target) {
    auto known = std::ranges::find(bindings, track, &Binding::track);
    if (known != bindings.end())
        known->target = target;
    else
        bindings.push_back({std::string(track), target});
}

void TimelineDirector::Play() {
    if (isPlaying) return;
    if (time >= Duration()) time = 0;
    isPlaying = isFirstFrame = true;
}

void TimelineDirector::Stop() {
    Pause();
    time = 0;
    StopMixers();
}

void TimelineDirector::Advance() {
    if (!isPlaying) return;
    // The first frame adds no time, so the starting moment itself is shown.
    if (!std::exchange(isFirstFrame, false)) time += Time::Delta();
    double end = Duration();
    bool isOver = time >= end;
    bool beginsAnew = isOver && ending == Ending::Loop;
    // In a loop the surplus is kept: 10.5 of 10 goes on at 0.5. The check for an end above 0
    // avoids a remainder by zero, which would not be a number.
    if (isOver) time = beginsAnew && end > 0 ? std::fmod(time, end) : end;
    rounds += beginsAnew;
    Evaluate();
    if (!isOver || beginsAnew) return;
    // With Hold the mixers stay, and so does what they show.
    Pause();
    if (ending == Ending::Stop) StopMixers();
}

void TimelineDirector::Evaluate() {
    if (!timeline) return;
    isStopped = false;
    double end = Duration();
    for (const auto& track : timeline->OutputTracks()) {
        // What a track shows may end it all.
        if (isStopped) return;
        auto known = std::ranges::find(playing, track, &Playing::track);
        // Tracks without a mixer are noted as well, so they are not asked again in each frame.
        if (known == playing.end()) known = playing.insert(known, {track, track->MakeMixer()});
        // The copy keeps the mixer alive even if what it shows stops the director and empties the
        // list.
        if (std::shared_ptr<TimelineMixer> mixer = known->mixer)
            Log::Guard("The track '" + track->name + "'", [&] { Show(*track, *mixer, end); });
    }
}

namespace {

/// How much of a clip there is at a moment inside it.
double BlendOf(const TimelineTrack& track, const TimelineClip& clip, double time) {
    // An overlap lengthens the easing where needed. With clips from 0 to 3 and from 2 to 5, both
    // blend over 1 second: at 2.25 the first has 0.75 and the second 0.25.
    double in = clip.easeIn, out = clip.easeOut;
    for (const auto& other : track.clips) {
        if (other->start < clip.start && other->End() > clip.start)
            in = std::max(in, other->End() - clip.start);
        if (other->start > clip.start && other->start < clip.End())
            out = std::max(out, clip.End() - other->start);
    }
    double weight = 1;
    if (in > 0) weight = std::min(weight, (time - clip.start) / in);
    if (out > 0) weight = std::min(weight, (clip.End() - time) / out);
    return weight;
}

}  // namespace

void TimelineDirector::Show(const TimelineTrack& track, TimelineMixer& mixer, double end) const {
    // Clips outside their time are passed on too, with weight 0, so the mixer can take their
    // effect back.
    std::vector<TimelineMixer::Input> inputs;
    for (const auto& clip : track.clips) {
        // The last moment belongs to the clips that end there.
        bool isInside = time >= clip->start && (time < clip->End() || (time == end && clip->End() == end));
        double weight = !isInside ? 0 : track.CanBlend() ? BlendOf(track, *clip, time) : 1;
        // At its end exactly its duration, whatever rounding makes of the difference.
        inputs.push_back({clip.get(), weight, time == clip->End() ? clip->duration : time - clip->start});
    }
    // Bindings go by the track's name. Without one the mixer gets null.
    auto binding = std::ranges::find(bindings, track.name, &Binding::track);
    mixer.ProcessFrame(inputs, binding == bindings.end() ? nullptr : binding->target);
}

void TimelineDirector::StopMixers() {
    isStopped = true;
    // Empties the list before the calls, so that a mixer which stops the director again finds
    // nothing left to stop.
    for (const Playing& each : std::exchange(playing, {}))
        if (each.mixer) Log::Guard("The track '" + each.track->name + "'", [&] { each.mixer->OnStop(); });
}

}  // namespace Engine
