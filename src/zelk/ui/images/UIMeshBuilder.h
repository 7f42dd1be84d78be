#pragma once

#include <memory>

#include "engine/ui/MeshBuffer.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Writes shapes into a graphic's mesh. Each vertex is like the one before but for what has been set since:
///
///     UIMeshBuilder builder(mesh);
///     builder.Begin();
///     builder.Color(GetColor());
///     for (Vector2 corner : corners) {
///         builder.Vertex(corner);
///         builder.Next();
///     }
///     builder.AddTriangle(0, 1, 2);
///     builder.End();
class UIMeshBuilder {
public:
    /// To be initialized before it is used.
    UIMeshBuilder() = default;
    explicit UIMeshBuilder(MeshBuffer& mesh) : helper(&mesh) {}

    void Initialize(MeshBuffer& mesh) {
        helper = &mesh;
        own = nullptr;
    }
    /// With a mesh of its own, until Dispose.
    void Initialize() {
        own = std::make_unique<MeshBuffer>();
        helper = own.get();
    }
    void Dispose() {
        if (own) helper = nullptr;
        own = nullptr;
    }
    void Clear() { helper->Clear(); }

    /// A new shape, which counts its vertices from 0.
    void Begin() {
        basevertex = {};
        baseindex = helper->VertexCount();
    }
    void End() {}

    // Without a z, the present one stays.
    void Vertex(float x, float y) { Vertex(x, y, basevertex.position.z); }
    void Vertex(Vector2 place) { Vertex(place.x, place.y); }
    void Vertex(float x, float y, float z) { basevertex.position = {x, y, z}; }
    void Vertex(Vector2 place, float z) { Vertex(place.x, place.y, z); }
    void Vertex(Vector3 place) { basevertex.position = place; }

    /// The alpha stays.
    void Color(float r, float g, float b) {
        std::uint8_t alpha = basevertex.color.a;
        Color(r, g, b, 1);
        basevertex.color.a = alpha;
    }
    void Color(float r, float g, float b, float a) { Color(Engine::Color{r, g, b, a}); }
    void Color(Engine::Color color) { basevertex.color = Color32(color); }
    void Color(Color32 color) { basevertex.color = color; }

    void Texcoord0(float x, float y) { basevertex.uv0 = {x, y, 0, 0}; }
    void Texcoord0(Vector2 uv) { Texcoord0(uv.x, uv.y); }
    void Texcoord1(float x, float y) { basevertex.uv1 = {x, y, 0, 0}; }
    void Texcoord1(Vector2 uv) { Texcoord1(uv.x, uv.y); }
    void Texcoord1(Vector4 uv) { basevertex.uv1 = uv; }

    void Next() { helper->AddVertex(basevertex); }
    void AddTriangle(int a, int b, int c) {
        helper->AddTriangle(a + baseindex, b + baseindex, c + baseindex);
    }

    MeshBuffer* helper = nullptr;
    UiVertex basevertex;
    int baseindex = 0;

private:
    std::unique_ptr<MeshBuffer> own;
};

}  // namespace Zelk
