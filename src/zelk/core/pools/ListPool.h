#pragma once

#include <iterator>
#include <vector>

#include "zelk/core/pools/PoolCore.h"

namespace Zelk {

/// Lists for a moment; one pool for each type of element. Functions whose names end in ListPool return such a
/// handle, which belongs to the caller.
template <class T>
using ListPool = PoolCore<std::vector<T>>;

template <class Range>
auto ToListPool(const Range& range) {
    auto list = ListPool<std::decay_t<decltype(*std::begin(range))>>::Rent();
    list->assign(std::begin(range), std::end(range));
    return list;
}

}  // namespace Zelk
