#pragma once

#include <map>
#include <vector>

#include "engine/scene/Component.h"
#include "zelk/json_datamap/maps/DataMapKey.h"
#include "zelk/json_datamap/maps/IDataMapValue.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// Flags and variables of one category, held by a scene object.
class IDataMap {
public:
    using Node = std::shared_ptr<IDataMapReadableValue>;

    virtual ~IDataMap() = default;
    virtual const std::string& Category() const = 0;
    virtual const Ref<SceneObject>& GetGameObject() const = 0;
    /// Null when there is no such name.
    virtual Node TryGetValue(const std::string& name) = 0;
    /// Null also for a key of another category.
    Node Get(const DataMapKey& key) { return key.category == Category() ? TryGetValue(key.name) : nullptr; }

    virtual std::vector<DataMapKey> CollectKeys() const = 0;
    /// Each name once, with what TryGetValue gives for it.
    virtual std::vector<std::pair<std::string, Node>> GetValues() const = 0;
};

/// What code says about an object and everything below it:
///
///     DynamicDataMap::Require(train, "Train")->Register("name", "Hayabusa");
///     DynamicDataMap::OnValue(label, {"Train", "name"}).Subscribe(this, [this](const AnyValue& name) { ...
///     });
///
/// A key is looked up on the object itself, then on each of those above it, and last in the SceneDataMaps of
/// all scenes. Main thread only.
class DynamicDataMap : public Component, public IDataMap {
public:
    static const Type<DynamicDataMap> type;
    DynamicDataMap();

    /// As seen from the target; without one, only SceneDataMaps count. Nothing found gives an empty value.
    static DataMapValue Find(const Ref<SceneObject>& target, const DataMapKey& key);
    static AnyValue FindValue(const Ref<SceneObject>& target, const DataMapKey& key) {
        return Find(target, key).GetValue();
    }
    /// The present value, then each new one. It stays with what it found, until a map on the target or above
    /// it says something else about the key.
    static Observable<AnyValue> OnValue(const Ref<SceneObject>& target, const DataMapKey& key);
    /// The object's own map of a category, added if need be.
    static Ref<DynamicDataMap> Require(const Ref<SceneObject>& object, const std::string& category);
    /// Registers all members of a described object under their names.
    template <class T>
    static void InjectProperties(const Ref<SceneObject>& object, const std::string& category,
                                 const T& source) {
        InjectProperties(object, category, TypeOf<T>(), &source);
    }
    /// All that can be found from the target, each once.
    static std::vector<DataMapKey> CollectKeys(const Ref<SceneObject>& target);

    const std::string& Category() const override { return category; }
    const Ref<SceneObject>& GetGameObject() const override { return GetSceneObject(); }
    Node TryGetValue(const std::string& name) override;
    std::vector<DataMapKey> CollectKeys() const override;
    std::vector<std::pair<std::string, Node>> GetValues() const override;

    /// Gives a name a fixed value, which hides whatever has the same key here or farther up.
    void Register(const std::string& name, AnyValue value);
    void Unregister(const std::string& name);

protected:
    using Map = SerializableDictionary2<std::string, IDataMapReadableValue>;

    /// The object goes.
    virtual void Dispose();

    /// Those who observe the key on an object or below it look it up again.
    static void OnDataReset(const Ref<SceneObject>& target, const DataMapKey& key);
    std::vector<DataMapKey> KeysOf(const Map& map) const;

    Map registered;  // This run only.

private:
    /// What the observers of one name on this object share.
    struct SubjectItem {
        ReplaySubject<AnyValue> subject;
        std::optional<Subscription> subscribed;
        int bindings = 0;
    };

    static void InjectProperties(const Ref<SceneObject>& object, const std::string& category,
                                 const TypeInfo& type, const void* source);
    void Bind(const std::shared_ptr<SubjectItem>& item, const DataMapKey& key) const;

    std::string category;  // Saved.

    std::map<std::string, std::shared_ptr<SubjectItem>> observed;  // By name.
};

}  // namespace Zelk
