#pragma once

#include <utility>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Lookups that std::map and its kin lack.
namespace DictionaryExt {

/// The value, or a default, which is not stored.
template <class Map>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key,
                              typename Map::mapped_type defaultValue = {}) {
    auto found = map.find(key);
    return found == map.end() ? std::move(defaultValue) : found->second;
}
/// The value; a missing one is made by the function and stored.
template <class Map, class Generator>
typename Map::mapped_type& Access(Map& map, const typename Map::key_type& key, Generator generate) {
    auto found = map.find(key);
    // The function may change the map.
    return found != map.end() ? found->second : map.emplace(key, generate()).first->second;
}

}  // namespace DictionaryExt

}  // namespace Zelk
