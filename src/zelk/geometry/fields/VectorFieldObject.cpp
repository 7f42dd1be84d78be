/*
 * Builds one mesh with a separate line for each grid point and gives it to a renderer, whose
 * material draws the lines from a flow texture. Create has to run before SetFlowTexture, because
 * it makes the material that takes the texture.
 */
#include "zelk/geometry/fields/VectorFieldObject.h"

#include <numeric>

#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<VectorFieldObject> VectorFieldObject::type{"Zelk::VectorFieldObject", Component::type};

void VectorFieldObject::Create(Vector2 center, float scale, int width, int height) {
    // Both ends are at the same place: the shader moves the one that is in front.
    std::vector<Vector3> ends;
    std::vector<Vector2> places;
    for (int i = 0; i <= height; i++)
        for (int k = 0; k <= width; k++)
            for (float end : {-1.f, 1.f}) {
                // With width 4, k runs from 0 to 4, so five lines stand at 0, 0.25, 0.5, 0.75 and
                // 1. Both counts have to be above zero, since they divide here.
                Vector2 place{float(k) / float(width), float(i) / float(height)};
                Vector2 at = center + (place - Vector2{0.5f, 0.5f}) * scale;
                ends.push_back({at.x, at.y, end});
                places.push_back(place);
            }
    // Lines takes its indices in pairs, and both ends of a line were pushed one after the other,
    // so counting up is enough.
    std::vector<int> indices(ends.size());
    std::iota(indices.begin(), indices.end(), 0);
    Ref<Mesh> mesh = New<Mesh>("Vectors");
    mesh->Set(VertexAttribute::Position, ends);
    mesh->Set(VertexAttribute::Uv0, places);
    mesh->SetIndices(indices, Topology::Lines);

    mat = New<Material>(Shader::TryFind("Hidden/Flow/VectorView"));
    Ref<MeshRenderer> renderer = GetSceneObject()->AddComponent<MeshRenderer>();
    renderer->SetMesh(mesh);
    renderer->SetSharedMaterials({mat});
}

void VectorFieldObject::SetFlowTexture(const Ref<Texture>& texture) { mat->SetMainTexture(texture); }

}  // namespace Zelk
