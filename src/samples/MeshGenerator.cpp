#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace {

/// A sample: the smallest mesh that code can make, a triangle with a colour at each corner. For renderers
/// that have none.
class MeshGenerator final : public Component {
public:
    static const Type<MeshGenerator> type;

private:
    void OnUpdate() override {
        auto& renderer = GetSceneObject()->GetComponent<MeshRenderer>();
        if (renderer.GetMesh()) return;
        auto mesh = New<Mesh>("Triangle");
        mesh->Set(VertexAttribute::Position, std::vector<Vector3>{{0, 1, 0}, {1, -1, 0}, {-1, -1, 0}});
        mesh->Set(VertexAttribute::Uv0, std::vector<Vector2>{{0.5f, 1}, {1, 0}, {0, 0}});
        mesh->Set(VertexAttribute::Color,
                  std::vector<Color32>{{0, 255, 0, 255}, {255, 0, 0, 255}, {0, 0, 255, 255}});
        mesh->SetTriangles(std::vector{0, 1, 2});
        mesh->RecalculateNormals();
        renderer.SetMesh(mesh);
    }
};
const Type<MeshGenerator> MeshGenerator::type{
    "MeshGenerator", Component::type, {}, {.needs = &MeshRenderer::type}};

}  // namespace
