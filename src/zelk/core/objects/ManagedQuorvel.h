#pragma once

#include <unordered_map>

#include "engine/scene/Component.h"
#include "engine/scene/Scene.h"
#include "zelk/core/collections/VantorObjectHashSet.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Base of components that can be found by a key, from their creation until their destruction. They stand in
/// the registry of their kind:
///
///     class Chime : public ManagedQuorvel<std::string, Chime, ChimeManager> { ... };
///     class ChimeManager : public ManagedQuorvelManager<std::string, Chime, ChimeManager> { ... };
///
///     ChimeManager::Instance()->WeightedRandomChoice("station")->Play();
///
/// A class that overrides OnCreate or OnDestroy calls these ones, too.
template <class KeyT, class Entity, class Manager>
class ManagedQuorvel : public Component {
public:
    static const Type<ManagedQuorvel> type;

    const KeyT& Key() const { return key; }
    void SetKey(KeyT newKey) {
        Leave();
        key = std::move(newKey);
        Enter();
    }
    /// How often it is chosen, compared with others of the same key.
    double Priority() const { return priority; }

protected:
    explicit ManagedQuorvel(KeyT key = {}) : key(std::move(key)) {}
    void OnCreate() override { Enter(); }
    void OnDestroy() override { Leave(); }

private:
    void Enter() {
        if (const Ref<Manager>& manager = Manager::Instance()) manager->Add(key, static_cast<Entity*>(this));
    }
    void Leave() {
        Ref<Manager> manager = SingletonUtil::TryGet<Manager>();
        if (manager) manager->Remove(key, static_cast<Entity*>(this));
    }

    // Saved.
    KeyT key;
    double priority = 1000;
};

/// The registry of one kind of such components: a singleton.
template <class KeyT, class Entity, class Manager>
class ManagedQuorvelManager : public Component {
public:
    using ValueSet = VantorObjectHashSet<Entity>;
    static const Type<ManagedQuorvelManager> type;
    static const Ref<Manager>& Instance() { return SingletonUtil::Require<Manager>(); }

    virtual void Add(const KeyT& key, const Ref<Entity>& entity) {
        allValues.Add(entity);
        values[key].Add(entity);
    }
    virtual void Remove(const KeyT& key, const Ref<Entity>& entity) {
        allValues.Remove(entity);
        if (auto found = values.find(key); found != values.end()) found->second.Remove(entity);
    }

    /// Null when there is no component with the key.
    Ref<Entity> Get(const KeyT& key) const {
        for (const Ref<Entity>& entity : GetValues(key)) return entity;
        return nullptr;
    }
    const ValueSet& GetValues(const KeyT& key) const {
        static const ValueSet none;
        auto found = values.find(key);
        return found == values.end() ? none : found->second;
    }
    /// Null when there is no component with the key. Otherwise each is chosen as often as its share of all
    /// priorities says.
    Ref<Entity> WeightedRandomChoice(const KeyT& key) const {
        const ValueSet& set = GetValues(key);
        if (set.begin() == set.end()) return nullptr;
        return RandExt::Choose(Xor128::Instance(), set,
                               [](const Ref<Entity>& entity) { return entity->Priority(); });
    }

    /// The number of keys, those without components included. Null is no key.
    int Count() const {
        std::size_t nulls = 0;
        if constexpr (requires(const KeyT& key) { key == nullptr; }) nulls = values.count(nullptr);
        return int(values.size() - nulls);
    }

    // All components, whatever their key.
    auto begin() const { return allValues.begin(); }
    auto end() const { return allValues.end(); }

protected:
    ManagedQuorvelManager() = default;
    /// Adds all that exist, active or not: for components that do not enter by themselves.
    void Collect() {
        for (const Ref<Entity>& entity : Scenes::FindAll<Entity>(true)) Add(entity->Key(), entity);
    }

private:
    std::unordered_map<KeyT, ValueSet> values;
    ValueSet allValues;
};

template <class KeyT, class Entity, class Manager>
const Type<ManagedQuorvel<KeyT, Entity, Manager>> ManagedQuorvel<KeyT, Entity, Manager>::type{
    "Zelk::ManagedQuorvel",
    Component::type,
    {{"key", &ManagedQuorvel::key}, {"priority", &ManagedQuorvel::priority}}};

template <class KeyT, class Entity, class Manager>
const Type<ManagedQuorvelManager<KeyT, Entity, Manager>> ManagedQuorvelManager<KeyT, Entity, Manager>::type{
    "Zelk::ManagedQuorvelManager", Component::type};

}  // namespace Zelk
