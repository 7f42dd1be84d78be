#pragma once

#include "zelk/core/objects/ManagedQuorvel.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

class IdManager;

/// Gives its object a key by which it is found, wherever it stands:
///
///     Id::FindId<Button>("start")->Click();
///
/// With an object, only that one and what is below it counts. Of several with one key, the first that was
/// created is taken; null when there is none.
class Id final : public ManagedQuorvel<std::string, Id, IdManager> {
public:
    static const Type<Id> type;

    template <class T = SceneObject>
    static Ref<T> FindId(const std::string& key) {
        return First(FindIdsNonAlloc<T>(key));
    }
    template <class T = SceneObject>
    static Ref<T> FindId(const ObjectOrComponent& above, const std::string& key) {
        return First(FindIdsNonAlloc<T>(above, key));
    }
    /// All of them.
    template <class T = SceneObject>
    static typename ListPool<Ref<T>>::Handle FindIdsNonAlloc(const std::string& key) {
        return Convert<T>(ObjectsWith(key, nullptr));
    }
    template <class T = SceneObject>
    static typename ListPool<Ref<T>>::Handle FindIdsNonAlloc(const ObjectOrComponent& above,
                                                             const std::string& key) {
        return Convert<T>(ObjectsWith(key, above->GetTransform().Get()));
    }

private:
    static ObjectList ObjectsWith(const std::string& key, const Transform* above);

    template <class T>
    static typename ListPool<Ref<T>>::Handle Convert(ObjectList objects) {
        if constexpr (std::is_same_v<T, SceneObject>) {
            return objects;
        } else {
            auto list = ListPool<Ref<T>>::Rent();
            for (const Ref<SceneObject>& object : objects)
                if (Ref<T> found = object->TryGetComponent<T>()) list->push_back(found);
            return list;
        }
    }
    template <class List>
    static auto First(const List& list) -> std::decay_t<decltype(list[0])> {
        return list.begin() == list.end() ? nullptr : list[0];
    }
};

class IdManager final : public ManagedQuorvelManager<std::string, Id, IdManager> {
public:
    static const Type<IdManager> type;
};

}  // namespace Zelk
