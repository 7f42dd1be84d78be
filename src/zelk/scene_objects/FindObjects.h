#pragma once

#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

// Objects by name. A path says where to look from an object:
//
// | path                  | finds                                                                     |
// |-----------------------|---------------------------------------------------------------------------|
// | ""                    | the object itself                                                         |
// | "Icon", "/Icon"       | a child                                                                   |
// | "%BackButton"         | anything below it                                                         |
// | "%Buttons%Ok"         | an Ok somewhere below (or at) a Buttons, which is somewhere below it      |
// | "%Dialog/Content"     | a Content right below a Dialog, which is somewhere below it               |
// | "../Slider"           | a child of its parent                                                     |
// | ":EventSystem"        | a root of any scene; without an object to begin at, every path is one     |
//
// Names may also be regular expressions: see GameObjectMatcher::Name. Of several objects the first in the
// order of DescendantsListPool is taken. Before the first "/" of a path that has no "%" at its beginning
// stands exactly the name of a child, "$" and all.
//
//     Find(this, "%BackButton")->SetActive(false);
//     Find<Button>(this, "%Buttons%Ok")->Click();

/// Every object that the path leads to.
ObjectList FindAllListPool(const ObjectOrComponent& self, std::string_view path);
ObjectList FindAllListPool(std::string_view path);
/// The same in the loaded scenes of that name only; in all for an empty one.
ObjectList CollectGameObjects(std::string_view scene, std::string_view path);
/// All their components of the class.
template <class T>
auto FindAllListPool(const ObjectOrComponent& self, std::string_view path);
template <class T>
auto FindAllListPool(std::string_view path);

/// The first of them, or its component. Fails when there is no object, or it has no such component.
template <class T = SceneObject>
Ref<T> Find(const ObjectOrComponent& self, std::string_view path);
template <class T = SceneObject>
Ref<T> Find(std::string_view path);
/// The first component of the class on any of them. Fails when there is no such component.
Ref<Component> Find(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path);
// For things that were elsewhere once: the first former path that still finds something wins.
using OldPaths = std::vector<std::string>;
Ref<SceneObject> Find(const ObjectOrComponent& self, std::string_view path, const OldPaths& oldpaths);
Ref<Component> Find(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path,
                    const OldPaths& oldpaths);

// Null where Find fails because there is no such object.
Ref<SceneObject> TryFind(const ObjectOrComponent& self, std::string_view path);
Ref<SceneObject> TryFind(std::string_view path);
Ref<Component> TryFind(const ObjectOrComponent& self, const TypeInfo& type, std::string_view path);

/// The only element of a list. Fails when there are none or several:
/// `ExpectOne(FindAllListPool<Camera>(screen, "%"))`
template <class List>
auto ExpectOne(const List& list);

// Fields that are filled when they are first needed, and again when what they held was destroyed. Each
// function gives back the field.
//
//     BindRequired(this, "%Title", title)->SetText(name);

/// What the path leads to.
const Ref<SceneObject>& BindObject(const ObjectOrComponent& self, std::string_view path,
                                   Ref<SceneObject>& field);
/// The component of the only object there that has one. Fails when no object has one, or several have.
template <class T>
const Ref<T>& BindOnly(const ObjectOrComponent& self, std::string_view path, Ref<T>& field);
/// The component of the first object there, added if need be.
template <class T>
const Ref<T>& BindRequired(const ObjectOrComponent& self, std::string_view path, Ref<T>& field) {
    return field ? field : field = RequireComponent<T>(Find(self, path));
}
template <class T>
const Ref<T>& BindComponent(const ObjectOrComponent& object, Ref<T>& field) {
    return field ? field : field = object->TryGetComponent<T>();
}
template <class T>
const Ref<T>& BindRequireComponent(const ObjectOrComponent& object, Ref<T>& field) {
    return field ? field : field = RequireComponent<T>(object);
}
template <class T>
const Ref<T>& BindComponentInChildren(const ObjectOrComponent& object, Ref<T>& field,
                                      bool includeInactive = false) {
    return field ? field : field = object->TryGetComponentInChildren<T>(includeInactive);
}
template <class T>
const Ref<T>& BindComponentInParent(const ObjectOrComponent& object, Ref<T>& field,
                                    bool includeInactive = false) {
    return field ? field : field = object->TryGetComponentInParents<T>(includeInactive);
}
/// An empty list counts as filled, a null one does not.
template <class T>
const std::vector<Ref<T>>& BindComponentsInChildren(const ObjectOrComponent& object,
                                                    std::optional<std::vector<Ref<T>>>& field,
                                                    bool includeInactive = false) {
    return field ? *field : field.emplace(object->GetComponentsInChildren<T>(includeInactive));
}

namespace Detail {
[[noreturn]] void FailFind(const Ref<SceneObject>& self, std::string_view path);
[[noreturn]] void FailExpectOne(std::size_t count);

template <class T>
auto ComponentsOf(const ObjectList& objects) {
    auto list = ListPool<Ref<T>>::Rent();
    for (const Ref<SceneObject>& object : objects)
        object->ForEachComponent<T>([&](T& component) { list->push_back(&component); });
    return list;
}

template <class T>
Ref<T> Expect(const Ref<SceneObject>& found, std::string_view path) {
    if constexpr (std::is_same_v<T, SceneObject>)
        return found;
    else if (Ref<T> component = found->TryGetComponent<T>())
        return component;
    throw InvalidOperationError("Bad ExpectComponent. " + std::string(path));
}
}  // namespace Detail

template <class T>
auto FindAllListPool(const ObjectOrComponent& self, std::string_view path) {
    return Detail::ComponentsOf<T>(FindAllListPool(self, path));
}

template <class T>
auto FindAllListPool(std::string_view path) {
    return Detail::ComponentsOf<T>(FindAllListPool(path));
}

template <class T>
Ref<T> Find(const ObjectOrComponent& self, std::string_view path) {
    if (Ref<SceneObject> found = TryFind(self, path)) return Detail::Expect<T>(found, path);
    Detail::FailFind(self, path);
}

template <class T>
Ref<T> Find(std::string_view path) {
    if (Ref<SceneObject> found = TryFind(path)) return Detail::Expect<T>(found, path);
    Detail::FailFind(nullptr, path);
}

template <class List>
auto ExpectOne(const List& list) {
    auto first = std::begin(list);
    if (auto count = std::distance(first, std::end(list)); count != 1)
        Detail::FailExpectOne(std::size_t(count));
    return *first;
}

template <class T>
const Ref<T>& BindOnly(const ObjectOrComponent& self, std::string_view path, Ref<T>& field) {
    if (field) return field;
    auto found = ListPool<Ref<T>>::Rent();
    for (const Ref<SceneObject>& object : FindAllListPool(self, path))
        if (Ref<T> component = object->TryGetComponent<T>()) found->push_back(component);
    return field = ExpectOne(found);
}

}  // namespace Zelk
