#include "zelk/json_datamap/maps/DynamicDataMap.h"

#include <unordered_set>

#include "engine/base/FirstError.h"
#include "zelk/json_datamap/maps/DataMap.h"
#include "zelk/json_datamap/nodes/Constants.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

/// All maps that are asked for a key, in their order, until the function answers true.
void ForEachMap(const Ref<SceneObject>& target, const Function<bool(IDataMap&)>& visit) {
    if (target)
        for (const Ref<SceneObject>& object : AncestorsWithSelfListPool(target))
            for (const Ref<IDataMap>& map : GetComponentsListPool<IDataMap>(object))
                if (map && visit(*map)) return;
    for (const Ref<SceneDataMap>& map : FindObjectsOfTypeListPool<SceneDataMap>())
        if (map && visit(*map)) return;
}

}  // namespace

const Type<DataMapKey> DataMapKey::type{"Zelk::DataMapKey",
                                        {{"category", &DataMapKey::category}, {"name", &DataMapKey::name}}};

const Type<DynamicDataMap> DynamicDataMap::type{
    "Zelk::DynamicDataMap", Component::type, {{"category", &DynamicDataMap::category}}};

DynamicDataMap::DynamicDataMap() {
    // Also on an object that has never been active, whose components are not told of its end.
    GetLifetime().OnEnd([this] { Dispose(); });
}

void DynamicDataMap::Dispose() {
    registered.Clear();
    observed.clear();
}

DataMapValue DynamicDataMap::Find(const Ref<SceneObject>& target, const DataMapKey& key) {
    DataMapValue found;
    ForEachMap(target, [&](IDataMap& map) {
        found.value = map.Get(key);
        if (found.value) found.target = map.GetGameObject();
        return found.value != nullptr;
    });
    return found;
}

Observable<AnyValue> DynamicDataMap::OnValue(const Ref<SceneObject>& target, const DataMapKey& key) {
    Ref<DynamicDataMap> map = Require(target, key.category);
    std::shared_ptr<SubjectItem>& entry = map->observed[key.name];
    if (!entry) {
        entry = std::make_shared<SubjectItem>();
        entry->subject.Push({});
    }
    std::shared_ptr<SubjectItem> item = entry;
    if (!item->subscribed) map->Bind(item, key);
    return item->subject;
}

void DynamicDataMap::Bind(const std::shared_ptr<SubjectItem>& item, const DataMapKey& key) const {
    item->subscribed.reset();
    int binding = ++item->bindings;
    DataMapValue found = Find(GetSceneObject(), key);
    Subscription subscription = found.OnChanged()
                                    .Prepend(found)
                                    .Map([](const DataMapValue& changed) { return changed.GetValue(); })
                                    .Subscribe([weak = std::weak_ptr(item)](const AnyValue& value) {
                                        if (auto present = weak.lock()) present->subject.Push(value);
                                    });
    // A subscriber that heard the value may have caused a newer binding.
    if (binding == item->bindings) item->subscribed = std::move(subscription);
}

void DynamicDataMap::OnDataReset(const Ref<SceneObject>& target, const DataMapKey& key) {
    if (!target) return;
    FirstError errors;
    // Also what is hidden: it shall be right when it appears.
    for (const Ref<DynamicDataMap>& map : GetComponentsInChildrenListPool<DynamicDataMap>(target, true)) {
        if (!map || map->category != key.category) continue;
        auto found = map->observed.find(key.name);
        if (found == map->observed.end()) continue;
        errors.Try([&, item = found->second] { map->Bind(item, key); });
    }
    errors.Rethrow();
}

Ref<DynamicDataMap> DynamicDataMap::Require(const Ref<SceneObject>& object, const std::string& category) {
    for (const Ref<DynamicDataMap>& map : GetComponentsListPool<DynamicDataMap>(object))
        if (map->category == category) return map;
    Ref<DynamicDataMap> added = object->AddComponent<DynamicDataMap>();
    added->category = category;
    return added;
}

void DynamicDataMap::InjectProperties(const Ref<SceneObject>& object, const std::string& category,
                                      const TypeInfo& type, const void* source) {
    Ref<DynamicDataMap> map = Require(object, category);
    for (const Member* member : type.AllMembers())
        if (!member->IsMethod()) map->Register(member->Name(), AnyValue::Create(*member, source));
}

std::vector<DataMapKey> DynamicDataMap::CollectKeys(const Ref<SceneObject>& target) {
    std::vector<DataMapKey> keys;
    std::unordered_set<DataMapKey> known;
    ForEachMap(target, [&](IDataMap& map) {
        for (DataMapKey& key : map.CollectKeys())
            if (known.insert(key).second) keys.push_back(std::move(key));
        return false;
    });
    return keys;
}

IDataMap::Node DynamicDataMap::TryGetValue(const std::string& name) { return registered[name]; }

std::vector<DataMapKey> DynamicDataMap::KeysOf(const Map& map) const {
    std::vector<DataMapKey> keys;
    for (const std::string& name : map.Keys()) keys.push_back({category, name});
    return keys;
}

std::vector<DataMapKey> DynamicDataMap::CollectKeys() const { return KeysOf(registered); }

std::vector<std::pair<std::string, IDataMap::Node>> DynamicDataMap::GetValues() const {
    std::vector<std::pair<std::string, Node>> values;
    for (const auto& [name, node] : registered) values.emplace_back(name, node);
    return values;
}

void DynamicDataMap::Register(const std::string& name, AnyValue value) {
    registered.Add(name, std::make_shared<Flags::Value>(std::move(value)));
    OnDataReset(GetSceneObject(), {category, name});
}

void DynamicDataMap::Unregister(const std::string& name) {
    registered.RemoveStable(name);
    OnDataReset(GetSceneObject(), {category, name});
}

}  // namespace Zelk
