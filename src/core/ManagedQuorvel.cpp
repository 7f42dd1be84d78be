#include "core/ManagedQuorvel.h"

#include <random>

namespace Zelk {

double DrawBelow(double limit) {
    static std::mt19937 random{std::random_device()()};
    return std::generate_canonical<double, 53>(random) * limit;
}

}  // namespace Zelk
