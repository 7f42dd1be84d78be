#pragma once

#include <vector>

#include "zelk/core/collections/VantorObjectDictionary.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

/// Switches components off for a while. Use BehaviourDisablerList, which switches them on again by itself.
class BehaviourDisabler final : public Object {
public:
    static const Type<BehaviourDisabler> type;
    static const Ref<BehaviourDisabler>& Instance();

    /// False for what somebody else has switched off: that stays as it is, and needs no Remove.
    bool Add(const Ref<Component>& behaviour);
    /// Switches it on when there was a Remove for each Add.
    void Remove(const Ref<Component>& behaviour);

private:
    static constexpr int many = 1000;

    VantorObjectDictionary<Component, int> behaviours;
    int nextTidying = many;  // When there are more than that.
};

/// Components that are off for as long as this exists:
///
///     controls = BehaviourDisablerList::GetComponentsInChildren<Selectable>(panel);
class BehaviourDisablerList {
public:
    BehaviourDisablerList() = default;
    BehaviourDisablerList(BehaviourDisablerList&&) = default;
    BehaviourDisablerList& operator=(BehaviourDisablerList&& other) noexcept {
        std::swap(behaviours, other.behaviours);
        return *this;
    }
    ~BehaviourDisablerList() { Dispose(); }

    /// Those on the object and on all active ones below it.
    template <class T>
    static BehaviourDisablerList GetComponentsInChildren(const ObjectOrComponent& object) {
        return Of(object->GetComponentsInChildren<T>());
    }
    template <class T>
    static BehaviourDisablerList GetComponentsInScene() {
        return Of(Scenes::FindAll<T>());
    }

    void Add(const Ref<Component>& behaviour);
    /// Switches all of them on again.
    void Dispose();

private:
    template <class T>
    static BehaviourDisablerList Of(const std::vector<Ref<T>>& found) {
        BehaviourDisablerList list;
        for (const Ref<T>& each : found) list.Add(each);
        return list;
    }

    std::vector<Ref<Component>> behaviours;
};

}  // namespace Zelk
