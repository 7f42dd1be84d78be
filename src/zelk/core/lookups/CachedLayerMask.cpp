/*
 * Builds a bit mask from layer names and keeps it until Layers reports a version other than the
 * one it was built under.
 */
#include "zelk/core/lookups/CachedLayerMask.h"

#include "engine/base/Log.h"
#include "engine/scene/Layers.h"

namespace Zelk {

unsigned CachedLayerMask::Mask() const {
    if (version == Layers::Version()) return mask;
    version = Layers::Version();
    mask = 0;
    for (const std::string& name : layerNames) {
        int layer = Layers::TryFind(name);
        if (layer < 0)
            Log::Error("Error : Bad Layer Name " + name);
        else
            mask |= 1u << layer;
    }
    return mask;
}

}  // namespace Zelk
