#pragma once

#include <span>

#include "engine/base/Errors.h"
#include "engine/base/Jobs.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Work on all processors at once. Each call returns when all is done, and throws what a function throws. The
/// functions run on other threads, in any order, so they leave engine objects alone.
namespace ParallelJob {

/// Calls each of the functions once.
template <class... Actions>
void Invoke(const Actions&... actions) {
    const Function<void()> all[] = {[&actions] { actions(); }...};
    ParallelFor(int(sizeof...(actions)), 1, [&](int index) { all[index](); });
}
/// Calls it with `start` and the numbers after it, `count` in all. Neighbouring ones go to a processor
/// together, `batchCount` at a time.
template <class Action>
void For(int start, int count, int batchCount, const Action& action) {
    ParallelFor(count, batchCount, [&](int index) { action(start + index); });
}
/// Calls it with the elements of a part of a list.
template <class T, class Action>
void ForEach(std::span<T> list, int start, int count, int batchCount, const Action& action) {
    if (start < 0 || count < 0 || std::size_t(start) + std::size_t(count) > list.size())
        throw IndexOutOfRangeError("ParallelJob::ForEach: elements beyond the end");
    For(start, count, batchCount, [&](int index) { action(list[std::size_t(index)]); });
}
/// The same with those elements for which the filter answers true.
template <class T, class Filter, class Action>
void ForEach(std::span<T> list, int start, int count, int batchCount, const Filter& filter,
             const Action& action) {
    ForEach(list, start, count, batchCount, [&](T& element) {
        if (filter(element)) action(element);
    });
}

}  // namespace ParallelJob

}  // namespace Zelk
