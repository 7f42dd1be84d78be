/*
 * Turns a packed sheet into one table for each row type, and tables back into builders. A sheet
 * starts with a map from table name to offset and length, and the tables' bytes follow it. The
 * constructor reads that map first, then cuts out, decodes and wraps each table in turn. Other
 * methods visit the same list of row types, so tables are treated in one order throughout.
 */
#include "game/master_data/MemoryDatabase.h"

#include "engine/base/Errors.h"
#include "game/master_data/DatabaseBuilder.h"
#include "game/master_data/ImmutableBuilder.h"
#include "game/master_data/format/Serializer.h"

namespace MasterData {
namespace {

/// Where a table lies behind the header.
struct Slice {
    // Counts from the first byte after the header, not from the start of the sheet.
    std::int32_t offset;
    std::int32_t length;
};
using Header = std::map<std::string_view, Slice>;

// Leaves the reader just behind the map, where the offsets begin to count. The keys are views of
// the names, so the header must not outlive the sheet's bytes. If a name comes twice, the later
// place wins.
Header ReadHeader(MessagePackReader& reader) {
    Header header;
    for (std::size_t left = reader.ReadMapHeader(); left > 0; left--) {
        std::string_view name = reader.ReadText();
        if (reader.ReadArrayHeader() != 2) reader.Fail("a table's place has two numbers");
        std::int32_t offset = reader.ReadInteger();
        header[name] = {offset, reader.ReadInteger()};
    }
    return header;
}

// Offset is checked before length, so size - offset cannot be negative. In a region of 100 bytes,
// offset 90 with length 10 passes and length 11 throws; offset 100 with length 0 gives an empty
// view.
std::string_view Cut(std::string_view region, std::string_view name, Slice slice) {
    std::int64_t size = std::int64_t(region.size());
    if (slice.offset < 0 || slice.offset > size || slice.length < 0 || slice.length > size - slice.offset)
        throw Engine::ArgumentOutOfRangeError("The table " + std::string(name) +
                                              " lies outside of the data: " + std::to_string(slice.length) +
                                              " bytes from " + std::to_string(slice.offset) + " on.");
    return region.substr(std::size_t(slice.offset), std::size_t(slice.length));
}

template <class Row>
RowArray<Row> ReadTable(const Header& header, std::string_view region, const SerializerOptions& options) {
    RowArray<Row> rows;
    auto place = header.find(Row::tableName);
    if (place == header.end()) return rows;
    MessagePackReader reader(Cut(region, Row::tableName, place->second));
    try {
        if (!Deserialize(reader, rows, options)) reader.Fail("the table is missing");
    } catch (const Engine::FormatError& error) {
        // Adds the table's name, since the reader only knows the bytes of this one table.
        throw Engine::FormatError("Table " + std::string(Row::tableName) + ": " + error.what());
    }
    return rows;
}

}  // namespace

// The result points into `tables` and is valid only as long as that vector is unchanged.
const MetaTable* MetaDatabase::TryFind(std::string_view tableName) const {
    auto found = std::ranges::find(tables, tableName, &MetaTable::tableName);
    return found == tables.end() ? nullptr : &*found;
}

MemoryDatabase::MemoryDatabase(std::string_view databaseBinary, bool internString,
                               const ResolverPointer& formatterResolver) {
    SerializerOptions options = SerializerOptions::Default();
    options.usesLz4Blocks = true;
    if (formatterResolver) options.resolver = formatterResolver;
    // Must come after the choice of resolver, because it wraps the one chosen; the other way
    // round, a caller's resolver would replace the interning.
    if (internString) options.resolver = std::make_shared<InterningResolver>(options.resolver);

    MessagePackReader reader(databaseBinary);
    Header header = ReadHeader(reader);
    ForEachRowType([&]<class Row>() {
        // Rows are not sorted here. The sheet must hold them in order of their primary key, or the
        // table's binary search misses rows that exist.
        std::get<Pointer<TableOf<Row>>>(tables) =
            std::make_shared<TableOf<Row>>(ReadTable<Row>(header, reader.Rest(), options));
    });
}

ValidateResult MemoryDatabase::Validate() const {
    ValidateResult result;
    ForEachRowType([&]<class Row>() { Get<Row>()->ValidateUnique(result); });
    return result;
}

// The table still belongs to the database, so the pointer must not be used once nothing holds that
// table.
const ITable* MemoryDatabase::GetTable(const MemoryDatabase& db, std::string_view tableName) {
    const ITable* found = nullptr;
    ForEachRowType([&]<class Row>() {
        if (Row::tableName == tableName) found = db.Get<Row>().get();
    });
    return found;
}

// Built on the first call and shared from then on; C++ makes sure that this happens once even with
// several threads. It depends on the row types alone, so no database has to be loaded.
const MetaDatabase& MemoryDatabase::GetMetaDatabase() {
    static const MetaDatabase metaTable = [] {
        MetaDatabase meta;
        ForEachRowType([&]<class Row>() { meta.tables.push_back(TableOf<Row>::CreateMetaTable()); });
        return meta;
    }();
    return metaTable;
}

// Hands the builder shared ownership of this database. For one that no shared_ptr holds,
// shared_from_this throws std::bad_weak_ptr.
ImmutableBuilder MemoryDatabase::ToImmutableBuilder() const { return ImmutableBuilder(shared_from_this()); }

DatabaseBuilder MemoryDatabase::ToDatabaseBuilder(const ResolverPointer& resolver) const {
    DatabaseBuilder builder(resolver);
    ForEachRowType([&]<class Row>() { builder.Append(Get<Row>()->Rows()); });
    return builder;
}

}  // namespace MasterData
