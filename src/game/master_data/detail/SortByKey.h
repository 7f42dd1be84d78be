#pragma once

#include <algorithm>

#include "game/master_data/MasterTable.h"

namespace MasterData {

/// In the order in which tables search them.
template <class Row>
void SortByKey(RowArray<Row>& rows) {
    auto key = MasterTable<Row>::PrimaryKeySelector();
    std::sort(rows.begin(), rows.end(), [key](const auto& a, const auto& b) {
        return MasterTable<Row>::Compare(key(*a), key(*b)) < 0;
    });
}

}  // namespace MasterData
