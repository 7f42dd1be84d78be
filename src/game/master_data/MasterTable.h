#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Type.h"
#include "game/master_data/RangeView.h"
#include "game/master_data/RowText.h"

namespace MasterData {

/// What a check of a database has found.
struct ValidateResult {
    struct Failure {
        const Engine::TypeInfo& rowType;
        std::string message;
        const void* row;
    };
    std::vector<Failure> failures;

    bool IsFailed() const { return !failures.empty(); }
    /// A line for each.
    std::string Text() const;
};

/// Describes a table to tools.
struct MetaTable {
    struct Index {
        std::string_view column;
        bool isPrimary;
        bool isUnique;
        bool isOrdinalText;
    };
    const Engine::TypeInfo& rowType;
    std::string tableClass;
    std::string_view tableName;
    /// With what the class offers for all rows first.
    std::vector<std::string_view> properties;
    std::vector<Index> indexes;
};

/// Any of the tables.
class ITable {
public:
    virtual ~ITable() = default;
    virtual int Count() const = 0;
    /// Reports each row whose key an earlier row has.
    virtual void ValidateUnique(ValidateResult& resultSet) const = 0;
};

/// The rows of one kind, found by their primary key. A table never changes and takes the rows as sorted.
template <class Row>
class MasterTable : public ITable {
    static constexpr bool hasTextKey = std::is_same_v<decltype(Row::primaryKey), RowText Row::* const>;

public:
    using Key = std::conditional_t<hasTextKey, std::string_view, std::int32_t>;
    using KeySelector = Key (*)(const Row&);

    explicit MasterTable(RowArray<Row> sortedData) : rows(std::move(sortedData)) {
        keys.reserve(rows.size());
        for (const auto& row : rows) keys.push_back((*row).*Row::primaryKey);
    }

    static KeySelector PrimaryKeySelector() {
        return [](const Row& row) -> Key { return row.*Row::primaryKey; };
    }
    /// Below 0, 0 or above.
    static int Compare(Key a, Key b) {
        if constexpr (hasTextKey)
            return CompareOrdinal(a, b);
        else
            return int(a > b) - int(a < b);
    }
    static std::string KeyText(Key key) {
        if constexpr (hasTextKey)
            return std::string(key);
        else
            return std::to_string(key);
    }
    static MetaTable CreateMetaTable();

    int Count() const override { return int(rows.size()); }
    RangeView<Row> All() const { return {rows, 0, Count() - 1, true}; }
    const RowArray<Row>& Rows() const { return rows; }

    /// Where the row with the key stands, or -1. Of several with one key any.
    int IndexOf(Key key) const {
        if (keys.empty()) return -1;
        // No branch, since the processor would guess it wrong half of the time.
        std::size_t index = 0;
        for (std::size_t left = keys.size(); left > 1; left -= left / 2)
            index += __builtin_unpredictable(Compare(keys[index + left / 2], key) <= 0) ? left / 2 : 0;
        return Compare(keys[index], key) == 0 ? int(index) : -1;
    }

    void ValidateUnique(ValidateResult& resultSet) const override;

protected:
    /// Throws a KeyNotFoundError.
    const Row& FindBy(Key key) const;
    const Row* TryFindBy(Key key) const {
        int index = IndexOf(key);
        return index < 0 ? nullptr : rows[index].get();
    }
    /// The row with the key, or else its neighbour below or above. Null when there is no neighbour there.
    const Row* FindClosestBy(Key key, bool selectLower) const {
        int index = IndexOfClosest(key, selectLower);
        return index < 0 || index == Count() ? nullptr : rows[index].get();
    }
    /// From `min` to `max`, both included.
    RangeView<Row> FindRangeBy(Key min, Key max, bool ascendant) const {
        return {rows, IndexOfClosest(min, false), IndexOfClosest(max, true), ascendant};
    }

private:
    int IndexOfClosest(Key key, bool selectLower) const;

    RowArray<Row> rows;
    std::vector<Key> keys;  // Close together, which makes searching fast.
};

}  // namespace MasterData
