#include "game/puzzle/ModelPartsGlueSimplePolygon.h"

#include <numbers>

#include "engine/rendering/MeshRenderer.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/geometry/VerticesBuilder.h"

using namespace Engine;
using namespace Zelk;

const Type<ModelPartsGlueSimplePolygon> ModelPartsGlueSimplePolygon::type{
    "ModelPartsGlueSimplePolygon",
    MeshBuilderBase::type,
    {{"size", &ModelPartsGlueSimplePolygon::size},
     {"color", &ModelPartsGlueSimplePolygon::color},
     {"rot", &ModelPartsGlueSimplePolygon::rot, Limits{0, 360}},
     {"show", &ModelPartsGlueSimplePolygon::show}},
    {.needs = &MeshRenderer::type}};

namespace {

struct RingVertex {
    Vector3 pos;
    Vector3 normal;
    Color color;
    Vector2 uv;
    Vector4 uv1;

    static constexpr std::array<VertexElement, 5> layout{{
        {VertexAttribute::Position, VertexFormat::Float32, 3},
        {VertexAttribute::Normal, VertexFormat::Float32, 3},
        {VertexAttribute::Color, VertexFormat::Float32, 4},
        {VertexAttribute::Uv0, VertexFormat::Float32, 2},
        {VertexAttribute::Uv1, VertexFormat::Float32, 4},
    }};
};

}  // namespace

ModelPartsGlueSimplePolygon::ModelPartsGlueSimplePolygon()
    : rot(float(RandExt::Range(Xor128::Instance(), 0, 360))) {}

void ModelPartsGlueSimplePolygon::MakeMesh(Mesh& mesh) {
    if (!show) return mesh.Clear();
    constexpr int steps = 32;
    VerticesBuilder<RingVertex> vertices(1 + 2 * steps);
    RingVertex& vertex = vertices.Value;
    vertex.normal = Vector3::Forward();
    vertex.color = color;
    vertex.uv = {0.5f, 0.5f};
    vertices.Add();  // The middle.
    for (float edge : {0.f, 1.f})
        for (int i = 0; i < steps; i++) {
            // Three quarters of a turn.
            float angle = float(i) / steps * 1.5f * std::numbers::pi_v<float> + Radians(rot);
            Vector2 place{std::sin(angle), std::cos(angle)};
            vertex.pos = {place.x, place.y, 0};
            vertex.uv = place * 0.5f + Vector2{0.5f, 0.5f};
            vertex.uv1 = {size, edge, 0, 0};
            vertices.Add();
        }
    IndicesBuilder<Triangle<std::uint16_t>> triangles(2 * (steps - 1));
    for (std::uint16_t i = 1; i < steps; i++) {
        auto inner = i, outer = std::uint16_t(i + steps);
        triangles.Add({inner, std::uint16_t(outer + 1), outer});
        triangles.Add({inner, std::uint16_t(inner + 1), std::uint16_t(outer + 1)});
    }
    FillMesh(mesh, vertices, triangles);
}
