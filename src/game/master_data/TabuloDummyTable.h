#pragma once

#include "engine/base/Type.h"

namespace Zelk {

/// A row that the game never reads: the smallest table there can be.
struct TabuloDummyTable {
    std::int32_t Dummy = 0;

    static constexpr std::string_view tableName = "dummytable";
    static constexpr auto primaryKey = &TabuloDummyTable::Dummy;
    static const Engine::Type<TabuloDummyTable> type;
};

}  // namespace Zelk
