/*
 * Copies a scene object with everything below it and places the copy. ObjectCopier works in two
 * passes: CopyHierarchy makes the objects, transforms and components and notes which copy belongs
 * to which original, then CopyAllMembers fills the components and redirects references by those
 * notes. Both overloads of Instantiate set the pose on the still parentless copy where one is
 * asked for, and leave the rest to SceneObject::Place.
 */
#include "engine/scene/Instantiate.h"

#include <unordered_map>

#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"

namespace Engine {

/// Makes the whole hierarchy first, then copies the members, so that references find their copies.
struct ObjectCopier {
    // From each original object, transform and component to its copy.
    std::unordered_map<const Object*, Object*> copies;
    std::vector<std::pair<const Component*, Component*>> components;

    SceneObject& CopyHierarchy(const SceneObject& original, Transform* parent) {
        // The copy gets the same type of transform, which RectTransform::CopyPose needs for its
        // cast.
        auto* copy = new SceneObject(original.name, original.transform->GetType());
        copy->tag = original.tag;
        copy->layer = original.layer;
        copy->isActive = original.isActive;
        copy->transform->CopyPose(*original.transform);
        if (parent) {
            // The link has two ends, and both are set here. Children are copied in their order, so
            // the copy's list has the same order.
            copy->transform->parent = parent;
            parent->children.push_back(copy->transform.Get());
        }
        copies[&original] = copy;
        copies[original.transform.Get()] = copy->transform.Get();
        // Starts at 1, because the transform came with the new object and has been handled above.
        for (std::size_t i = 1; i < original.components.size(); i++) {
            const Component& component = *original.components[i];
            auto* made = static_cast<Component*>(component.GetType().CreateInstance());
            copy->Adopt(*made);
            copies[&component] = made;
            components.emplace_back(&component, made);
        }
        for (const Transform* child : original.transform->Children())
            CopyHierarchy(*child->GetSceneObject(), copy->transform.Get());
        return *copy;
    }

    void CopyAllMembers() {
        ReferenceMap toCopies = [this](const Ref<Object>& original) {
            // A reference to the original root becomes one to the copied root; a reference to
            // something outside the hierarchy, or an empty one, stays as it is.
            auto copy = copies.find(original.Get());
            return copy == copies.end() ? original : Ref<Object>(copy->second);
        };
        for (auto [original, copy] : components) CopyMembers(original->GetType(), copy, original, toCopies);
    }

    static Ref<SceneObject> Copy(const SceneObject& original) {
        ObjectCopier copier;
        Ref<SceneObject> copy = &copier.CopyHierarchy(original, nullptr);
        try {
            copier.CopyAllMembers();
        } catch (...) {
            // Copying members may throw. The half-filled hierarchy is then destroyed before the
            // error goes on to the caller.
            DestroyNow(copy);
            throw;
        }
        copy->name += "(Clone)";
        return copy;
    }
};

Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<Transform>& parent,
                             bool keepWorldPose) {
    Ref<SceneObject> copy = ObjectCopier::Copy(*original);
    if (keepWorldPose) {
        const Transform& from = *original->GetTransform();
        // Without a parent the local pose is the pose in the world, so world values can be set
        // directly, the scale too.
        copy->GetTransform()->SetPose(from.Position(), from.Rotation());
        copy->GetTransform()->SetLocalScale(from.LossyScale());
    }
    return SceneObject::Place(copy, parent, keepWorldPose);
}

Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, Vector3 position, Quaternion rotation,
                             const Ref<Transform>& parent) {
    Ref<SceneObject> copy = ObjectCopier::Copy(*original);
    copy->GetTransform()->SetPose(position, rotation);
    // True, because position and rotation are meant in the world, whatever the parent.
    return SceneObject::Place(copy, parent, true);
}

}  // namespace Engine
