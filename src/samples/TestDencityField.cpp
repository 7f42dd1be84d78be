#include <optional>

#include "engine/graphics/Texture2D.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Component.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/events/Handlers.h"
#include "engine/ui/events/PointerEvent.h"
#include "zelk/geometry/fields/DencityFieldPolygonGenerator.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a sandpit of ten by ten, from its lower left corner on. Under the finger the sand heaps up. How
/// much lies where is kept in a density field; what is more than a thin layer becomes a mesh.
class TestDencityField final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<TestDencityField> type;

private:
    void OnStart() override;
    void OnPointerDown(PointerEvent& event) override { OnDrag(event); }
    void OnPointerUp(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override;
    void Show();

    // Saved.
    /// Shows the field itself, brighter where there is more.
    Ref<RawImage> rawImage;
    float height = 2;  // Of the highest heaps.

    // This run only.
    std::optional<CPUDencityField> dencityField;
    std::optional<DencityFieldPolygonGenerator> gene;
    Ref<Mesh> mesh;
};

const Type<TestDencityField> TestDencityField::type{
    "TestDencityField",
    Component::type,
    {{"rawImage", &TestDencityField::rawImage}, {"height", &TestDencityField::height}},
    {.needs = &MeshRenderer::type}};

static constexpr float thin = 0.04f;

void TestDencityField::OnStart() {
    dencityField.emplace(Vector2{0, 0}, Vector2{10, 10}, Vector2Int{100, 100});
    dencityField->SetDencity({3, 3}, 3, 1);
    gene.emplace(*dencityField);
    gene->SetThreshold(thin);
    mesh = New<Mesh>("Sand");
    GetSceneObject()->GetComponent<MeshRenderer>().SetMesh(mesh);
    Show();
}

void TestDencityField::OnDrag(PointerEvent& event) {
    Ray ray = event.pressCamera->ScreenToRay(event.position);
    float distance = 0;
    if (!Plane::Through(GetTransform()->Position(), Vector3::Up()).Raycast(ray, distance)) return;
    Vector3 place = GetTransform()->WorldToLocal().Point(ray.At(distance));
    constexpr float radius = 1.4f, growth = 0.12f;
    dencityField->Cells().AccessCells({{place.x, place.z}, radius}, [&](int cell, Vector2, float squared) {
        float more = growth * (1 - squared / (radius * radius));
        dencityField->SetDencity(cell, std::min(dencityField->GetDencity(cell) + more, 1.f));
    });
    Show();
}

void TestDencityField::Show() {
    rawImage->SetTexture(dencityField->CreateGrayScale());
    gene->GeneratePolygon({{0, 0}, dencityField->Cells().CellNum()});
    std::vector<Vector3> places;
    for (int i = 0; i < gene->result_vertex_count(); i++) {
        Vector3 vertex = gene->result_vertex(i);
        places.push_back({vertex.x, (vertex.z - thin) * height, vertex.y});
    }
    std::vector<int> corners;
    for (int i = 0; i < gene->result_triangle_count(); i++) {
        auto [a, b, c] = gene->result_triangle(i);
        corners.insert(corners.end(), {a, b, c});
    }
    mesh->Clear();
    mesh->Set(VertexAttribute::Position, places);
    mesh->SetTriangles(corners);
    mesh->RecalculateNormals();
}
