#pragma once

#include <vector>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Lists that take exactly the memory that they need when they grow, for lists whose size hardly changes.
namespace ListExt {

template <class T>
void Expand(std::vector<T>& list, int addSize, std::type_identity_t<T> c = {}) {
    std::size_t size = list.size() + std::size_t(addSize);
    list.reserve(size);
    list.resize(size, c);
}
template <class T>
void Resize(std::vector<T>& list, int sz, std::type_identity_t<T> c = {}) {
    if (sz > int(list.size()))
        Expand(list, sz - int(list.size()), std::move(c));
    else
        list.erase(list.begin() + sz, list.end());
}

}  // namespace ListExt

}  // namespace Zelk
