#pragma once

#include "zelk/core/collections/detail/VantorObjectCollection.h"

namespace Zelk {

/// A set of engine objects, each of which may be destroyed at any time.
template <class K>
class VantorObjectHashSet final : public VantorObjectCollection<Ref<K>, K> {
public:
    /// False when it was there.
    bool Add(const Ref<K>& value) {
        if (this->ContainsKey(value)) return false;
        this->Append(value);
        return true;
    }
    bool Contains(const Ref<K>& value) const { return this->ContainsKey(value); }
};

}  // namespace Zelk
