/*
 * Binds the window's width, height and full-screen flag to the names that they have in the saved
 * record.
 */
#include "zelk/app/display/ScreenResolutionSettings.h"

namespace Zelk {

const Type<ScreenResolutionSettings> ScreenResolutionSettings::type{
    "Zelk::ScreenResolutionSettings",
    SavedRecord::type,
    {{"width", &ScreenResolutionSettings::width},
     {"height", &ScreenResolutionSettings::height},
     {"fullscreen", &ScreenResolutionSettings::fullscreen}}};

}  // namespace Zelk
