#include "zelk/json_datamap/maps/DataMap.h"

#include <set>

#include "engine/base/FirstError.h"
#include "engine/base/Log.h"
#include "zelk/save_data/records/SaveDataManager.h"

namespace Zelk {

const Type<DataMap> DataMap::type{
    "Zelk::DataMap", DynamicDataMap::type, {{"saveGroup", &DataMap::saveGroup}, {"data", &DataMap::data}}};
const Type<SceneDataMap> SceneDataMap::type{"Zelk::SceneDataMap", DataMap::type};

void DataMap::Init() {
    if (saveGroup.empty() || initialData) return;
    known = MakeSaveMap();
    initialData = known;
    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    if (!manager) return;
    manager->OnSave().Subscribe(this, [this](SaveDataManager::Importance request) {
        if (request <= SaveDataManager::Importance::Medium) Save();
    });
    manager->OnReload().Subscribe(this, [this](const std::string& nameSpace) {
        if (nameSpace == saveGroup) LoadSaved();
    });
    // Without a record, what code has registered before stays.
    if (manager->HasData({saveGroup, Category()})) LoadSaved();
}

void DataMap::LoadSaved() {
    Assign(ReadRecord());
    known = MakeSaveMap();
}

DataMap::SaveMap DataMap::ReadRecord() const {
    SaveMap saved;
    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    try {
        SaveRawData record = manager->GetData({saveGroup, Category()});
        if (!record.IsEmpty()) record.DeserializeFromJsonOverwrite(saved);
    } catch (...) {
        Log::Exception(std::current_exception(), "Loading the data map " + saveGroup + "/" + Category());
        manager->ErrorData({saveGroup, Category()});
    }
    return saved;
}

void DataMap::Load(const SaveRawData& record) {
    Init();
    SaveMap saved;
    if (!record.IsEmpty()) record.DeserializeFromJsonOverwrite(saved);
    Assign(saved);
}

void DataMap::Assign(const SaveMap& saved) {
    std::vector<std::string> forgotten = registered.Keys();
    std::set<std::string> changed(forgotten.begin(), forgotten.end());
    registered.Clear();
    FirstError errors;
    auto assign = [&](const SaveMap& texts) {
        for (const auto& [name, text] : texts) {
            DataMapValue node{GetSceneObject(), data[name]};
            if (!node.IsPersistent()) continue;
            errors.Try([&] { node.Deserialize(text); });
            changed.insert(name);
        }
    };
    if (initialData) assign(*initialData);
    assign(saved);
    for (const std::string& name : changed)
        errors.Try([&] { OnDataReset(GetSceneObject(), {Category(), name}); });
    errors.Rethrow();
}

void DataMap::Save() {
    Init();
    // Scenes may go after the managers, and shall not bring this one back.
    Ref<SaveDataManager> manager = SingletonUtil::TryGet<SaveDataManager>();
    if (saveGroup.empty() || !manager) return;
    SaveMap record = ReadRecord(), present = MakeSaveMap();
    bool isUnchanged = true;
    for (const auto& [name, text] : present) {
        bool isSame = known.Get(name) == text;
        isUnchanged = isUnchanged && isSame;
        // What only another map of the same name has changed, or knows, stays as it is there.
        if (!isSame || !record.ContainsKey(name)) record.Add(name, text);
    }
    SaveRawData data = SaveRawData::SerializeToJson(record);
    manager->SetData({saveGroup, Category()}, data.AsUnchanged(isUnchanged), 0);
    known = std::move(present);
}

DataMap::SaveMap DataMap::MakeSaveMap() const {
    SaveMap saved;
    for (const auto& [name, node] : data)
        if (DataMapValue value{nullptr, node}; value.IsPersistent()) saved.Add(name, value.Serialize());
    return saved;
}

void DataMap::Dispose() {
    // A scene that goes takes the last changes with it. What was never initialised still has the first
    // values.
    if (initialData) Log::Guard("Saving the data map " + saveGroup + "/" + Category(), [this] { Save(); });
    for (const auto& [name, node] : data)
        if (node) node->Dispose();
    data.Clear();
    DynamicDataMap::Dispose();
}

IDataMap::Node DataMap::TryGetValue(const std::string& name) {
    Init();
    Node present = DynamicDataMap::TryGetValue(name);
    return present ? present : data.Get(name);
}

std::vector<DataMapKey> DataMap::CollectKeys() const {
    std::vector<DataMapKey> keys = DynamicDataMap::CollectKeys();
    for (DataMapKey& key : KeysOf(data)) keys.push_back(std::move(key));
    return keys;
}

std::vector<std::pair<std::string, IDataMap::Node>> DataMap::GetValues() const {
    std::vector<std::pair<std::string, Node>> values = DynamicDataMap::GetValues();
    for (const auto& [name, node] : data)
        if (!registered.ContainsKey(name)) values.emplace_back(name, node);
    return values;
}

}  // namespace Zelk
