#pragma once

#include "core/Fwd.h"
#include "engine/base/Type.h"

namespace Zelk {

/// One entry of the dictionaries that can be saved.
template <class K, class V>
struct SerializablePair {
    static const Type<SerializablePair> type;
    K k{};
    V v{};
};

template <class K, class V>
const Type<SerializablePair<K, V>> SerializablePair<K, V>::type{
    "Zelk::SerializablePair", {{"k", &SerializablePair::k}, {"v", &SerializablePair::v}}};

}  // namespace Zelk
