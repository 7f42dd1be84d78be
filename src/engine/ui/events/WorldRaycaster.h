#pragma once

#include <vector>

#include "engine/scene/Component.h"

namespace Engine {

/// On a camera's object: fingers reach the colliders that the camera shows, below all canvases. The objects
/// hear of them like those on a canvas.
class WorldRaycaster final : public Component {
public:
    static const Type<WorldRaycaster> type;

    /// Those that are enabled; of two cameras the one that draws later comes first.
    static const std::vector<WorldRaycaster*>& InOrder();

    /// One bit for each layer; see Layers::Mask.
    unsigned Layers() const { return layers; }
    void SetLayers(unsigned mask) { layers = mask; }

private:
    void OnEnable() override;
    void OnDisable() override;

    unsigned layers = ~0u;  // Saved.
};

}  // namespace Engine
