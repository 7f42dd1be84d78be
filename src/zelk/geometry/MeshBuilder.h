#pragma once

#include <unordered_map>
#include <vector>

#include "engine/base/Object.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Collects triangles and makes a mesh of them. Corners with the same key become one vertex, so triangles
/// that were joined in one mesh are joined in the next.
class MeshBuilder {
public:
    struct Vertex {
        /// The key: any number from 0 on. Corners below 0 are never shared.
        int indices = -1;
        Vector3 vertices;
        Vector3 normals;
        Vector2 uvs;
        Vector4 tangents;
        /// What toys are painted with, see ToyVertex. Only kept when `isPainted`.
        Vector4 colors{1, 1, 1, 1};
        Vector4 surfaces{0, 0, 0.25f, 0};
    };

    /// Clockwise from the front.
    struct TriangleVertices {
        void FlipFace() { std::swap(A, C); }
        /// Turns its front to where the normal of its first corner points.
        void FlipFaceIfBackFace();

        Vertex A, B, C;
    };

    int VertCount() const { return int(welded.size()); }
    int FaceCount(int submesh) const {
        return submesh < int(subIndices.size()) ? int(subIndices[std::size_t(submesh)].size() / 3) : 0;
    }

    /// With tangents for all triangles, or for none.
    void AddTriangle(const TriangleVertices& tv, int submesh, bool tangents);
    /// Joins vertices that agree in all but their tangents. Keys begin anew.
    void RemoveDoubles();
    /// Makes do with about so many triangles in that part of the mesh. Its rims stay as they are.
    void Simplify(int submesh, int faceCount);
    Ref<Mesh> GetMesh() const;
    void Clear();

    bool isPainted = false;

private:
    /// A vertex as it lies in the mesh. The texture coordinates are there twice, for shaders with two
    /// textures.
    struct Welded {
        Vector3 position;
        Vector3 normal;
        Vector2 uv;
        Vector2 uv1;

        bool operator==(const Welded&) const = default;
    };
    struct Paint {
        Color32 color;
        Color32 surface;

        bool operator==(const Paint&) const = default;
    };

    void AddVertex(const Vertex& vertex, bool hasTangent);
    std::size_t HashOf(int vertex) const;
    /// Each vertex goes where the list says, and away at -1. The first one for a place stays.
    void MoveVertices(const std::vector<int>& places);

    std::vector<Welded> welded;
    std::vector<Vector4> tangents;
    std::vector<Paint> paints;
    std::vector<std::vector<int>> subIndices;
    std::unordered_map<int, int> dict;  // Vertices by their keys.
};

}  // namespace Zelk
