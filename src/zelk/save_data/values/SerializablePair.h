#pragma once

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// One entry of the dictionaries that can be saved.
template <class K, class V>
struct SerializablePair {
    static const Type<SerializablePair> type;
    K key{};
    V value{};
};

template <class K, class V>
const Type<SerializablePair<K, V>> SerializablePair<K, V>::type{
    "Zelk::SerializablePair", {{"k", &SerializablePair::key}, {"v", &SerializablePair::value}}};

}  // namespace Zelk
