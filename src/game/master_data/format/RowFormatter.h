#pragma once

#include "engine/base/Type.h"
#include "game/master_data/RangeView.h"
#include "game/master_data/RowText.h"
#include "game/master_data/format/Serializer.h"

namespace MasterData {

/// How the columns of a row type stand in a MessagePack map: under their names, in the order of the type's
/// description. Reads them in any order.
class RowLayout {
public:
    explicit RowLayout(const Engine::TypeInfo& type);

    void Write(MessagePackWriter& writer, const void* row, const SerializerOptions& options) const;
    /// Columns that are missing become 0, absent or false.
    void Read(MessagePackReader& reader, void* row, const SerializerOptions& options) const;

private:
    enum class Kind : std::uint8_t { Integer, Text, Flag, WorkedOut };
    struct Column {
        std::string name;
        std::string keyBytes;  // The name as it is written.
        Kind kind;
        const Engine::Member* member;
        std::size_t offset;

        template <class T>
        T& In(void* row) const {
            return *reinterpret_cast<T*>(static_cast<char*>(row) + offset);
        }
        template <class T>
        const T& In(const void* row) const {
            return In<T>(const_cast<void*>(row));
        }
    };
    const Column* TryFind(std::string_view name, std::size_t expected) const;

    std::vector<Column> columns;
};

template <class Row>
class RowFormatter final : public IFormatter<Row> {
public:
    void Serialize(MessagePackWriter& writer, const Row* value,
                   const SerializerOptions& options) const override {
        value ? layout.Write(writer, value, options) : writer.WriteNil();
    }
    bool Deserialize(MessagePackReader& reader, Row& value, const SerializerOptions& options) const override {
        if (reader.TryReadNil()) return false;
        layout.Read(reader, &value, options);
        return true;
    }

private:
    RowLayout layout{Row::type};
};

/// The rows of a table. No row may be missing.
template <class Row>
class RowArrayFormatter final : public IFormatter<RowArray<Row>> {
public:
    void Serialize(MessagePackWriter& writer, const RowArray<Row>* value,
                   const SerializerOptions& options) const override {
        if (!value) return writer.WriteNil();
        const IFormatter<Row>& rowFormatter = options.GetFormatter<Row>();
        writer.WriteArrayHeader(value->size());
        for (const auto& row : *value) rowFormatter.Serialize(writer, row.get(), options);
    }
    bool Deserialize(MessagePackReader& reader, RowArray<Row>& value,
                     const SerializerOptions& options) const override {
        if (reader.TryReadNil()) return false;
        const IFormatter<Row>& rowFormatter = options.GetFormatter<Row>();
        std::size_t count = reader.ReadArrayHeader();
        // All in one piece of memory.
        std::shared_ptr<Row[]> rows(new Row[count]);
        value.clear();
        value.reserve(count);
        for (std::size_t i = 0; i < count; i++) {
            if (!rowFormatter.Deserialize(reader, rows[i], options)) reader.Fail("a row is missing here");
            value.push_back(std::shared_ptr<const Row>(rows, &rows[i]));
        }
        return true;
    }
};

}  // namespace MasterData
