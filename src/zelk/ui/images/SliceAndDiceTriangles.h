#pragma once

#include <span>
#include <vector>

#include "engine/ui/MeshBuffer.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Cuts the triangles of a graphic into many small ones by chance, so that a shader can let them fly apart.
/// Each is written larger than it is, and uv1 tells where in it the circle lies that just fits into the piece
/// that was cut: 0 and 1 are its edges. The larger ones overlap, as the pieces of a torn poster.
class SliceAndDiceTriangles {
public:
    /// Adds them to the mesh. `triangles` has three vertices for each; a triangle with a side shorter than
    /// `threshold`, in units, is not cut any more. There are at most 2049 pieces.
    void Generate(MeshBuffer& mesh, std::span<const UiVertex> triangles, float threshold);

private:
    struct PosUV {
        Vector3 pos;
        Color32 color;
        Vector2 uv0;
    };
    struct Triangle {
        PosUV a, b, c;
        int depth = 0;
    };

    bool Divide(const Triangle& triangle, float threshold);
    static void Write(MeshBuffer& mesh, const Triangle& triangle);

    // Kept for their room.
    std::vector<Triangle> triangles2;  // To be looked at.
    std::vector<Triangle> triangles3;  // Finished.
};

}  // namespace Zelk
