/*
 * Draws 32 random hexadecimal digits, eight from each 32-bit number, then overwrites two of them
 * with the version and variant marks of a random UUID.
 */
#include "zelk/core/numbers/Guid.h"

#include <random>

namespace Zelk {

std::string NewGuid() {
    constexpr std::string_view digits = "0123456789abcdef";
    std::random_device random;
    std::string guid;
    while (guid.size() < 32) {
        std::uint32_t drawn = random();
        for (int i = 0; i < 8; i++, drawn >>= 4) guid += digits[drawn & 15];
    }
    // Marks of an identifier that is random.
    guid[12] = '4';
    // The low two bits of the character's code choose between 8, 9, a and b.
    guid[16] = digits[8 + (guid[16] & 3)];
    return guid;
}

}  // namespace Zelk
