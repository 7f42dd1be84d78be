#pragma once

#include <utility>

#include "core/Fwd.h"

namespace Zelk {

/// What maps lack.
namespace DictionaryExt {

/// Stores nothing.
template <class Map>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key,
                              typename Map::mapped_type defaultValue = {}) {
    auto found = map.find(key);
    return found == map.end() ? std::move(defaultValue) : found->second;
}
/// Stores what the function makes when there is nothing yet.
template <class Map, class Generator>
typename Map::mapped_type& Access(Map& map, const typename Map::key_type& key, Generator generate) {
    auto found = map.find(key);
    // The function may change the map.
    return found != map.end() ? found->second : map.emplace(key, generate()).first->second;
}

}  // namespace DictionaryExt

}  // namespace Zelk
