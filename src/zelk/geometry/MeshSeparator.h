#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Cuts all models on its object and below it at the plane in which a target lies, and makes new objects of
/// their lower halves. The models themselves stay as they are. For making content.
class MeshSeparator final : public Component {
public:
    static const Type<MeshSeparator> type;

    /// The new objects, each below the one whose half it shows.
    std::vector<Ref<SceneObject>> Separate();

    // Saved.
    /// Of the cut faces.
    Ref<Material> mat;
    /// Its place and its upward direction.
    Ref<Transform> target;

private:
    void DrawGizmos();
    Ref<SceneObject> SepMesh(const Ref<Mesh>& mesh, const Ref<Material>& firstMaterial,
                             const Ref<Transform>& source) const;
};

}  // namespace Zelk
