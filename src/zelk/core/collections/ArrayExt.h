#pragma once

#include <algorithm>
#include <vector>

#include "engine/base/Errors.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

// Removals are for lists whose order does not matter: the last element takes the free place.
namespace ArrayExt {

/// Gives the new number of elements.
template <class List>
int RemoveAtFast(List& list, int index) {
    if (index < 0 || index >= int(list.size()))
        throw IndexOutOfRangeError("ArrayExt: there is no such element");
    auto& place = list[std::size_t(index)];
    if (&place != &list.back()) place = std::move(list.back());
    list.pop_back();
    return int(list.size());
}
/// Removes the first element that equals the value. False when there is no such element.
template <class T>
bool Remove(std::vector<T>& list, const std::type_identity_t<T>& value) {
    auto found = std::ranges::find(list, value);
    if (found == list.end()) return false;
    RemoveAtFast(list, int(found - list.begin()));
    return true;
}
/// Removes all that match, and gives their number. An element that takes a free place is tested, too.
template <class List, class Match>
int RemoveAll(List& list, Match match) {
    int before = int(list.size());
    for (int i = 0; i < int(list.size());) {
        if (match(list[std::size_t(i)]))
            RemoveAtFast(list, i);
        else
            i++;
    }
    return before - int(list.size());
}

/// The element at the index, or the first one where the list is too short.
template <class T>
const T& GetAtSafe0(const std::vector<T>& list, int index) {
    if (list.empty() || index < 0) throw IndexOutOfRangeError("ArrayExt: there is no such element");
    return list[index < int(list.size()) ? std::size_t(index) : 0];
}

}  // namespace ArrayExt

}  // namespace Zelk
