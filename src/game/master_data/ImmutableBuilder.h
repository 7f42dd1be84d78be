#pragma once

#include <set>
#include <span>

#include "game/master_data/MemoryDatabase.h"
#include "game/master_data/detail/SortByKey.h"

namespace MasterData {

/// Changes master data by making new databases, which share all that stays as it is. A database never changes
/// once it is made. One thread at a time.
class ImmutableBuilder {
public:
    explicit ImmutableBuilder(std::shared_ptr<const MemoryDatabase> memory) : memory(std::move(memory)) {}
    const std::shared_ptr<const MemoryDatabase>& Build() const { return memory; }

    /// The table's rows become these.
    template <class Row>
    void ReplaceAll(RowArray<Row> data);
    /// Puts rows in place of those with the same keys, and adds the others. Throws an ArgumentError, and
    /// changes nothing, when two would take the same place.
    template <class Row>
    void Diff(const RowArray<Row>& addOrReplaceData);

    // These take out the rows with the keys, as far as there are any.

    void RemoveMLayoutBase(std::span<const std::int32_t> keys) { Remove<MLayoutBase>(keys); }
    void RemoveMPlamoMode(std::span<const std::int32_t> keys) { Remove<MPlamoMode>(keys); }
    void RemoveMPlamoModeScene(std::span<const std::int32_t> keys) { Remove<MPlamoModeScene>(keys); }
    void RemoveMStructure(std::span<const std::int32_t> keys) { Remove<MStructure>(keys); }
    void RemoveMStructureCategory(std::span<const std::int32_t> keys) { Remove<MStructureCategory>(keys); }
    void RemoveMTrain(std::span<const std::int32_t> keys) { Remove<MTrain>(keys); }
    void RemoveMTrainCompany(std::span<const std::int32_t> keys) { Remove<MTrainCompany>(keys); }
    void RemoveMTrainSeries(std::span<const std::int32_t> keys) { Remove<MTrainSeries>(keys); }
    void RemoveMTutorial(std::span<const std::string_view> keys) { Remove<MTutorial>(keys); }
    void RemoveTabuloDummyTable(std::span<const std::int32_t> keys) { Remove<Zelk::TabuloDummyTable>(keys); }

private:
    template <class Row>
    void Remove(std::span<const typename MasterTable<Row>::Key> keys);

    [[noreturn]] static void FailTwice(const Engine::TypeInfo& rowType, const std::string& key);

    std::shared_ptr<const MemoryDatabase> memory;
};

template <class Row>
void ImmutableBuilder::ReplaceAll(RowArray<Row> data) {
    SortByKey(data);
    MemoryDatabase::AllTables tables = memory->All();
    std::get<MemoryDatabase::Pointer<TableOf<Row>>>(tables) = std::make_shared<TableOf<Row>>(std::move(data));
    memory = std::make_shared<MemoryDatabase>(std::move(tables));
}

template <class Row>
void ImmutableBuilder::Remove(std::span<const typename MasterTable<Row>::Key> keys) {
    const TableOf<Row>& table = *memory->Get<Row>();
    std::set<int> removed;
    for (auto key : keys) removed.insert(table.IndexOf(key));
    RowArray<Row> rows;
    for (int i = 0; i < table.Count(); i++)
        if (!removed.contains(i)) rows.push_back(table.Rows()[std::size_t(i)]);
    ReplaceAll(std::move(rows));
}

template <class Row>
void ImmutableBuilder::Diff(const RowArray<Row>& addOrReplaceData) {
    const TableOf<Row>& table = *memory->Get<Row>();
    RowArray<Row> rows = table.Rows();
    std::set<int> replaced;
    for (const std::shared_ptr<const Row>& row : addOrReplaceData) {
        auto key = table.PrimaryKeySelector()(*row);
        int index = table.IndexOf(key);
        if (index < 0)
            rows.push_back(row);
        else if (replaced.insert(index).second)
            rows[std::size_t(index)] = row;
        else
            FailTwice(Row::type, table.KeyText(key));
    }
    ReplaceAll(std::move(rows));
}

}  // namespace MasterData
