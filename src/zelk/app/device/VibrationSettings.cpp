/*
 * Binds the player's choice to the name _enabledVibration in the saved record's description.
 */
#include "zelk/app/device/VibrationSettings.h"

namespace Zelk {

const Type<VibrationSettings> VibrationSettings::type{
    "Zelk::VibrationSettings",
    SavedRecord::type,
    {{"_enabledVibration", &VibrationSettings::_enabledVibration}}};

}  // namespace Zelk
