#pragma once

#include <iterator>
#include <memory>
#include <vector>

namespace MasterData {

/// Rows in ascending order of their keys. Databases share them.
template <class Row>
using RowArray = std::vector<std::shared_ptr<const Row>>;

[[noreturn]] void FailIndex(int index, int count);

/// Some neighbouring rows of a table, forward or backward. Nothing is copied: it is good as long as the
/// table.
template <class Row>
class RangeView {
public:
    RangeView() = default;
    /// Empty when `first` lies behind `last`.
    RangeView(const RowArray<Row>& rows, int first, int last, bool ascendant)
        : rows(rows.data()),
          count(rows.empty() || first > last ? 0 : last - first + 1),
          start(ascendant ? first : last),
          step(ascendant ? 1 : -1) {}

    int Count() const { return count; }
    /// Throws an IndexOutOfRangeError.
    const Row& operator[](int index) const {
        if (index < 0 || index >= count) FailIndex(index, count);
        return *rows[start + step * index];
    }

    class Iterator {
    public:
        using value_type = Row;
        using difference_type = std::ptrdiff_t;
        const Row& operator*() const { return *rows[index]; }
        const Row* operator->() const { return rows[index].get(); }
        Iterator& operator++() {
            index += step;
            return *this;
        }
        Iterator operator++(int) {
            Iterator before = *this;
            ++*this;
            return before;
        }
        bool operator==(const Iterator& other) const { return index == other.index; }

        const std::shared_ptr<const Row>* rows = nullptr;
        int index = 0;
        int step = 1;
    };
    Iterator begin() const { return {rows, start, step}; }
    Iterator end() const { return {rows, start + step * count, step}; }

private:
    const std::shared_ptr<const Row>* rows = nullptr;
    int count = 0;
    int start = 0;
    int step = 1;
};

}  // namespace MasterData
