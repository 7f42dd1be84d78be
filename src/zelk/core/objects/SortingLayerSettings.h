#pragma once

#include "engine/rendering/SortingLayers.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Says by name when the renderers of its object are drawn, among what is transparent. Stands on an object
/// with a renderer; it adds one that has no mesh yet where there is none.
class SortingLayerSettings final : public Component {
public:
    static const Type<SortingLayerSettings> type;

    const std::string& SortingLayerName() const { return sortingLayerName; }
    /// Throws an ArgumentError when no sorting layer is called so.
    void SetSortingLayerName(std::string_view name);
    int SortingOrder() const { return sortingOrder; }
    void SetSortingOrder(int order);

private:
    /// Takes over what the first renderer has.
    void OnCreate() override;

    // Saved.
    std::string sortingLayerName{SortingLayers::standard};
    int sortingOrder = 0;
};

}  // namespace Zelk
