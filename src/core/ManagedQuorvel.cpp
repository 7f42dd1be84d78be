/*
 * Draws from the shared Xor128, which spares the header's templates RandExt.h.
 */
#include "core/ManagedQuorvel.h"

#include "core/RandExt.h"

namespace Zelk {

double DrawBelow(double limit) { return RandExt::Range(Xor128::Instance(), limit); }

}  // namespace Zelk
