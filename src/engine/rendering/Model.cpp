#include "engine/rendering/Model.h"

#include "engine/assets/Assets.h"
#include "engine/models/ModelFile.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<Model> Model::type{"Model"};

namespace {

Ref<Mesh> MakeMesh(const ModelMesh& from, const std::string& name) {
    if (from.IsEmpty()) return nullptr;
    Ref<Mesh> mesh = New<Mesh>(name);
    mesh->SetLayout(int(from.vertices.size()), ToyVertex::layout);
    mesh->SetVertexData(std::as_bytes(std::span(from.vertices)));
    if (from.vertices.size() <= 0x10000) {
        std::vector<std::uint16_t> indices(from.triangles.begin(), from.triangles.end());
        mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt16);
        mesh->SetIndexData(std::as_bytes(std::span(indices)));
    } else {
        mesh->SetIndexLayout(int(from.triangles.size()), IndexFormat::UInt32);
        mesh->SetIndexData(std::as_bytes(std::span(from.triangles)));
    }
    mesh->SetSubMesh(0, {0, int(from.triangles.size())});
    return mesh;
}

const AssetLoader loader(TypeOf<Model>(), {".glb"}, [](const AssetFile& file) -> Ref<Object> {
    ModelFile model = ModelFile::Read(file.ReadText(), file.path);
    std::vector<Model::Part> parts;
    for (const ModelNode& node : model.nodes) {
        std::string name = file.name + (node.name.empty() ? "" : "/" + node.name);
        parts.push_back({node.name, node.parent, node.position, node.rotation, node.scale,
                         MakeMesh(node.near, name), MakeMesh(node.far, name + " (far)")});
        for (const Ref<Mesh>& mesh : {parts.back().mesh, parts.back().farMesh})
            if (mesh) mesh->SetBounds(node.bounds);
    }
    return New<Model>(std::move(parts), model.bounds);
});

const SceneWord word("model", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    Ref<Model> model = Assets::TryLoad<Model>(value.AsText());
    if (!model) value.Fail("there is no model '" + value.AsText() + "'");
    model->ShowOn(object);
});

}  // namespace

void Model::ShowOn(const Ref<SceneObject>& object) const {
    std::vector<Ref<SceneObject>> objects;
    for (std::size_t i = 0; i < parts.size(); i++) {
        const Part& part = parts[i];
        // The model's body needs no object of its own.
        bool isBody = i == 0 && part.position == Vector3() && part.rotation == Quaternion() &&
                      part.scale == Vector3::One();
        Ref<SceneObject> shower = object;
        if (!isBody) {
            const Ref<SceneObject>& parent = part.parent < 0 ? object : objects[std::size_t(part.parent)];
            // One that is there already has components that belong to the part.
            Ref<Transform> present = parent->GetTransform()->TryFindChild(part.name);
            shower = present && std::ranges::find(objects, present->GetSceneObject()) == objects.end()
                         ? present->GetSceneObject()
                         : SceneObject::Create(part.name, parent->GetTransform());
            shower->SetLayer(object->Layer());
            shower->GetTransform()->SetLocalPose(part.position, part.rotation);
            shower->GetTransform()->SetLocalScale(part.scale);
        }
        objects.push_back(shower);
        if (!part.mesh) continue;
        Ref<MeshRenderer> renderer = shower->TryGetComponent<MeshRenderer>();
        if (!renderer) renderer = shower->AddComponent<MeshRenderer>();
        renderer->SetMesh(part.mesh, part.farMesh);
    }
}

}  // namespace Engine
