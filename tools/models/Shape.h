#pragma once

#include <cstdint>
#include <vector>

#include "Paint.h"
#include "engine/math/Matrix.h"

namespace ModelTool {

struct Corner {
    Vector3 position;
    Vector3 normal;
    Paint paint;
    /// 1 under free sky, less in corners. Baked last.
    float openness = 1;
};

/// A painted surface of triangles: what every part of a recipe is made of. Metres, y up, front toward +z.
class Shape {
public:
    std::vector<Corner> corners;
    /// Three corners each. Cross(second - first, third - first) points outward.
    std::vector<std::uint32_t> triangles;
    /// Where further pieces begin, as indices into the triangles: ground and tracks are drawn in pieces, each
    /// left out when it is not in the picture. Pieces may be empty; both levels have the same number.
    std::vector<std::uint32_t> pieceStarts;

    bool IsEmpty() const { return triangles.empty(); }
    std::uint32_t AddCorner(Vector3 position, Vector3 normal, const Paint& paint);
    /// Is turned round by itself so that it faces where its corners' normals point. Those without area
    /// are left out.
    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    void AddQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d);
    /// A flat face with corners of its own.
    void AddFace(std::initializer_list<Vector3> outline, Vector3 normal, const Paint& paint);
    void BeginPiece();

    Shape& Add(const Shape& other);
    Shape& Add(const Shape& other, const Matrix4x4& place);

    Shape Placed(const Matrix4x4& place) const;
    Shape At(float x, float y, float z, float turn = 0) const;
    /// Euler angles in degrees.
    Shape Turned(float x, float y, float z) const;

    /// What of it lies in a box, sawn off at the box's sides. Where something solid is cut through, one sees
    /// `inside`.
    Shape Within(Vector3 min, Vector3 max, const Paint& inside) const;

    /// Without the flat faces that look this way.
    Shape& LeaveOut(Vector3 direction);

    /// Another light for the whole and slight differences within, as hand-painted things have.
    Shape& Tint(float whole, float within, float seed = 0);
    /// Darker toward the bottom, as from an airbrush.
    Shape& Fade(float bottom, float top, float light);
    /// New normals: round where faces meet at less than this angle, sharp elsewhere.
    Shape& Smooth(float degrees);
};

/// The same number from 0 to 1 for the same place, on every machine.
float Random(float seed);
/// Soft hills and valleys from 0 to 1, about a metre apart.
float Noise(Vector3 place);
/// 0 up to `from`, 1 from `to` on, soft between. Also falls when `from` is the bigger one.
float SmoothStep(float from, float to, float value);

}  // namespace ModelTool
