#pragma once

#include <iosfwd>

#include "game/master_data/detail/SortByKey.h"
#include "game/master_data/format/Serializer.h"

namespace MasterData {

/// Writes a packed sheet, table by table:
///
///     std::string sheet = DatabaseBuilder().Append(trains).Append(companies).Build();
///
/// Rows are sorted by key and otherwise taken as they are. One thread at a time.
class DatabaseBuilder {
public:
    /// Without a resolver each table is written with the default options as they are then.
    explicit DatabaseBuilder(const ResolverPointer& resolver = nullptr);

    /// Throws an InvalidOperationError when there is such a table already.
    template <class Row>
    DatabaseBuilder& Append(RowArray<Row> dataSource);
    /// For no rows at all: adds no table, and only checks that there is none yet.
    template <class Row>
    DatabaseBuilder& Append(std::nullptr_t);

    // The builder keeps its tables and takes more.
    std::string Build() const;
    void WriteToStream(std::ostream& stream) const;

private:
    struct Entry {
        std::string_view tableName;
        std::int32_t offset;
        std::int32_t length;
    };
    void AddToHeader(std::string_view tableName, std::size_t start);
    void CheckNew(std::string_view tableName, const Engine::TypeInfo& rowType) const;

    std::optional<SerializerOptions> tableOptions;
    std::vector<Entry> header;
    MessagePackWriter tables;
};

template <class Row>
DatabaseBuilder& DatabaseBuilder::Append(RowArray<Row> dataSource) {
    CheckNew(Row::tableName, Row::type);
    SortByKey(dataSource);
    SerializerOptions options = tableOptions.value_or(SerializerOptions::Default());
    options.usesLz4Blocks = true;
    std::size_t start = tables.Bytes().size();
    Serialize(tables, dataSource, options);
    AddToHeader(Row::tableName, start);
    return *this;
}

template <class Row>
DatabaseBuilder& DatabaseBuilder::Append(std::nullptr_t) {
    CheckNew(Row::tableName, Row::type);
    return *this;
}

}  // namespace MasterData
