/*
 * Delivers the engine's callbacks to components. One that has not started waits in `toStart`;
 * RunStarts marks it as started, and Add then enters it in a list for each kind of update that its
 * class overrides, grouped by execution order. Run walks one list in ascending order. Remove only
 * empties a component's places, and a later walk closes them up. LearnDefaults has to come before
 * the first started component is added, because Overrides compares with the table it stores.
 * TellPause, TellFocus and TellTouch use no lists: they look for their receivers at the time of
 * the call.
 */
#include "engine/scene/ComponentCalls.h"

#include <algorithm>
#include <cstring>
#include <map>

#include "engine/base/Log.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/Guard.h"

namespace Engine {
namespace {

constexpr int kindCount = 3;
constexpr const char* callbackNames[kindCount] = {"OnFixedUpdate", "OnUpdate", "OnLateUpdate"};

/// Components of one execution order. Who leaves while the list is walked leaves a hole.
struct Group {
    // Null marks a hole. A component keeps its index here in `slots`, so that leaving needs no
    // search.
    std::vector<Component*> members;
    int holes = 0;
};

struct List {
    // The map is sorted, which gives the ascending order, and inserting a group leaves iterators
    // and references to the others valid; Run relies on both.
    std::map<int, Group> groups;
    // How many calls of Run are under way for this kind; above 1 when a callback runs the same
    // kind again.
    int walks = 0;
};

List lists[kindCount];
// References, since a component may be gone before its turn to start.
std::vector<Ref<Component>> toStart;
void* const* defaultTable = nullptr;

}  // namespace

void ComponentCalls::LearnDefaults(const Component& component) {
    // Under this ABI the first word of an object with virtual functions points to the table of its
    // class.
    defaultTable = *reinterpret_cast<void* const* const*>(&component);
}

// A pointer to a virtual function holds its place in the table of virtual functions, so the entries of two
// classes can be compared. The layout is that of the common C++ ABI for Linux and Android.
bool ComponentCalls::Overrides(const Component& component, Kind kind) {
    constexpr void (Component::* callbacks[kindCount])() = {&Component::OnFixedUpdate, &Component::OnUpdate,
                                                            &Component::OnLateUpdate};
    // Two words: the place of the function and the adjustment of `this`. Only the first is needed
    // here.
    std::ptrdiff_t place[2];
    static_assert(sizeof place == sizeof callbacks[0]);
    std::memcpy(place, &callbacks[kind], sizeof place);
#if defined(__aarch64__) || defined(__arm__)
    // ARM keeps the mark for "virtual" in the second word, so the first is the plain byte offset:
    // 16 means entry 2 when pointers have 8 bytes.
    std::size_t entry = std::size_t(place[0]) / sizeof(void*);
#else
    // Elsewhere the first word is the offset plus 1: 17 means entry 2 when pointers have 8 bytes.
    std::size_t entry = std::size_t(place[0] - 1) / sizeof(void*);
#endif
    void* const* table = *reinterpret_cast<void* const* const*>(&component);
    return table[entry] != defaultTable[entry];
}

void ComponentCalls::Add(Component& component) {
    // RunStarts calls Add again once `isStarted` is set, and then the component reaches the lists.
    if (!component.isStarted) {
        toStart.push_back(&component);
        return;
    }
    int order = component.GetType().Order();
    for (int kind = 0; kind < kindCount; kind++) {
        if (!Overrides(component, Kind(kind))) continue;
        std::vector<Component*>& members = lists[kind].groups[order].members;
        // Taken before the push, the size is the index that the component is about to get.
        component.slots[kind] = int(members.size());
        members.push_back(&component);
    }
}

void ComponentCalls::Remove(Component& component) {
    int order = component.GetType().Order();
    for (int kind = 0; kind < kindCount; kind++) {
        // A negative slot means "not in this list", so removing twice does no harm to the count of
        // holes. An entry in `toStart` stays, and RunStarts passes over it while the component is
        // off.
        int slot = std::exchange(component.slots[kind], -1);
        if (slot < 0) continue;
        Group& group = lists[kind].groups[order];
        // Erasing here would shift the members behind it, and with them their slots and the index
        // of a walk under way.
        group.members[std::size_t(slot)] = nullptr;
        group.holes++;
    }
}

void ComponentCalls::RunStarts() {
    // Starting one may make others.
    while (!toStart.empty()) {
        std::vector<Ref<Component>> batch;
        // What OnStart adds goes to the emptied `toStart`, not to the vector being walked; the
        // outer loop fetches it as the next batch.
        batch.swap(toStart);
        // Stable, so that components of equal order start in the order they were added. Empty
        // references count as order 0 just to be comparable.
        std::ranges::stable_sort(
            batch, {}, [](const Ref<Component>& each) { return each ? each->GetType().Order() : 0; });
        for (const Ref<Component>& each : batch) {
            Component* component = each.Get();
            // A component switched off and on again before its start is queued twice; the second
            // entry ends here because `isStarted` is set.
            if (!component || !component->isOn || component->isStarted) continue;
            // Set before Add, which would otherwise queue it again. Both precede OnStart, so that
            // a component that leaves during its own start is found in the lists.
            component->isStarted = true;
            Add(*component);
            Detail::Guard(*component, "OnStart", [component] { component->OnStart(); });
        }
    }
}

void ComponentCalls::Run(Kind kind, int firstOrder, int lastOrder) {
    List& list = lists[kind];
    list.walks++;
    // Groups and members may be added meanwhile; members that come during the walk wait for the next one.
    for (auto it = list.groups.lower_bound(firstOrder); it != list.groups.end() && it->first <= lastOrder;
         ++it) {
        Group& group = it->second;
        // The count is fixed before the walk, and members are reached by index, because a callback
        // that adds one may move the vector's storage.
        std::size_t count = group.members.size();
        for (std::size_t i = 0; i < count; i++) {
            Component* component = group.members[i];
            if (!component) continue;
            // Caught for each member, so that one that throws does not keep the rest from their
            // update.
            try {
                switch (kind) {
                    case FixedUpdate:
                        component->OnFixedUpdate();
                        break;
                    case Update:
                        component->OnUpdate();
                        break;
                    case LateUpdate:
                        component->OnLateUpdate();
                        break;
                }
            } catch (...) {
                Detail::LogCallbackError(*component, callbackNames[kind]);
            }
        }
        // Only the outermost walk closes holes, as an inner one would shift members under the
        // outer index. From A, hole, C it makes A, C, and the slot of C goes from 2 to 1.
        if (group.holes > 0 && list.walks == 1) {
            std::erase(group.members, nullptr);
            group.holes = 0;
            for (std::size_t i = 0; i < group.members.size(); i++) group.members[i]->slots[kind] = int(i);
        }
    }
    list.walks--;
}

// Whether a component is there and on is asked at its turn, since an earlier callback may have
// changed it.
void ComponentCalls::TellPause(bool isPaused) {
    for (const Ref<Component>& each : Scenes::FindAll<Component>())
        if (Component* component = each.Get(); component && component->isOn)
            Detail::Guard(*component, "OnPause", [&] { component->OnPause(isPaused); });
}

void ComponentCalls::TellFocus(bool hasFocus) {
    for (const Ref<Component>& each : Scenes::FindAll<Component>())
        if (Component* component = each.Get(); component && component->isOn)
            Detail::Guard(*component, "OnFocus", [&] { component->OnFocus(hasFocus); });
}

void ComponentCalls::TellTouch(const SceneObject& object, Touch touch, const Ref<Component>& collider) {
    struct Callback {
        const char* name;
        void (Component::*function)(const Ref<Component>&);
    };
    // Indexed by Touch, so the rows must keep the order of that enum.
    constexpr Callback callbacks[] = {
        {"OnTriggerEnter", &Component::OnTriggerEnter},
        {"OnTriggerExit", &Component::OnTriggerExit},
        {"OnControllerHit", &Component::OnControllerHit},
    };
    // Callbacks may add and remove components.
    for (std::size_t i = 0; i < object.Components().size(); i++)
        if (Component* component = object.Components()[i].Get(); component && component->isOn)
            Detail::Guard(*component, callbacks[touch].name,
                          [&] { (component->*callbacks[touch].function)(collider); });
}

// Has to be called inside a catch block, because it reads the current exception.
void Detail::LogCallbackError(const Component& component, const char* callback) {
    const Ref<SceneObject>& object = component.GetSceneObject();
    std::string place = component.GetType().Name() + "." + callback;
    if (object) place += " of " + object->NameInLog();
    Log::Exception(std::current_exception(), place);
}

}  // namespace Engine
