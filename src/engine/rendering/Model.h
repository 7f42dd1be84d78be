#pragma once

#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Fwd.h"

namespace Engine {

template <class T>
class Type;

/// A model file as the game shows it: meshes, made once and shared by all objects that show the model, in a
/// tree of named parts. An asset: "house_a", "train_red_head".
class Model final : public Object {
public:
    static const Type<Model> type;

    struct Part {
        /// What code finds it by: "Bogie", "HeadLight", "Barrier".
        std::string name;
        /// Index among the parts, always smaller than the part's own; -1 at the top.
        int parent = -1;
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One();
        /// Null for a mere place, such as that of a lamp.
        Ref<Mesh> mesh;
        /// Null where the mesh serves for the distance, too.
        Ref<Mesh> farMesh;
    };

    Model(std::vector<Part> parts, const Bounds& bounds) : parts(std::move(parts)), bounds(bounds) {}

    const std::vector<Part>& Parts() const { return parts; }
    /// Of everything, in the model's space.
    const Bounds& GetBounds() const { return bounds; }

    /// Has the object show the model. Parts with a pose of their own become children. Without a material they
    /// keep theirs, or look like toys.
    void ShowOn(const Ref<SceneObject>& object, const Ref<Material>& material = nullptr) const;

private:
    std::vector<Part> parts;
    Bounds bounds;
};

}  // namespace Engine
