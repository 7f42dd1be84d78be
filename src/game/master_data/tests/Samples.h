/*
 * Builds rows, sheets and databases for tests, benchmarks and fuzzing. Rows made here go through a
 * DatabaseBuilder into bytes, and Load reads those back, so a database from MakeDatabase has
 * passed through the formatters both ways. Writing and loading use the same kind of resolver.
 */
#pragma once

#include "engine/base/Errors.h"
#include "game/master_data/DatabaseBuilder.h"
#include "game/master_data/ImmutableBuilder.h"
#include "game/master_data/MemoryDatabase.h"
#include "game/master_data/format/Resolvers.h"

namespace MasterData {

/// Serves rows, tables and what stands in them.
inline ResolverPointer RowResolver() {
    // Tables need the rows' formatters, and rows need one for RowText, so all three are joined.
    return std::make_shared<CompositeResolver>(
        std::vector<ResolverPointer>{Resolvers::TabuloResolver::Instance(),
                                     Resolvers::GeneratedResolver::Instance(), StandardResolver::Instance()});
}

template <class Row>
std::shared_ptr<const Row> MakeRow(typename MasterTable<Row>::Key key,
                                   const std::function<void(Row&)>& fill = nullptr) {
    auto row = std::make_shared<Row>();
    (*row).*Row::primaryKey = key;
    // Runs after the key is set, so fill can also replace it.
    if (fill) fill(*row);
    return row;
}

template <class Row>
RowArray<Row> MakeRows(std::initializer_list<typename MasterTable<Row>::Key> keys) {
    RowArray<Row> rows;
    for (auto key : keys) rows.push_back(MakeRow<Row>(key));
    return rows;
}

inline std::shared_ptr<const MemoryDatabase> Load(std::string_view sheet, bool internString = true) {
    return std::make_shared<MemoryDatabase>(sheet, internString, RowResolver());
}

/// A database with some rows of one kind.
template <class Row>
std::shared_ptr<const MemoryDatabase> MakeDatabase(RowArray<Row> rows) {
    return Load(DatabaseBuilder(RowResolver()).Append(std::move(rows)).Build());
}

// Takes int so that marks such as 0xc0 can be given without a cast.
inline std::string Bytes(std::initializer_list<int> values) {
    std::string bytes;
    for (int value : values) bytes += char(value);
    return bytes;
}

/// A sheet with one table, whose bytes are given.
inline std::string SheetWith(std::string_view table, std::string_view bytes) {
    // The map leads from the table's name to its offset and size, and the table's bytes follow the
    // map. For a table "t" of 3 bytes the map takes 1 + 2 + 1 + 5 + 5 = 14 bytes, then come the 3.
    // The bytes aren't checked, so damaged tables can be made too.
    MessagePackWriter writer;
    writer.WriteMapHeader(1);
    writer.WriteText(table);
    writer.WriteArrayHeader(2);
    writer.WriteFixedInteger(0);
    writer.WriteFixedInteger(std::int32_t(bytes.size()));
    writer.WriteRaw(bytes);
    return writer.Bytes();
}

// Copies the keys in the order of the view, so that tests can compare order and content at once.
template <class Row>
std::vector<typename MasterTable<Row>::Key> KeysOf(const RangeView<Row>& rows) {
    std::vector<typename MasterTable<Row>::Key> keys;
    for (const Row& row : rows) keys.push_back(row.*Row::primaryKey);
    return keys;
}

}  // namespace MasterData
