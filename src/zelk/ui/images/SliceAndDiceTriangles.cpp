/*
 * Cuts triangles at random into smaller ones and writes each as a loose piece. `triangles2` is a
 * queue: Divide appends the two halves of a triangle to it, or refuses, and then the triangle is
 * finished and goes to `triangles3`. Write gives each finished piece vertices of its own, enlarged
 * around its centre, with the data a shader needs to tell the pieces apart.
 */
#include "zelk/ui/images/SliceAndDiceTriangles.h"

#include "zelk/core/numbers/RandExt.h"

namespace Zelk {
namespace {

constexpr std::size_t mostPieces = 2048;
constexpr int mostCuts = 12;

float FlatDistance(Vector3 a, Vector3 b) { return Distance(a.Xy(), b.Xy()); }

}  // namespace

void SliceAndDiceTriangles::Generate(MeshBuffer& mesh, std::span<const UiVertex> triangles, float threshold) {
    triangles2.clear();
    triangles3.clear();
    auto corner = [&](std::size_t i) {
        const UiVertex& vertex = triangles[i];
        return PosUV{vertex.position, vertex.color, {vertex.uv0.x, vertex.uv0.y}};
    };
    for (std::size_t i = 0; i + 2 < triangles.size(); i += 3)
        triangles2.push_back({corner(i), corner(i + 1), corner(i + 2)});
    // The loop below ends once there are more than 2048 finished pieces, and what is still queued
    // is left out. Shuffling spreads such gaps over the whole graphic.
    RandExt::Shuffle(Xor128::Instance(), triangles2);
    // The list grows meanwhile.
    for (std::size_t i = 0; i < triangles2.size() && triangles3.size() <= mostPieces; i++) {
        // A copy, because Divide appends to the same vector, which may move its elements.
        Triangle triangle = triangles2[i];
        if (!Divide(triangle, threshold)) triangles3.push_back(triangle);
    }
    for (const Triangle& triangle : triangles3) Write(mesh, triangle);
}

bool SliceAndDiceTriangles::Divide(const Triangle& triangle, float threshold) {
    const auto& [a, b, c, depth] = triangle;
    float ab = FlatDistance(a.pos, b.pos), bc = FlatDistance(b.pos, c.pos), ca = FlatDistance(c.pos, a.pos);
    // One short side is enough to stop: at a threshold of 16, sides of 40, 30 and 15 stay whole.
    // The depth ends the cutting even when the threshold is 0.
    if (ab < threshold || bc < threshold || ca < threshold || depth >= mostCuts) return false;
    // Cuts the side from p to q at a point m and joins that to r, the corner opposite. Place,
    // colour and uv are mixed alike, so the picture runs on across the cut.
    auto cut = [&](const PosUV& p, const PosUV& q, const PosUV& r) {
        float t = RandExt::Range(Xor128::Instance(), 0.3f, 0.7f);
        auto mix = [t](std::uint8_t from, std::uint8_t to) {
            return std::uint8_t(float(from) + (float(to) - float(from)) * t);
        };
        PosUV m{Mix(p.pos, q.pos, t),
                {mix(p.color.r, q.color.r), mix(p.color.g, q.color.g), mix(p.color.b, q.color.b),
                 mix(p.color.a, q.color.a)},
                Mix(p.uv0, q.uv0, t)};
        triangles2.push_back({m, q, r, depth + 1});
        triangles2.push_back({m, r, p, depth + 1});
    };
    // The longest side is cut, which keeps the pieces from becoming ever thinner.
    if (bc >= ca && bc >= ab)
        cut(c, b, a);
    else if (ca >= ab)
        cut(a, c, b);
    else
        cut(a, b, c);
    return true;
}

void SliceAndDiceTriangles::Write(MeshBuffer& mesh, const Triangle& triangle) {
    const auto& [a, b, c, depth] = triangle;
    float ab = FlatDistance(a.pos, b.pos), bc = FlatDistance(b.pos, c.pos), ca = FlatDistance(c.pos, a.pos);
    float around = ab + bc + ca, s = around / 2;
    // The radius of the inscribed circle, by Heron's formula: sides of 3, 4 and 5 give s = 6 and a
    // radius of 1.
    float radius = std::sqrt((s - ab) * (s - bc) * (s - ca) / s);
    // Put this way round, the test also catches a radius that is not a number, as rounding or
    // three equal corners can cause.
    if (!(radius > 0)) return;  // There is nothing to see of it.
    // The centre of that circle: each corner weighs as much as the side opposite is long.
    Vector2 centre = (a.pos.Xy() * bc + b.pos.Xy() * ca + c.pos.Xy() * ab) / around;
    float larger = RandExt::Range(Xor128::Instance(), 0.25f, 3.f);
    // One number for all three corners, in place of the z that came in.
    float z = RandExt::NextFloat(Xor128::Instance());

    int first = mesh.VertexCount();
    for (const PosUV* corner : {&a, &b, &c}) {
        Vector2 place = corner->pos.Xy(), away = place - centre;
        // The corners move out to 1.25 to 4 times their distance from the centre. uv1 is measured
        // before that, so that the circle of the original piece just fills the square from 0 to 1.
        Vector2 written = place + away * larger, inCircle = (away / radius + Vector2{1, 1}) / 2;
        UiVertex vertex;
        vertex.position = {written.x, written.y, z};
        vertex.color = corner->color;
        vertex.uv0 = {corner->uv0.x, corner->uv0.y, 0, 0};
        vertex.uv1 = {inCircle.x, inCircle.y, 0, 0};
        vertex.normal = {};
        vertex.tangent = {};
        mesh.AddVertex(vertex);
    }
    mesh.AddTriangle(first, first + 1, first + 2);
}

}  // namespace Zelk
