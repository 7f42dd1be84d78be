#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "zelk/core/Fwd.h"

namespace Zelk::IntExt {

/// For 1st, 2nd, 3rd, 11th, 21st.
std::string_view GetOrdinalSuffix(int num);
/// For people: "1023B", "1.5KB", "100MB".
std::string ToDataSizeString(std::int64_t size);

}  // namespace Zelk::IntExt
