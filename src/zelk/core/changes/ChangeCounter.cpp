#include "zelk/core/changes/ChangeCounter.h"

#include "engine/base/Time.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/Xor128.h"

namespace Zelk {

ChangeCounter::ChangeCounter() {
    // Whoever has seeded the shared numbers gets all of them.
    static Xor128 random(Clock::Current().UtcTicks());
    counter = std::make_shared<std::int64_t>(RandExt::NextInt(random));
}

}  // namespace Zelk
