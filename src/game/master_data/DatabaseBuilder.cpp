#include "game/master_data/DatabaseBuilder.h"

#include <limits>
#include <ostream>

#include "engine/base/Errors.h"
#include "game/master_data/Tables.h"

namespace MasterData {

DatabaseBuilder::DatabaseBuilder(const ResolverPointer& resolver) {
    if (!resolver) return;
    tableOptions = SerializerOptions::Default();
    tableOptions->resolver = resolver;
}

void DatabaseBuilder::CheckNew(std::string_view tableName, const Engine::TypeInfo& rowType) const {
    if (std::ranges::find(header, tableName, &Entry::tableName) == header.end()) return;
    throw Engine::InvalidOperationError("TableName is already appended in builder. TableName: " +
                                        std::string(tableName) + " Type:" + rowType.FullName());
}

void DatabaseBuilder::AddToHeader(std::string_view tableName, std::size_t start) {
    std::size_t end = tables.Bytes().size();
    if (end > std::size_t(std::numeric_limits<std::int32_t>::max()))
        throw Engine::InvalidOperationError("The master data is longer than 2 GB.");
    header.push_back({tableName, std::int32_t(start), std::int32_t(end - start)});
}

std::string DatabaseBuilder::Build() const {
    MessagePackWriter writer;
    writer.WriteMapHeader(header.size());
    for (const Entry& entry : header) {
        writer.WriteText(entry.tableName);
        writer.WriteArrayHeader(2);
        writer.WriteFixedInteger(entry.offset);
        writer.WriteFixedInteger(entry.length);
    }
    return writer.Bytes() + tables.Bytes();
}

void DatabaseBuilder::WriteToStream(std::ostream& stream) const {
    std::string sheet = Build();
    stream.write(sheet.data(), std::streamsize(sheet.size()));
}

}  // namespace MasterData
