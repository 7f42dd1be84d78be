#pragma once

#include "engine/math/Color.h"
#include "engine/timeline/Timeline.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

struct SubtitlesBehaviour {
    static const Type<SubtitlesBehaviour> type;
    std::string text;
    // Kept for authors; the text's own colour and size stay.
    Color color{1, 1, 1, 1};
    int fontSize = 14;
};

class SubtitlesClip final : public TimelineClip {
public:
    static const Type<SubtitlesClip> type;
    SubtitlesClip() { duration = 0.5; }
    SubtitlesBehaviour behaviour;
};

/// Puts the text of the strongest clip on the bound object, and nothing where no clip is.
class SubtitlesTrack final : public TimelineTrack {
public:
    static const Type<SubtitlesTrack> type;
    bool CanBlend() const override { return true; }
    std::unique_ptr<TimelineMixer> MakeMixer() override;
};

}  // namespace Zelk
