/*
 * Registers both types and creates the manager when it is first asked for.
 */
#include "zelk/app/ads/AdvertisementManager.h"

namespace Zelk {

const Type<AdvertisementManager> AdvertisementManager::type{"Zelk::AdvertisementManager", Component::type};
// The quoted name belongs to the saved field; renaming it would separate the counter from values
// saved before.
const Type<AdvertisementSettings> AdvertisementSettings::type{
    "Zelk::AdvertisementSettings",
    SavedRecord::type,
    {{"rewardedVideoCounter", &AdvertisementSettings::rewardedVideoCounter}}};

const Ref<AdvertisementManager>& AdvertisementManager::Instance() {
    return SingletonUtil::Require<AdvertisementManager>();
}

}  // namespace Zelk
