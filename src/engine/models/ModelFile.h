#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Function.h"
#include "engine/graphics/ToyVertex.h"
#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"

namespace Engine {

struct ModelMesh {
    std::vector<ToyVertex> vertices;
    /// Three vertices each, clockwise as seen from the front.
    std::vector<std::uint32_t> triangles;

    bool IsEmpty() const { return triangles.empty(); }
};

/// A part of a model that has its own pose: a bogie, a lamp, a piece of ground, or a named point without
/// meshes.
struct ModelNode {
    std::string name;
    /// Index among the nodes, always smaller than the node's own; -1 at the top.
    int parent = -1;
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3::One();
    ModelMesh near;
    /// For the distance. Empty where the near mesh serves for it too.
    ModelMesh far;
    /// Of both meshes, in the node's own space.
    Bounds bounds;
};

/// A model as it stands in a glTF 2.0 file, turned into the engine's left-handed space. Materials are
/// folded into the vertices, so a node is one draw: one whose name begins with "window" makes windows,
/// emission makes glow, a smooth surface gloss, and a picture colours the corners. Meshes that hang on bones
/// stand as the bones hold them at rest.
///
/// Nothing in the file is trusted: every index, length and count is checked before use, and a file that
/// is damaged or asks for what is not supported fails as a whole.
struct ModelFile {
    /// Gives the content of a file that stands beside the model.
    using OpenFile = Function<std::string(const std::string& name)>;

    std::vector<ModelNode> nodes;
    /// Of everything, in the model's space.
    Bounds bounds;
    /// What the file has and a model cannot show, such as "lines", each once. For its maker to know.
    std::set<std::string> leftOut;

    /// Reads a .glb file, or the text of a .gltf file. Throws a FormatError that begins with `file`.
    static ModelFile Read(std::string_view bytes, std::string_view file, const OpenFile& openFile = {});

    /// The first node of that name.
    const ModelNode* TryFind(std::string_view name) const;
    /// From the node's space into the model's.
    Matrix4x4 GetPlace(const ModelNode& node) const;
};

}  // namespace Engine
