/*
 * Translates between a row in memory and a MessagePack map, with one layout for each row type. The
 * constructor turns the type's description into columns with offsets and ready-made key bytes, and
 * Write and Read then go by these alone. Values that are worked out have no place in the row: they
 * are written for other readers and dropped when read.
 */
#include "game/master_data/format/RowFormatter.h"

#include "engine/base/Errors.h"

namespace MasterData {

RowLayout::RowLayout(const Engine::TypeInfo& type) {
    static char anywhere;
    for (const Engine::Member& member : type.Members()) {
        Column column{member.Name(), {}, Kind::WorkedOut, &member, 0};
        MessagePackWriter key;
        key.WriteText(member.Name());
        column.keyBytes = key.Bytes();
        if (void* address = member.TryGetAddress(&anywhere)) {
            column.offset = std::size_t(static_cast<char*>(address) - &anywhere);
            const std::type_info& kind = member.GetValueType().runTimeType;
            column.kind = kind == typeid(RowText) ? Kind::Text
                          : kind == typeid(bool)  ? Kind::Flag
                                                  : Kind::Integer;
        }
        columns.push_back(std::move(column));
    }
}

void RowLayout::Write(MessagePackWriter& writer, const void* row, const SerializerOptions& options) const {
    const IFormatter<RowText>& texts = options.GetFormatter<RowText>();
    Engine::WriteContext context;
    // Counts the worked-out columns too, so each case below must write exactly one value.
    writer.WriteMapHeader(columns.size());
    for (const Column& column : columns) {
        writer.WriteRaw(column.keyBytes);
        switch (column.kind) {
            case Kind::Integer:
                writer.WriteInteger(column.In<std::int32_t>(row));
                break;
            case Kind::Text:
                texts.Serialize(writer, &column.In<RowText>(row), options);
                break;
            case Kind::Flag:
                writer.WriteFlag(column.In<bool>(row));
                break;
            case Kind::WorkedOut:
                writer.WriteInteger(std::int32_t(column.member->Write(row, context).AsInteger()));
                break;
        }
    }
}

void RowLayout::Read(MessagePackReader& reader, void* row, const SerializerOptions& options) const {
    const IFormatter<RowText>& texts = options.GetFormatter<RowText>();
    std::size_t count = reader.ReadMapHeader();
    // Clears the stored columns first, since the map may lack some and the row may hold older
    // values.
    for (const Column& column : columns) {
        if (column.kind == Kind::Integer) column.In<std::int32_t>(row) = 0;
        if (column.kind == Kind::Text) column.In<RowText>(row) = {};
        if (column.kind == Kind::Flag) column.In<bool>(row) = false;
    }
    for (std::size_t i = 0; i < count; i++) {
        const Column* column = TryFind(reader.ReadText(), i);
        if (!column) {
            // The value of an unknown name must be passed over, or it would be taken for the next
            // name.
            reader.Skip();
            continue;
        }
        switch (column->kind) {
            case Kind::Integer:
                column->In<std::int32_t>(row) = reader.ReadInteger();
                break;
            case Kind::Text:
                if (!texts.Deserialize(reader, column->In<RowText>(row), options))
                    column->In<RowText>(row) = {};
                break;
            case Kind::Flag:
                column->In<bool>(row) = reader.ReadFlag();
                break;
            case Kind::WorkedOut:
                // Still has to be an integer, and is read just to reach the next pair.
                reader.ReadInteger();
                break;
        }
    }
}

// Tries the column at the pair's own position first, then all of them. With columns A, B, C and a
// map of A, C, the name C is expected at 1, where B stands, and is found by the search.
const RowLayout::Column* RowLayout::TryFind(std::string_view name, std::size_t expected) const {
    // Mostly they stand in the order in which they are written.
    if (expected < columns.size() && columns[expected].name == name) return &columns[expected];
    for (const Column& column : columns)
        if (column.name == name) return &column;
    return nullptr;
}

}  // namespace MasterData
