/*
 * Ties each kind of row to a table class of its own at compile time. A macro makes the classes and
 * declares a TableFor overload beside each; TableOf finds a row's table through that overload, and
 * ForEachRowType goes through the types in AllRowTypes. A new kind of row therefore needs an entry
 * in that list and a MASTER_TABLE line, besides its instantiation in Tables.cpp.
 */
#pragma once

#include "game/master_data/MLayoutBase.h"
#include "game/master_data/MPlamoMode.h"
#include "game/master_data/MPlamoModeScene.h"
#include "game/master_data/MStructure.h"
#include "game/master_data/MStructureCategory.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainCompany.h"
#include "game/master_data/MTrainSeries.h"
#include "game/master_data/MTutorial.h"
#include "game/master_data/MasterTable.h"
#include "game/master_data/TabuloDummyTable.h"

namespace MasterData {

template <class... Row>
struct RowTypes {};
/// In the order of the database.
using AllRowTypes = RowTypes<MLayoutBase, MPlamoMode, MPlamoModeScene, MStructure, MStructureCategory, MTrain,
                             MTrainCompany, MTrainSeries, MTutorial, Zelk::TabuloDummyTable>;

}  // namespace MasterData

namespace MasterData::Tables {

// A table for each kind of row. Its lookups are named after the column that they search:
// FindByTrainId(key), TryFindByTrainId(key), FindClosestByTrainId(key, selectLower) and
// FindRangeByTrainId(min, max, ascendant).
#define MASTER_TABLE(Row, Column)                                                           \
    class Row##Table final : public MasterTable<Row> {                                      \
    public:                                                                                 \
        using MasterTable::MasterTable;                                                     \
        const Row& FindBy##Column(Key key) const { return FindBy(key); }                    \
        const Row* TryFindBy##Column(Key key) const { return TryFindBy(key); }              \
        const Row* FindClosestBy##Column(Key key, bool selectLower) const {                 \
            return FindClosestBy(key, selectLower);                                         \
        }                                                                                   \
        RangeView<Row> FindRangeBy##Column(Key min, Key max, bool ascendant = true) const { \
            return FindRangeBy(min, max, ascendant);                                        \
        }                                                                                   \
    };                                                                                      \
    Row##Table TableFor(const Row*)

// MTrain with TrainId makes MTrainTable with FindByTrainId and its relatives. The column only goes
// into the names: the functions hand the key to MasterTable whatever it says, so a wrong column
// would still compile.
MASTER_TABLE(MLayoutBase, LayoutBaseId);
MASTER_TABLE(MPlamoMode, PlamoModeId);
MASTER_TABLE(MPlamoModeScene, PlamoModeSceneId);
MASTER_TABLE(MStructure, StructureId);
MASTER_TABLE(MStructureCategory, StructureCategoryId);
MASTER_TABLE(MTrain, TrainId);
MASTER_TABLE(MTrainCompany, TrainCompanyId);
MASTER_TABLE(MTrainSeries, TrainSeriesId);
MASTER_TABLE(MTutorial, Key);
using Zelk::TabuloDummyTable;
// The macro pastes the row into a class name, so it has to come without its namespace. The class
// is called TabuloDummyTableTable.
MASTER_TABLE(TabuloDummyTable, Dummy);

#undef MASTER_TABLE

}  // namespace MasterData::Tables

namespace MasterData {

// The null pointer only picks the overload by its type. TableFor is not called here, so it needs
// no body.
template <class Row>
using TableOf = decltype(Tables::TableFor(static_cast<const Row*>(nullptr)));

/// Calls a `[]<class Row>()` for each kind of row, in the order of the database.
template <class Visit>
void ForEachRowType(Visit&& visit) {
    // The empty list object only carries the types. The comma fold visits them from left to right,
    // and an exception ends the round.
    [&]<class... Row>(RowTypes<Row...>) { (visit.template operator()<Row>(), ...); }(AllRowTypes());
}

}  // namespace MasterData
