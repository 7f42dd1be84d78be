/*
 * Describes timelines, their tracks and clips to the engine's type system, and loads them as
 * assets from YAML. A loaded description is read into a new timeline member by member, with
 * references to other assets resolved by name on the way. The tree of tracks is flattened on each
 * request, and the duration is worked out from that flat list, so later changes to the tracks
 * count at once.
 */
#include "engine/timeline/Timeline.h"

#include <algorithm>

#include "engine/assets/Description.h"
#include "engine/base/Type.h"

namespace Engine {

const Type<TimelineClip> TimelineClip::type{"TimelineClip",
                                            {{"displayName", &TimelineClip::displayName},
                                             {"start", &TimelineClip::start},
                                             {"duration", &TimelineClip::duration},
                                             {"easeIn", &TimelineClip::easeIn},
                                             {"easeOut", &TimelineClip::easeOut}}};
const Type<TimelineTrack> TimelineTrack::type{
    "TimelineTrack",
    {{"name", &TimelineTrack::name}, {"clips", &TimelineTrack::clips}, {"tracks", &TimelineTrack::tracks}}};
const Type<Timeline> Timeline::type{
    "Timeline", Object::type, {{"duration", &Timeline::fixedDuration}, {"tracks", &Timeline::tracks}}};

namespace {

class AssetContext final : public ReadContext {
    // No data gives a null reference, but a name that finds no asset is an error.
    Ref<Object> FindReference(const Data& data, const TypeInfo& wanted) override {
        if (data.IsNone()) return nullptr;
        if (Ref<Object> asset = Assets::TryLoad(wanted, data.AsText())) return asset;
        data.Fail("there is no " + wanted.Name() + " '" + data.AsText() + "'");
    }
};

const AssetLoader loader(
    TypeOf<Timeline>(), {"timelines/*.yaml"}, [](const AssetFile& file) { return ReadDescription(file); },
    [](const AssetFile&, const Data& data) {
        Ref<Timeline> timeline = New<Timeline>();
        AssetContext context;
        ReadMembers(TypeOf<Timeline>(), timeline.Get(), data, context);
        return timeline;
    });

// Goes depth first, so a track comes before the tracks inside it.
void AddOutputs(const std::vector<std::shared_ptr<TimelineTrack>>& tracks,
                std::vector<std::shared_ptr<TimelineTrack>>& outputs) {
    for (const auto& track : tracks) {
        if (!track) continue;
        const TimelineTrack& each = *track;
        // Compares the type of the object itself: plain tracks are groups and are left out, though
        // their children are still visited.
        if (typeid(each) != typeid(TimelineTrack)) outputs.push_back(track);
        AddOutputs(track->tracks, outputs);
    }
}

}  // namespace

std::vector<std::shared_ptr<TimelineTrack>> Timeline::OutputTracks() const {
    std::vector<std::shared_ptr<TimelineTrack>> outputs;
    AddOutputs(tracks, outputs);
    return outputs;
}

double Timeline::Duration() const {
    // Zero or less means that no duration was set.
    if (fixedDuration > 0) return fixedDuration;
    double end = 0;
    for (const auto& track : OutputTracks())
        for (const auto& clip : track->clips) end = std::max(end, clip->End());
    return end;
}

}  // namespace Engine
