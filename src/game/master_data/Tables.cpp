/*
 * Holds the larger parts of the master tables: search by key, the check for double keys and the
 * description of a table. Lookups rest on `keys`, which runs parallel to `rows` and must be in
 * ascending order for the search by halves to work.
 */
#include "game/master_data/Tables.h"

#include <unordered_set>

#include "engine/base/Errors.h"

namespace MasterData {

void FailIndex(int index, int count) {
    throw Engine::IndexOutOfRangeError("There is no row " + std::to_string(index) + " among " +
                                       std::to_string(count) + ".");
}

std::string ValidateResult::Text() const {
    std::string text;
    for (const Failure& failure : failures)
        text += failure.rowType.FullName() + " - " + failure.message + "\n";
    return text;
}

template <class Row>
const Row& MasterTable<Row>::FindBy(Key key) const {
    if (const Row* row = TryFindBy(key)) return *row;
    throw Engine::KeyNotFoundError("DataType: " + Row::type.FullName() + ", Key: " + KeyText(key));
}

template <class Row>
int MasterTable<Row>::IndexOfClosest(Key key, bool selectLower) const {
    // Keys up to `low` are smaller than the wanted one, keys from `high` on are larger; both start
    // outside the table. For 25 among 10, 20, 30 they end at 1 and 2. The result may be -1 with
    // selectLower and Count() without it, so callers must expect both.
    int low = -1, high = Count();
    while (high - low > 1) {
        int middle = low + (high - low) / 2;
        int order = Compare(keys[std::size_t(middle)], key);
        if (order == 0) return middle;
        (order > 0 ? high : low) = middle;
    }
    return selectLower ? low : high;
}

template <class Row>
void MasterTable<Row>::ValidateUnique(ValidateResult& resultSet) const {
    std::unordered_set<Key> known;
    for (std::size_t i = 0; i < rows.size(); i++) {
        // Each repeat is reported, but not the first row with a key: three rows with one key make
        // two failures.
        if (known.insert(keys[i]).second) continue;
        std::string message =
            "Unique failed: " + Row::type.Members()[0].Name() + ", value = " + KeyText(keys[i]);
        resultSet.failures.push_back({Row::type, message, rows[i].get()});
    }
}

template <class Row>
MetaTable MasterTable<Row>::CreateMetaTable() {
    MetaTable meta{Row::type, Row::type.Name() + "Table", Row::tableName, {}, {}};
    if constexpr (requires { Row::Table(); }) meta.properties.push_back("Table");
    if constexpr (requires { Row::All(); }) meta.properties.push_back("All");
    for (const Engine::Member& column : Row::type.Members()) meta.properties.push_back(column.Name());
    meta.indexes.push_back({Row::type.Members()[0].Name(), true, true, hasTextKey});
    return meta;
}

// Other units link against these, so a new kind of row needs its line here.
template class MasterTable<MLayoutBase>;
template class MasterTable<MPlamoMode>;
template class MasterTable<MPlamoModeScene>;
template class MasterTable<MStructure>;
template class MasterTable<MStructureCategory>;
template class MasterTable<MTrain>;
template class MasterTable<MTrainCompany>;
template class MasterTable<MTrainSeries>;
template class MasterTable<MTutorial>;
template class MasterTable<Zelk::TabuloDummyTable>;

}  // namespace MasterData
