#pragma once

#include "engine/base/Function.h"
#include "zelk/core/Fwd.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Films that the player is rewarded for. There is no service that would show any, so none is ever ready; one
/// would be called here.
class AdvertisementManager final : public Component {
public:
    static const Type<AdvertisementManager> type;
    static const Ref<AdvertisementManager>& Instance();
    enum class ShowResult { Failed, Skipped, Finished };
    static constexpr const char* rewordedVideoID = "rewardedVideo";

    bool IsReadyRewardedVideo() const { return false; }
    /// The callback is for the end of the film.
    void ShowRewardedVideo(const Function<void(ShowResult)>&) {}
    /// Whether the player has seen it to its end.
    void ShowRewardedVideo(const Function<void(bool)>&) {}
    /// Only for who has.
    void ShowRewardedVideo(const Function<void()>&) {}
};

/// How many of them the player has seen.
class AdvertisementSettings final : public SerializableSingleton<AdvertisementSettings> {
public:
    static const Type<AdvertisementSettings> type;
    std::int32_t rewardedVideoCounter = 0;
};

}  // namespace Zelk
