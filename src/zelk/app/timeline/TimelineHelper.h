#pragma once

#include <map>

#include "engine/base/Task.h"
#include "engine/timeline/TimelineDirector.h"
#include "zelk/app/timeline/TimeParam.h"

namespace Zelk {

/// Finds its way in a timeline by the display names of the clips:
///
///     co_await TimelineHelper::PlayRangeAsync(director, {}, "Curtain");
///
/// A name that no clip has throws a KeyNotFoundError. Waits end when the director does.
class TimelineHelper {
public:
    /// The clips as they were when first asked for. Of equal names the last one counts.
    class TimelineClipDictionary {
    public:
        explicit TimelineClipDictionary(const Ref<TimelineDirector>& timeline);
        const TimelineClip& FindClip(const std::string& label) const;

    private:
        std::map<std::string, std::shared_ptr<TimelineClip>> labels;
    };
    using Director = Ref<TimelineDirector>;

    static const TimelineClipDictionary& GetDict(const Director& timeline);

    static void Seek(const Director& timeline, const std::string& label, TimeParam time);
    static void Seek(const Director& timeline, TimeParam time);
    /// Plays one clip and stops exactly at its end.
    static Task<> PlayRangeAsync(Director timeline, CancellationToken token, std::string label);
    static Task<> WaitArrivalAsync(Director timeline, CancellationToken token, std::string label,
                                   TimeParam time);
    static Task<> WaitWhilePlayingAsync(Director timeline, CancellationToken token);

    static bool InRange(const Director& timeline, const std::string& label);
    /// The point is past.
    static bool IsOver(const Director& timeline, const std::string& label, TimeParam time);
    /// The point is still to come.
    static bool IsUnder(const Director& timeline, const std::string& label, TimeParam time);
};

}  // namespace Zelk
