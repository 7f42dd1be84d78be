#pragma once

#include "engine/device/Device.h"

namespace Zelk {

enum class AndroidPermission { READ_EXTERNAL_STORAGE, WRITE_EXTERNAL_STORAGE, ACCESS_FINE_LOCATION };

/// What a phone's system says about itself. A desktop answers like a present phone that allows everything.
struct AndroidUtil {
    static int ApiLevel() { return Engine::Device::Current().ApiLevel(); }
    static bool CheckSelfPermission(std::string_view permission) {
        return Engine::Device::Current().HasPermission(permission);
    }
    static bool CheckSelfPermission(AndroidPermission permission) {
        constexpr const char* names[] = {"READ_EXTERNAL_STORAGE", "WRITE_EXTERNAL_STORAGE",
                                         "ACCESS_FINE_LOCATION"};
        return CheckSelfPermission("android.permission." + std::string(names[int(permission)]));
    }
};

}  // namespace Zelk
