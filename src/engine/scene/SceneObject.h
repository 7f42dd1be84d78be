#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

namespace Engine {

/// A named thing in a scene: a place in the hierarchy (its Transform) and components that make it do
/// something. Belongs to its scene, and dies with it, unless it was made to persist.
///
/// Everything here runs on the main thread, and callbacks run inside the calls that cause them.
class SceneObject final : public Object {
public:
    static const Type<SceneObject> type;

    /// In the active scene, or below the parent with a neutral local pose.
    static Ref<SceneObject> Create(std::string_view name, const Ref<Transform>& parent = nullptr);
    /// With a RectTransform in place of the Transform.
    static Ref<SceneObject> CreateRect(std::string_view name, const Ref<Transform>& parent = nullptr);

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    std::string NameInLog() const override { return "'" + name + "'"; }
    const std::string& Tag() const { return tag; }
    void SetTag(std::string_view newTag) { tag = newTag; }
    /// 0 to 31; see Layers.
    int Layer() const { return layer; }
    void SetLayer(int newLayer) { layer = newLayer; }
    void SetLayerRecursively(int newLayer);

    const Ref<Transform>& GetTransform() const { return transform; }
    /// Puts a RectTransform in the place of a plain Transform, to which all references end.
    void RequireRect();
    Ref<Scene> GetScene() const;
    /// Moves the object to the root, where it outlives changes of scene.
    void Persist();

    /// The object's own switch.
    bool IsActive() const { return isActive; }
    /// It and all above it are active.
    bool IsActiveInHierarchy() const { return isActiveInHierarchy; }
    void SetActive(bool active);

    /// Adds what the class needs, too. Null, with a line in the log, when it may stand here only once.
    template <class T>
    Ref<T> AddComponent() {
        return Ref<T>(static_cast<T*>(AddComponent(TypeOf<T>()).Get()));
    }
    Ref<Component> AddComponent(const TypeInfo& componentType);

    /// The first component of the class, a class derived from it, or with that interface.
    template <class T>
    Ref<T> TryGetComponent() const;
    /// Throws when there is none.
    template <class T>
    T& GetComponent() const;
    Ref<Component> TryGetComponent(const TypeInfo& componentType) const;

    /// All of them, in order. The function may add others, but the next one is passed over when it destroys
    /// one.
    template <class T, class Function>
    void ForEachComponent(Function function) const;
    /// On this object first, then below it, depth first. To destroy some of them, loop over
    /// GetComponentsInChildren.
    template <class T, class Function>
    void ForEachComponentInChildren(Function function, bool includeInactive = false) const;
    template <class T>
    Ref<T> TryGetComponentInChildren(bool includeInactive = false) const;
    /// On this object first, then above it.
    template <class T>
    Ref<T> TryGetComponentInParents(bool includeInactive = false) const;
    template <class T>
    std::vector<Ref<T>> GetComponentsInChildren(bool includeInactive = false) const;

    const std::vector<Ref<Component>>& Components() const { return components; }

private:
    friend class Component;
    friend class Scene;
    friend class Transform;
    friend struct ObjectCopier;
    friend Ref<SceneObject> Instantiate(const Ref<SceneObject>&, const Ref<Transform>&, bool);
    friend Ref<SceneObject> Instantiate(const Ref<SceneObject>&, Vector3, Quaternion, const Ref<Transform>&);

    SceneObject(std::string_view name, const TypeInfo& transformType);
    /// Below the parent, or at the root of the active scene.
    static Ref<SceneObject> Place(Ref<SceneObject> object, const Ref<Transform>& parent, bool keepWorldPose);
    void OnEnd() override;
    /// Tells components and children what the switches now say.
    void SettleActivity();
    void Adopt(Component& component);
    void Forget(const Component& component);

    std::string name;
    std::string tag;
    int layer = 0;
    bool isActive = true;
    bool isActiveInHierarchy = false;
    bool isEnding = false;
    Ref<Transform> transform;
    std::vector<Ref<Component>> components;  // The transform first.
    Scene* scene = nullptr;                  // For roots.
};

}  // namespace Engine

#include "engine/scene/detail/SceneObjectSearch.h"
