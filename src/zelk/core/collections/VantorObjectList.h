#pragma once

#include "zelk/core/collections/ArrayExt.h"
#include "zelk/core/collections/detail/VantorObjectCollection.h"

namespace Zelk {

/// A list of engine objects, each of which may be destroyed at any time, and may stand in it more than once.
template <class T>
class VantorObjectList final : public VantorObjectCollection<Ref<T>, T, VantorObjectSearch> {
public:
    Ref<T>& operator[](int index) { return this->At(index); }
    const Ref<T>& operator[](int index) const { return this->At(index); }

    void Add(const Ref<T>& value) { this->Append(value); }
    /// Gives the number of those removed. The last ones take the free places.
    template <class Match>
    int RemoveAll(Match match) {
        return ArrayExt::RemoveAll(this->entries, match);
    }
};

}  // namespace Zelk
