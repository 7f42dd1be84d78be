#include "zelk/app/program/GUIDSaveData.h"

#include <algorithm>

#include "zelk/core/numbers/Guid.h"

namespace Zelk {

const Type<GUIDSaveData> GUIDSaveData::type{
    "Zelk::GUIDSaveData", SavedRecord::type, {{"guidString", &GUIDSaveData::guidString}}};

void GUIDSaveData::ValidateData() {
    constexpr std::string_view digits = "0123456789abcdef";
    auto isDigit = [&](char c) { return digits.find(c) != digits.npos; };
    if (guidString.size() == 32 && std::ranges::all_of(guidString, isDigit)) return;
    guidString = NewGuid();
    SetDirty();
}

}  // namespace Zelk
