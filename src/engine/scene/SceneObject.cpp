#include "engine/scene/SceneObject.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/detail/DestroyAll.h"

namespace Engine {

const Type<SceneObject> SceneObject::type{"SceneObject"};

SceneObject::SceneObject(std::string_view name, const TypeInfo& transformType) : name(name) {
    auto* made = static_cast<Transform*>(transformType.CreateInstance());
    transform = made;
    Adopt(*made);
}

Ref<SceneObject> SceneObject::Create(std::string_view name, const Ref<Transform>& parent) {
    return Place(new SceneObject(name, TypeOf<Transform>()), parent, false);
}

Ref<SceneObject> SceneObject::CreateRect(std::string_view name, const Ref<Transform>& parent) {
    return Place(new SceneObject(name, TypeOf<RectTransform>()), parent, false);
}

Ref<SceneObject> SceneObject::Place(Ref<SceneObject> object, const Ref<Transform>& parent,
                                    bool keepWorldPose) {
    object->transform->MoveTo(parent.Get(), parent ? nullptr : &Scenes::CreationPlace(), keepWorldPose);
    return object;
}

void SceneObject::RequireRect() {
    if (transform->GetType().Is(TypeOf<RectTransform>())) return;
    Ref<Transform> plain = transform;
    transform = new RectTransform;
    transform->JoinUnit(*this);
    transform->sceneObject = this;
    components.front() = transform;
    transform->TakePlaceOf(*plain);
    transform->Settle();
    DestroyNow(plain);
}

void SceneObject::SetLayerRecursively(int newLayer) {
    layer = newLayer;
    for (Transform* child : transform->Children()) child->GetSceneObject()->SetLayerRecursively(newLayer);
}

Ref<Scene> SceneObject::GetScene() const {
    return transform ? transform->Root().GetSceneObject()->scene : nullptr;
}

void SceneObject::Persist() { Scenes::Persistent()->Take(this); }

void SceneObject::SetActive(bool active) {
    bool isChanged = std::exchange(isActive, active) != active;
    SettleActivity();
    // Others may take its place.
    if (isChanged && transform && transform->parent) transform->parent->TellChildrenChanged();
}

void SceneObject::SettleActivity() {
    Ref<Transform> parent = transform->Parent();
    bool active = isActive && !isEnding &&
                  (parent ? parent->GetSceneObject()->isActiveInHierarchy : scene && scene->IsRunning());
    if (active == isActiveInHierarchy) return;
    isActiveInHierarchy = active;

    // Callbacks may switch, add, move and destroy. What has been settled answers at once when asked again, so
    // after a change the walk simply begins anew.
    for (std::size_t i = 0; i < components.size() && active == isActiveInHierarchy;) {
        Ref<Component> component = components[i];
        component->Settle();
        i = i < components.size() && components[i] == component ? i + 1 : 0;
    }
    if (active != isActiveInHierarchy || !transform) return;
    const std::vector<Transform*>& children = transform->Children();
    for (std::size_t i = 0; i < children.size() && active == isActiveInHierarchy;) {
        Transform* child = children[i];
        child->GetSceneObject()->SettleActivity();
        i = i < children.size() && children[i] == child ? i + 1 : 0;
    }
}

Ref<Component> SceneObject::AddComponent(const TypeInfo& componentType) {
    if (!Exists()) throw InvalidOperationError("AddComponent: the object is destroyed.");
    if (!componentType.Is(TypeOf<Component>()))
        throw ArgumentError("AddComponent: a " + componentType.Name() + " is no component.");
    for (const TypeInfo* each = &componentType; each; each = each->Base()) {
        if (each->IsOnePerObject() && TryGetComponent(*each)) {
            Log::Error("'" + name + "' already has a " + each->Name() + " and can take no second one.");
            return nullptr;
        }
        if (each->Needs() && !TryGetComponent(*each->Needs())) AddComponent(*each->Needs());
    }
    Ref<Component> component = static_cast<Component*>(componentType.CreateInstance());
    Adopt(*component);
    component->Settle();
    return component;
}

void SceneObject::Adopt(Component& component) {
    component.JoinUnit(*this);
    component.sceneObject = this;
    components.push_back(&component);
}

void SceneObject::Forget(const Component& component) {
    std::erase_if(components, [&](const Ref<Component>& each) { return each == &component; });
}

Ref<Component> SceneObject::TryGetComponent(const TypeInfo& componentType) const {
    for (const Ref<Component>& component : components)
        if (component->GetType().Is(componentType)) return component;
    return nullptr;
}

void SceneObject::OnEnd() {
    isEnding = true;
    SettleActivity();
    // Destroy callbacks run while the children are there, and may move them out.
    for (std::size_t i = 1; i < components.size();) {
        Ref<Component> component = components[i];
        DestroyNow(component);
        // Still there is one that is ending already, and has destroyed its object from there.
        i = i < components.size() && components[i] == component ? i + 1 : 1;
    }
    Detail::DestroyAll(transform->Children());
    transform->Leave();
    DestroyNow(transform);
}

void Detail::FailComponent(const SceneObject& object, const std::type_info& wanted) {
    const TypeInfo* described = TypeInfo::TryFind(wanted);
    throw InvalidOperationError("'" + object.Name() + "' has no " +
                                (described ? described->Name() : std::string("such component")) + ".");
}

}  // namespace Engine
