#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// Whether the player wants the device to vibrate.
class VibrationSettings final : public SerializableSingleton<VibrationSettings> {
public:
    static const Type<VibrationSettings> type;

    bool IsEnabledVibration() const { return _enabledVibration; }
    void SetEnabledVibration(bool isEnabled) { SetValue(_enabledVibration, isEnabled); }

private:
    bool _enabledVibration = true;
};

}  // namespace Zelk
