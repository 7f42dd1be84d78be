#pragma once

#include <utility>
#include <vector>

namespace Engine::Detail {

/// For short lists that are nearly sorted in every frame. Unlike std::stable_sort it takes no memory.
template <class T>
void SortStably(std::vector<T>& list, auto member) {
    for (std::size_t i = 1; i < list.size(); i++)
        for (std::size_t j = i; j > 0 && list[j]->*member < list[j - 1]->*member; j--)
            std::swap(list[j], list[j - 1]);
}

}  // namespace Engine::Detail
