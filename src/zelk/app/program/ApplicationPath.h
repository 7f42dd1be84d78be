#pragma once

#include <string>

#include "engine/device/Device.h"

namespace Zelk {

/// The folders of this program alone.
struct ApplicationPath {
    /// What the player has: saved data lies below it.
    static std::string internalPersistentDataPath() { return Engine::Device::Current().PersistentFolder(); }
    /// What may be gone the next time.
    static std::string internalTemporaryCachePath() { return Engine::Device::Current().CacheFolder(); }
};

}  // namespace Zelk
