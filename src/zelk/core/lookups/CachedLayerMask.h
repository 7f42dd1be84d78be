#pragma once

#include <bit>
#include <string>
#include <vector>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Layers by their names, which are looked up at the first use. An unknown name is logged then, and left out.
///
///     static const CachedLayerMask raycastMask{"Default", "Rail", "Parts"};
class CachedLayerMask {
public:
    CachedLayerMask(std::initializer_list<std::string_view> layerNames)
        : layerNames(layerNames.begin(), layerNames.end()) {}

    /// One bit for each layer.
    unsigned Mask() const;
    unsigned InvertedMask() const { return ~Mask(); }

private:
    std::vector<std::string> layerNames;
    mutable unsigned mask = 0;
    mutable unsigned version = 0;  // Of the names when it was looked up.
};

class CachedLayerName : public CachedLayerMask {
public:
    CachedLayerName(std::string_view layerName) : CachedLayerMask{layerName} {}
    /// The number of the layer; -1 when there is no such layer.
    int Name() const { return Mask() ? std::countr_zero(Mask()) : -1; }
};

}  // namespace Zelk
