#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

namespace {

/// A sample: paints a mesh that is there already, corner by corner. For renderers whose mesh nobody else
/// shows.
class TestMesh final : public Component {
public:
    static const Type<TestMesh> type;

private:
    void OnUpdate() override {
        Ref<Mesh> mesh = GetSceneObject()->GetComponent<MeshRenderer>().GetMesh();
        if (mesh == painted) return;
        painted = mesh;
        std::vector<Color32> colors(std::size_t(mesh->VertexCount()), Color32(color));
        mesh->Set(VertexAttribute::Color, colors);
    }

    Color color = Color::Hex(0x038003);  // Saved.
    Ref<Mesh> painted;
};
const Type<TestMesh> TestMesh::type{
    "TestMesh", Component::type, {{"color", &TestMesh::color}}, {.needs = &MeshRenderer::type}};

}  // namespace
