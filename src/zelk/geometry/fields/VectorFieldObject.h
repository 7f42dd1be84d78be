#pragma once

#include "engine/scene/Component.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Shows the velocities of a FlowField as a grid of lines.
class VectorFieldObject final : public Component {
public:
    static const Type<VectorFieldObject> type;
    /// So many lines side by side and one upon the other, and one more each, on a square of that size.
    void Create(Vector2 center, float scale, int width, int height);
    void SetFlowTexture(const Ref<Texture>& texture);

private:
    Ref<Material> mat;
};

}  // namespace Zelk
