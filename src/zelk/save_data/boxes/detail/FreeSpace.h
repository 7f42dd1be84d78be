#pragma once

#include <cstdint>
#include <map>
#include <optional>

namespace Zelk {

/// The free blocks of a container file, by position. They never overlap, and neighbours are one block.
class FreeSpace {
public:
    void Add(std::int64_t position, std::int64_t size) {
        if (size <= 0) return;
        auto next = blocks.lower_bound(position);
        if (next != blocks.end() && next->first == position + size) {
            size += next->second;
            next = blocks.erase(next);
        }
        if (next != blocks.begin()) {
            auto before = std::prev(next);
            if (before->first + before->second == position) {
                before->second += size;
                return;
            }
        }
        blocks.emplace_hint(next, position, size);
    }
    /// False, and nothing happens, when not all of it is free.
    bool Take(std::int64_t position, std::int64_t size) {
        if (size <= 0) return false;
        auto block = blocks.upper_bound(position);
        if (block == blocks.begin()) return false;
        --block;
        auto [start, length] = *block;
        if (start + length < position + size) return false;
        blocks.erase(block);
        Add(start, position - start);
        Add(position + size, start + length - (position + size));
        return true;
    }
    /// The first block of at least that size.
    std::optional<std::int64_t> TryFind(std::int64_t size) const {
        for (auto [position, length] : blocks)
            if (length >= size) return position;
        return {};
    }
    std::int64_t Total() const {
        std::int64_t total = 0;
        for (auto [position, length] : blocks) total += length;
        return total;
    }

private:
    std::map<std::int64_t, std::int64_t> blocks;
};

}  // namespace Zelk
