/*
 * Ties the two inversion switches to the keys under which the saved record keeps them.
 */
#include "zelk/input/cameras/CameraOperationSettings.h"

namespace Zelk {

const Type<CameraOperationSettings> CameraOperationSettings::type{
    "Zelk::CameraOperationSettings",
    SavedRecord::type,
    {{"_invertLeftAndRight", &CameraOperationSettings::invertLeftAndRight},
     {"_invertUpAndDown", &CameraOperationSettings::invertUpAndDown}}};

}  // namespace Zelk
