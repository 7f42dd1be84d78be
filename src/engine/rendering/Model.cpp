/*
 * Turns model files into Model assets and puts them on scene objects. The loader reads a file into
 * a ModelFile, and Make converts its nodes into parts with meshes. The scene word "model" loads
 * such an asset and hands it to ShowOn, which lays out the parts as a tree of objects with a
 * MeshRenderer wherever there is a mesh. The renderers refer to the model's own meshes, so
 * changing one of these changes every object that shows it.
 */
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
    // Null tells ShowOn that the part is a mere place, and MeshRenderer that there is no far mesh.
    if (from.IsEmpty()) return nullptr;
    Ref<Mesh> mesh = New<Mesh>(name);
    mesh->SetLayout(int(from.vertices.size()), ToyVertex::layout);
    mesh->SetVertexData(std::as_bytes(std::span(from.vertices)));
    // 16 bits reach up to index 65,535, so exactly 65,536 vertices still fit and take half the
    // index memory. One vertex more needs 32 bits.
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

/// A box of two metres that is hard to overlook, standing on the ground.
Ref<Object> MakeStandIn() {
    constexpr Bounds bounds{{0, 1, 0}, {1, 1, 1}};
    ModelMesh box;
    for (int side = 0; side < 6; side++) {
        // Sides 0 and 1 face along x, 2 and 3 along y, 4 and 5 along z, the even ones backwards.
        // Side 3 is the top.
        int axis = side / 2;
        float front = side % 2 ? 1 : -1;
        Vector3 normal;
        normal[axis] = front;
        // Every side has four vertices of its own, since its normal differs from that of its
        // neighbours: 24 in all.
        std::uint32_t first = std::uint32_t(box.vertices.size());
        for (Vector2 corner : {Vector2{-1, -1}, Vector2{-1, 1}, Vector2{1, 1}, Vector2{1, -1}}) {
            Vector3 at = normal;
            at[(axis + 1) % 3] = corner.x;
            // Mirrors the corners between opposite sides. Without it, the triangles of one of the
            // two would run the other way round when seen from outside.
            at[(axis + 2) % 3] = corner.y * -front;
            box.vertices.push_back(
                {bounds.center + at, ToyVertex::Pack(normal), Color32(255, 0, 255), 0, 127, 0});
        }
        for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) box.triangles.push_back(first + corner);
    }
    Model::Part part;
    part.mesh = MakeMesh(box, "Broken");
    part.mesh->SetBounds(bounds);
    return New<Model>(std::vector{part}, bounds);
}

// Makes one part for each node, in the same order, so that a node's parent index holds for the
// parts as well.
Ref<Object> Make(const AssetFile& file, const ModelFile& model) {
    std::vector<Model::Part> parts;
    for (const ModelNode& node : model.nodes) {
        std::string name = file.name + (node.name.empty() ? "" : "/" + node.name);
        parts.push_back({node.name, node.parent, node.position, node.rotation, node.scale,
                         MakeMesh(node.near, name), MakeMesh(node.far, name + " (far)")});
        // Both meshes get the bounds of the whole node, whatever the far one leaves out.
        for (const Ref<Mesh>& mesh : {parts.back().mesh, parts.back().farMesh})
            if (mesh) mesh->SetBounds(node.bounds);
    }
    return New<Model>(std::move(parts), model.bounds);
}

const AssetLoader loader(TypeOf<Model>(), {"models/*.glb"},
                         [](const AssetFile& file) { return ModelFile::Read(file.ReadText(), file.path); },
                         Make, {.makeStandIn = MakeStandIn});

/// `model: house_a`, or `model: {use: board_oval, material: Ground}` for one whose parts are no usual toys.
const SceneWord word("model", [](const Ref<SceneObject>& object, const Data& value, ReadContext&) {
    const Data& name = value.IsMap() ? value.Get("use") : value;
    Ref<Model> model = Assets::TryLoad<Model>(name.AsText());
    if (!model) name.Fail("there is no model '" + name.AsText() + "'");
    const Data* wanted = value.IsMap() ? value.TryFind("material") : nullptr;
    Ref<Material> material = wanted ? Assets::TryLoad<Material>(wanted->AsText()) : nullptr;
    // Only a material that was asked for and not found is an error. Without the word it stays
    // null, and ShowOn leaves the materials alone.
    if (wanted && !material) wanted->Fail("there is no material '" + wanted->AsText() + "'");
    model->ShowOn(object, material);
});

}  // namespace

// Walks the parts in order and finds or creates an object for each. Nothing is removed: children
// that the model has no part for stay as they are, and so does a renderer on an object whose part
// has no mesh.
void Model::ShowOn(const Ref<SceneObject>& object, const Ref<Material>& material) const {
    // Entry i is the object of part i. A parent's index is smaller than its part's own, so the
    // parent is already in here when it is needed.
    std::vector<Ref<SceneObject>> objects;
    for (std::size_t i = 0; i < parts.size(); i++) {
        const Part& part = parts[i];
        // The model's body needs no object of its own.
        bool isBody = i == 0 && part.position == Vector3() && part.rotation == Quaternion() &&
                      part.scale == Vector3::One();
        // The body is shown by the object itself, whose pose and layer stay untouched.
        Ref<SceneObject> shower = object;
        if (!isBody) {
            // May refer into objects, so it must not be used after the push_back below.
            const Ref<SceneObject>& parent = part.parent < 0 ? object : objects[std::size_t(part.parent)];
            // One that is there already has components that belong to the part.
            Ref<Transform> present = parent->GetTransform()->TryFindChild(part.name);
            // An object that already stands for an earlier part is not taken again. Of two parts
            // called "Wheel" under one parent, the second finds the first one's object and gets a
            // new one instead.
            shower = present && std::ranges::find(objects, present->GetSceneObject()) == objects.end()
                         ? present->GetSceneObject()
                         : SceneObject::Create(part.name, parent->GetTransform());
            shower->SetLayer(object->Layer());
            shower->GetTransform()->SetLocalPose(part.position, part.rotation);
            shower->GetTransform()->SetLocalScale(part.scale);
        }
        // Parts without a mesh are added, too; otherwise the indices of later parents would be
        // off.
        objects.push_back(shower);
        if (!part.mesh) continue;
        Ref<MeshRenderer> renderer = shower->TryGetComponent<MeshRenderer>();
        if (!renderer) renderer = shower->AddComponent<MeshRenderer>();
        renderer->SetMesh(part.mesh, part.farMesh);
        if (material) renderer->SetSharedMaterials({material});
    }
}

}  // namespace Engine
