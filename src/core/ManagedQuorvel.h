#pragma once

#include <unordered_map>

#include "core/SingletonUtil.h"
#include "core/VantorObjectHashSet.h"
#include "engine/scene/Component.h"

namespace Zelk {

/// 0 to the limit.
double DrawBelow(double limit);

/// Base of components that can be found by a key, from their creation until their destruction. They stand in
/// the registry of their kind:
///
///     class Chime : public ManagedQuorvel<std::string, Chime, ChimeManager> { ... };
///     class ChimeManager : public ManagedQuorvelManager<std::string, Chime, ChimeManager> { ... };
///
///     ChimeManager::Instance()->WeightedRandomChoice("station")->Play();
///
/// Who overrides OnCreate or OnDestroy calls these here, too.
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

    /// None when there is none.
    Ref<Entity> Get(const KeyT& key) const {
        for (const Ref<Entity>& entity : GetValues(key)) return entity;
        return nullptr;
    }
    const ValueSet& GetValues(const KeyT& key) const {
        static const ValueSet none;
        auto found = values.find(key);
        return found == values.end() ? none : found->second;
    }
    /// None when there is none. Otherwise each as often as its part of all priorities says.
    Ref<Entity> WeightedRandomChoice(const KeyT& key) const;

    // All of them, whatever their key.
    auto begin() const { return allValues.begin(); }
    auto end() const { return allValues.end(); }

protected:
    ManagedQuorvelManager() = default;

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

template <class KeyT, class Entity, class Manager>
Ref<Entity> ManagedQuorvelManager<KeyT, Entity, Manager>::WeightedRandomChoice(const KeyT& key) const {
    double sum = 0;
    for (const Ref<Entity>& entity : GetValues(key)) sum += entity->Priority();
    double left = DrawBelow(sum);
    Ref<Entity> chosen;
    for (const Ref<Entity>& entity : GetValues(key)) {
        chosen = entity;
        left -= entity->Priority();
        if (left <= 0) break;
    }
    return chosen;
}

}  // namespace Zelk
