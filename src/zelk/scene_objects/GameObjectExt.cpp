/*
 * Looks up and adds components, and walks the tree of scene objects through their transforms. The
 * walks copy what they meet into rented lists, so callers may change the tree while they go
 * through the result. Descendants and ancestors have one helper each, which goes on filling a list
 * that its caller has started, empty or with the object itself. The switches at the end run over
 * component lists that the header's templates gather.
 */
#include "zelk/scene_objects/GameObjectExt.h"

#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Kept.h"
#include "engine/physics/Collider.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/scene_objects/detail/Hierarchy.h"

namespace Zelk {

// A type without a TypeInfo has no name to show, so the message ends in "of an interface" instead.
void Detail::FailComponent(std::string_view text, const std::type_info& wanted) {
    const TypeInfo* type = TypeInfo::TryFind(wanted);
    throw InvalidOperationError(std::string(text) + (type ? type->Name() : "of an interface"));
}

// Looks before it adds, so a component that is already there is used again. A type that cannot be
// created skips AddComponent and ends in the same error as a failed add.
Ref<Component> RequireComponent(const ObjectOrComponent& object, const TypeInfo& type) {
    Ref<Component> component = object->TryGetComponent(type);
    if (!component && type.CanCreate()) component = object->AddComponent(type);
    if (!component) throw InvalidOperationError("Bad AddComponent " + type.Name());
    return component;
}

Ref<Component> ExpectComponent(const ObjectOrComponent& object, const TypeInfo& type) {
    if (Ref<Component> component = object->TryGetComponent(type)) return component;
    throw InvalidOperationError("Bad ExpectComponent");
}

ListPool<Ref<Component>>::Handle GetComponentsListPool(const ObjectOrComponent& object,
                                                       const TypeInfo& type) {
    auto list = ToListPool(object->Components());
    std::erase_if(*list, [&](const Ref<Component>& component) { return !component->GetType().Is(type); });
    return list;
}

// Passes null on, which is how Parent answers null for a root and Child for a name that is not
// found.
static Ref<SceneObject> ObjectOf(const Ref<Transform>& transform) {
    return transform ? transform->GetSceneObject() : nullptr;
}

Ref<SceneObject> Parent(const ObjectOrComponent& object) {
    return object ? ObjectOf(object->GetTransform()->Parent()) : nullptr;
}

Ref<SceneObject> Child(const ObjectOrComponent& object, std::string_view name) {
    return object ? ObjectOf(object->GetTransform()->TryFindChild(name)) : nullptr;
}

Ref<SceneObject> Child(const ObjectOrComponent& object, int index) {
    return object ? ObjectOf(object->GetTransform()->Child(index)) : nullptr;
}

Ref<SceneObject> RequireChild(const ObjectOrComponent& object, std::string_view name) {
    Ref<SceneObject> child = Child(object, name);
    return child ? child : AddChild(object, name);
}

Ref<SceneObject> AddChild(const ObjectOrComponent& object, std::string_view name) {
    return SceneObject::Create(name, object->GetTransform());
}

Ref<SceneObject> AddChild(const ObjectOrComponent& object, const Ref<SceneObject>& child) {
    child->GetTransform()->SetParent(object->GetTransform());
    // Comes after SetParent: whatever local pose the move leaves is overwritten, so the child sits
    // exactly on its new parent.
    SetLocalIdentity(child->GetTransform());
    return child;
}

Ref<SceneObject> AddChild(const ObjectOrComponent& object, const Ref<SceneObject>& child,
                          std::string_view name) {
    child->SetName(name);
    return AddChild(object, child);
}

void DestroyChildren(const ObjectOrComponent& object, const ObjectTest& test) {
    // Goes through a copy of the child list, so a test that moves children does not upset the
    // loop.
    for (const Ref<SceneObject>& child : ChildrenListPool(object))
        if (!test || test(child)) Destroy(child);
}

int GetChildCount(const ObjectOrComponent& object, const ObjectTest& test) {
    // An empty test cannot be called, so this case must leave before count_if; it also needs no
    // list.
    if (!test) return object->GetTransform()->ChildCount();
    return int(std::ranges::count_if(ChildrenListPool(object), test));
}

ObjectList ChildrenListPool(const ObjectOrComponent& object) {
    ObjectList list = ListPool<Ref<SceneObject>>::Rent();
    for (const Transform* child : object->GetTransform()->Children())
        list->push_back(child->GetSceneObject());
    return list;
}

// Takes the list over and hands the same one back, so AllObjectsListPool can run one list through
// it for root after root.
static ObjectList WithDescendants(ObjectList list, const Ref<SceneObject>& object) {
    Detail::ForEachBelow(*object->GetTransform(), [&](const Transform& each) {
        list->push_back(each.GetSceneObject());
        return false;
    });
    return list;
}

ObjectList DescendantsListPool(const ObjectOrComponent& object) {
    return WithDescendants(ListPool<Ref<SceneObject>>::Rent(), object);
}

ObjectList DescendantsWithSelfListPool(const ObjectOrComponent& object) {
    return WithDescendants(Detail::ListOf(object), object);
}

static ObjectList WithAncestors(ObjectList list, const Ref<SceneObject>& object) {
    // For a Door in a Wagon in a Train this adds Wagon, then Train; Parent of Train is null and
    // ends the loop.
    for (Ref<SceneObject> at = Parent(object); at; at = Parent(at)) list->push_back(at);
    return list;
}

ObjectList AncestorsListPool(const ObjectOrComponent& object) {
    return WithAncestors(ListPool<Ref<SceneObject>>::Rent(), object);
}

ObjectList AncestorsWithSelfListPool(const ObjectOrComponent& object) {
    return WithAncestors(Detail::ListOf(object), object);
}

ObjectList RootObjectsListPool(std::string_view scene) {
    ObjectList list = ListPool<Ref<SceneObject>>::Rent();
    auto add = [&](const Scene& from) {
        std::vector<Ref<SceneObject>> roots = from.Roots();
        list->insert(list->end(), roots.begin(), roots.end());
    };
    for (const Ref<Scene>& loaded : Scenes::Loaded())
        if (scene.empty() || loaded->Name() == scene) add(*loaded);
    if (scene.empty()) add(*Scenes::Persistent());
    return list;
}

ObjectList AllObjectsListPool(std::string_view scene) {
    ObjectList list = ListPool<Ref<SceneObject>>::Rent();
    for (const Ref<SceneObject>& root : RootObjectsListPool(scene)) {
        list->push_back(root);
        list = WithDescendants(std::move(list), root);
    }
    return list;
}

template <class T>
static void SetEnabledInChildren(const ObjectOrComponent& object, bool enable) {
    // Inactive objects are passed over and keep their old setting, also when they become active
    // later.
    for (const Ref<T>& component : GetComponentsInChildrenListPool<T>(object)) component->SetEnabled(enable);
}

void SetMeshRendererEnabled(const ObjectOrComponent& object, bool enable) {
    SetEnabledInChildren<MeshRenderer>(object, enable);
}

void SetColliderEnabled(const ObjectOrComponent& object, bool enable) {
    SetEnabledInChildren<Collider>(object, enable);
}

void SetLOD(const ObjectOrComponent& object, int level) {
    for (const Ref<MeshRenderer>& renderer : GetComponentsInChildrenListPool<MeshRenderer>(object))
        renderer->forcedLevel = level;
    for (const Ref<DetailGroup>& group : GetComponentsInChildrenListPool<DetailGroup>(object))
        group->forcedLevel = level;
}

void SetReflectionProbe(const ObjectOrComponent& object, bool enable) {
    // Shared by all calls, so that objects without reflections can use one cube map.
    static Kept<Cubemap> plain;
    Ref<Cubemap> mirrored;
    // With enable true the reference stays null, and that null is set as _Reflection in place of
    // the white map.
    if (!enable)
        mirrored = plain.Require([] {
            Image white(1, 1);
            white.SetPixel(0, 0, {255, 255, 255});
            // Six faces of a single white pixel: every direction gives the same colour, so more
            // pixels would add nothing.
            return New<Cubemap>(std::array{white, white, white, white, white, white});
        });
    for (const Ref<MeshRenderer>& renderer : GetComponentsInChildrenListPool<MeshRenderer>(object))
        renderer->Properties().SetTexture("_Reflection", mirrored);
}

}  // namespace Zelk
