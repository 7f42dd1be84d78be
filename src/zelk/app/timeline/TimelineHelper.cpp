/*
 * Steers a director by clip names. A lookup goes through a dictionary built once for each
 * director, and TimeParam turns the clip found into a time. The coroutines compare that time with
 * the director's clock at each check, and take a director that is gone as the end of the wait.
 * While a range is played, the director's ending is set to Hold and is given back afterwards.
 */
#include "zelk/app/timeline/TimelineHelper.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/base/Subscription.h"
#include "zelk/core/changes/TemporaryChange.h"

namespace Zelk {
namespace {

/// Of the directors that are there.
std::map<std::size_t, TimelineHelper::TimelineClipDictionary> dict;

}  // namespace

TimelineHelper::TimelineClipDictionary::TimelineClipDictionary(const Director& timeline) {
    // The empty dictionary is kept as well, so a timeline must be set before the first lookup.
    if (!timeline->GetTimeline()) return;
    for (const auto& track : timeline->GetTimeline()->OutputTracks())
        for (const auto& clip : track->clips) labels[clip->displayName] = clip;
}

const TimelineClip& TimelineHelper::TimelineClipDictionary::FindClip(const std::string& label) const {
    auto found = labels.find(label);
    if (found == labels.end()) throw KeyNotFoundError("The timeline has no clip '" + label + "'.");
    return *found->second;
}

const TimelineHelper::TimelineClipDictionary& TimelineHelper::GetDict(const Director& timeline) {
    auto known = dict.find(timeline.Id());
    if (known == dict.end()) {
        known = dict.emplace(timeline.Id(), timeline).first;
        // A dictionary got from GetDict, and the clips found in it, should not be held beyond the
        // end of the director.
        timeline->GetLifetime().OnEnd([id = timeline.Id()] { dict.erase(id); });
    }
    return known->second;
}

void TimelineHelper::Seek(const Director& timeline, const std::string& label, TimeParam time) {
    timeline->SetTime(time.GetSec(GetDict(timeline).FindClip(label)));
}

void TimelineHelper::Seek(const Director& timeline, TimeParam time) {
    timeline->SetTime(time.GetSec(0, timeline->Duration()));
}

/// A timeline that begins anew would pass the end of its last clip, one that takes all back would show it
/// again. It is as it was when nobody plays a clip of it any more: the next one may begin before the last one
/// has let go.
static std::shared_ptr<TemporaryChange> RestAtEnd(const TimelineHelper::Director& timeline) {
    static std::map<std::size_t, std::weak_ptr<TemporaryChange>> rests;
    std::weak_ptr<TemporaryChange>& known = rests[timeline.Id()];
    // Shares the change already made. A second one would read Hold as the usual ending and leave
    // the director with it.
    if (std::shared_ptr<TemporaryChange> present = known.lock()) return present;
    auto rest =
        std::make_shared<TemporaryChange>(timeline->GetEnding(), [timeline](TimelineDirector::Ending usual) {
            rests.erase(timeline.Id());
            if (timeline) timeline->SetEnding(usual);
        });
    known = rest;
    timeline->SetEnding(TimelineDirector::Ending::Hold);
    return rest;
}

Task<> TimelineHelper::PlayRangeAsync(Director timeline, CancellationToken token, std::string label) {
    const TimelineClip& clip = GetDict(timeline).FindClip(label);
    // Time holds at the timeline's duration, so a clip that reaches beyond it would never be
    // played to its end.
    double end = std::min(clip.End(), timeline->Duration());
    std::shared_ptr<TemporaryChange> rest = RestAtEnd(timeline);
    timeline->SetTime(clip.start);
    timeline->Evaluate();
    auto isUnderway = [&] { return timeline && timeline->Time() < end; };
    // A clip without length is done at once, with no frame of waiting.
    if (isUnderway()) {
        timeline->Play();
        co_await WaitWhile(isUnderway, token);
    }
    if (!timeline) co_return;
    // The last frame may have gone past the end, say to 6.01 for a clip that ends at 6.
    timeline->SetTime(end);
    timeline->Evaluate();
    timeline->Pause();
}

Task<> TimelineHelper::WaitArrivalAsync(Director timeline, CancellationToken token, std::string label,
                                        TimeParam time) {
    double point = time.GetSec(GetDict(timeline).FindClip(label));
    int round = timeline->Rounds();
    // A looping timeline can jump from 9.9 to 0.1 and never be seen at 10. The new round tells
    // that the point was passed.
    auto isUnderway = [&] { return timeline && timeline->Time() < point && timeline->Rounds() == round; };
    if (isUnderway()) co_await WaitWhile(isUnderway, token);
}

Task<> TimelineHelper::WaitWhilePlayingAsync(Director timeline, CancellationToken token) {
    auto isUnderway = [&] { return timeline && timeline->IsPlaying(); };
    if (isUnderway()) co_await WaitWhile(isUnderway, token);
}

bool TimelineHelper::InRange(const Director& timeline, const std::string& label) {
    const TimelineClip& clip = GetDict(timeline).FindClip(label);
    return clip.start <= timeline->Time() && timeline->Time() <= clip.End();
}

// Exactly at the point neither IsOver nor IsUnder holds.
bool TimelineHelper::IsOver(const Director& timeline, const std::string& label, TimeParam time) {
    return time.GetSec(GetDict(timeline).FindClip(label)) < timeline->Time();
}

bool TimelineHelper::IsUnder(const Director& timeline, const std::string& label, TimeParam time) {
    return time.GetSec(GetDict(timeline).FindClip(label)) > timeline->Time();
}

}  // namespace Zelk
