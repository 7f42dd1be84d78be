#pragma once

// What the rows' own functions share.

#include <algorithm>

#include "game/master_data/MemoryDatabase.h"
#include "game/master_data/MiniVersion.h"
#include "game/master_data/TabuloManager.h"
#include "zelk/ui/texts/TextManager.h"

namespace MasterData {

template <class Row>
const TableOf<Row>& GameTable() {
    return *Zelk::TabuloManager::Instance()->RequireDatabase().Get<Row>();
}

/// All but the row 0, which stands for "nothing".
template <class Row>
std::vector<const Row*> ListRows() {
    std::vector<const Row*> rows;
    for (const Row& row : GameTable<Row>().All())
        if (row.*Row::primaryKey != 0) rows.push_back(&row);
    return rows;
}

template <class Row>
std::vector<const Row*> SortByPriority(std::vector<const Row*> rows) {
    std::ranges::stable_sort(rows, {}, &Row::Priority);
    return rows;
}

/// Those of this edition, by Priority.
template <class Row>
std::vector<const Row*> ListEdition() {
    return SortByPriority(
        MiniVersionExt::MiniVersionWhare(ListRows<Row>(), [](const Row& row) { return row.Mini; }));
}

inline const RowText& ChoiceLanguage(const RowText& ja, const RowText& en) {
    return Zelk::TextManager::Instance()->ChoiceLanguage(ja, en);
}

}  // namespace MasterData
