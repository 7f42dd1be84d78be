#include "Shape.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <tuple>

namespace ModelTool {
namespace {

std::uint32_t Scramble(std::uint32_t value) {
    value ^= value >> 16;
    value *= 0x7feb352d;
    value ^= value >> 15;
    value *= 0x846ca68b;
    return value ^ value >> 16;
}

float ToShare(std::uint32_t value) { return float(value >> 8) / 16777216.f; }

float Determinant(const Matrix4x4& m) {
    return Dot(Cross(m.columns[0].Xyz(), m.columns[1].Xyz()), m.columns[2].Xyz());
}

}  // namespace

float Random(float seed) {
    std::uint32_t bits;
    std::memcpy(&bits, &seed, sizeof bits);
    return ToShare(Scramble(bits + 0x9e3779b9));
}

float Noise(Vector3 place) {
    Vector3 cell{std::floor(place.x), std::floor(place.y), std::floor(place.z)};
    Vector3 share = place - cell;
    share = share * share * (Vector3{3, 3, 3} - 2 * share);
    float sum = 0;
    for (int corner = 0; corner < 8; corner++) {
        std::uint32_t hash = 0;
        float weight = 1;
        for (int axis = 0; axis < 3; axis++) {
            int side = corner >> axis & 1;
            hash = Scramble(hash + std::uint32_t(int(cell[axis]) + side));
            weight *= side ? share[axis] : 1 - share[axis];
        }
        sum += weight * ToShare(hash);
    }
    return sum;
}

float SmoothStep(float from, float to, float value) {
    float share = Clamp01((value - from) / (to - from));
    return share * share * (3 - 2 * share);
}

std::uint32_t Shape::AddCorner(Vector3 position, Vector3 normal, const Paint& paint) {
    corners.push_back({position, normal, paint});
    return std::uint32_t(corners.size() - 1);
}

void Shape::AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    Vector3 outward =
        Cross(corners[b].position - corners[a].position, corners[c].position - corners[a].position);
    if (SquaredLength(outward) < 1e-12f) return;
    if (Dot(outward, corners[a].normal + corners[b].normal + corners[c].normal) < 0) std::swap(b, c);
    triangles.insert(triangles.end(), {a, b, c});
}

void Shape::AddQuad(std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
    AddTriangle(a, b, c);
    AddTriangle(a, c, d);
}

void Shape::AddFace(std::initializer_list<Vector3> outline, Vector3 normal, const Paint& paint) {
    std::uint32_t first = std::uint32_t(corners.size());
    for (Vector3 point : outline) AddCorner(point, Normalized(normal), paint);
    for (std::uint32_t i = first + 2; i < corners.size(); i++) AddTriangle(first, i - 1, i);
}

void Shape::BeginPiece() { pieceStarts.push_back(std::uint32_t(triangles.size())); }

Shape& Shape::Add(const Shape& other) {
    std::uint32_t first = std::uint32_t(corners.size());
    for (std::uint32_t start : other.pieceStarts)
        pieceStarts.push_back(start + std::uint32_t(triangles.size()));
    corners.insert(corners.end(), other.corners.begin(), other.corners.end());
    for (std::uint32_t corner : other.triangles) triangles.push_back(first + corner);
    return *this;
}

Shape& Shape::Add(const Shape& other, const Matrix4x4& place) { return Add(other.Placed(place)); }

Shape Shape::Placed(const Matrix4x4& place) const {
    Shape placed = *this;
    Matrix4x4 normals = place.Inverse().Transposed();
    for (Corner& corner : placed.corners) {
        corner.position = place.Point(corner.position);
        corner.normal =
            Normalized((normals * Vector4{corner.normal.x, corner.normal.y, corner.normal.z, 0}).Xyz());
    }
    if (Determinant(place) < 0)
        for (std::size_t i = 0; i < placed.triangles.size(); i += 3)
            std::swap(placed.triangles[i + 1], placed.triangles[i + 2]);
    return placed;
}

Shape Shape::At(float x, float y, float z, float turn) const {
    return Placed(Matrix4x4::Compose({x, y, z}, Quaternion::AngleAxis(turn, Vector3::Up()), Vector3::One()));
}

Shape Shape::Turned(float x, float y, float z) const {
    return Placed(Matrix4x4::Compose({}, Quaternion::Euler({x, y, z}), Vector3::One()));
}

Shape& Shape::LeaveOut(Vector3 direction) {
    auto looksThere = [&](std::uint32_t corner) { return Dot(corners[corner].normal, direction) > 0.9f; };
    std::vector<std::uint32_t> left;
    for (std::size_t i = 0; i < triangles.size(); i += 3)
        if (!std::all_of(&triangles[i], &triangles[i] + 3, looksThere))
            left.insert(left.end(), &triangles[i], &triangles[i] + 3);
    triangles = std::move(left);
    return *this;
}

Shape& Shape::Tint(float whole, float within, float seed) {
    float light = 1 + whole * (Random(seed + 0.37f) * 2 - 1);
    Vector3 offset{seed * 5.3f, 0, seed * 3.1f};
    for (Corner& corner : corners)
        corner.paint =
            corner.paint * (light * (1 + within * (Noise(corner.position * 0.9f + offset) * 2 - 1)));
    return *this;
}

Shape& Shape::Fade(float bottom, float top, float light) {
    for (Corner& corner : corners)
        corner.paint = corner.paint * (light + (1 - light) * SmoothStep(bottom, top, corner.position.y));
    return *this;
}

Shape& Shape::Smooth(float degrees) {
    // Corners meet when they share a place to within two millimetres.
    using Place = std::tuple<int, int, int>;
    auto placeOf = [&](std::uint32_t corner) {
        Vector3 position = corners[corner].position * 500;
        return Place(int(std::lround(position.x)), int(std::lround(position.y)),
                     int(std::lround(position.z)));
    };
    std::vector<Vector3> faces;
    std::map<Place, std::vector<std::uint32_t>> around;
    for (std::uint32_t i = 0; i < triangles.size(); i += 3) {
        Vector3 a = corners[triangles[i]].position;
        faces.push_back(
            Cross(corners[triangles[i + 1]].position - a, corners[triangles[i + 2]].position - a));
        for (std::uint32_t k = 0; k < 3; k++) around[placeOf(triangles[i + k])].push_back(i / 3);
    }

    float cosine = std::cos(Radians(degrees));
    std::vector<Corner> smooth;
    std::map<std::tuple<std::uint32_t, int, int, int>, std::uint32_t> known;
    for (std::uint32_t i = 0; i < triangles.size(); i++) {
        Vector3 own = Normalized(faces[i / 3]);
        Vector3 sum;
        for (std::uint32_t other : around[placeOf(triangles[i])])
            if (Dot(own, faces[other]) >= cosine * Length(faces[other]) - 1e-6f) sum += faces[other];
        Vector3 normal = Normalized(sum / std::max(Length(sum), 1e-20f));
        auto [entry, isNew] =
            known.try_emplace({triangles[i], int(std::lround(normal.x * 99)), int(std::lround(normal.y * 99)),
                               int(std::lround(normal.z * 99))},
                              std::uint32_t(smooth.size()));
        if (isNew) {
            smooth.push_back(corners[triangles[i]]);
            smooth.back().normal = normal;
        }
        triangles[i] = entry->second;
    }
    corners = std::move(smooth);
    return *this;
}

}  // namespace ModelTool
