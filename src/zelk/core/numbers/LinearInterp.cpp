/*
 * Describes PosVel3 by its two fields, under the names "pos" and "vel".
 */
#include "zelk/core/numbers/LinearInterp.h"

namespace Zelk {

const Type<PosVel3> PosVel3::type{"Zelk::PosVel3", {{"pos", &PosVel3::pos}, {"vel", &PosVel3::vel}}};

}  // namespace Zelk
