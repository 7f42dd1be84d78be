/*
 * Keeps a saved identifier of 32 lowercase hexadecimal digits without dashes. A well-formed one
 * stays; anything else, such as an empty one, is replaced by a random one, and the record is
 * marked as changed.
 */
#include "app/program/GUIDSaveData.h"

#include <algorithm>
#include <random>

namespace Zelk {

const Type<GUIDSaveData> GUIDSaveData::type{
    "Zelk::GUIDSaveData", SavedRecord::type, {{"guidString", &GUIDSaveData::guidString}}};

void GUIDSaveData::ValidateData() {
    constexpr std::string_view digits = "0123456789abcdef";
    auto isDigit = [&](char c) { return digits.find(c) != digits.npos; };
    if (guidString.size() == 32 && std::ranges::all_of(guidString, isDigit)) return;
    std::random_device random;
    guidString.clear();
    while (guidString.size() < 32) guidString += digits[random() % 16];
    // Marks of an identifier that is random.
    guidString[12] = '4';
    // Index 8 to 11, so one of 8, 9, a and b.
    guidString[16] = digits[8 + random() % 4];
    SetDirty();
}

}  // namespace Zelk
