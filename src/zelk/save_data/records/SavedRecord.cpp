#include "zelk/save_data/records/SavedRecord.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace Zelk {
namespace {

/// A longer key leaves hardly any room for the time of a version.
constexpr std::size_t longestKey = 82;
/// So many versions are tried when the newest ones are damaged.
constexpr int triedVersions = 16;

}  // namespace

const Type<SavedRecord> SavedRecord::type{"Zelk::SavedRecord", Object::type};

void SavedRecord::Init(std::string_view key) {
    instanceKey = key;
    if (!Load()) InitializeData();
    ValidateData();
    StartData();
    hasStarted = true;
    if (changes) changes->Push();

    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    if (!manager) return;
    manager->OnReload().Subscribe(this, [this](const std::string& nameSpace) {
        if (nameSpace == SaveDataNamespace()) Reload();
    });
    manager->OnSave().Subscribe(this, [this](SaveDataManager::Importance request) { OnSave(request); });
}

void SavedRecord::OnSave(SaveDataManager::Importance request) {
    bool isAll = request == SaveDataManager::Importance::None, isChanged = saved.IsChanged();
    if (!isAll && (!isChanged || Importance() < request)) return;
    // One that fails tries again at the next request.
    Log::Guard("Saving " + GetType().Name(), [&] {
        Store(!isChanged);
        saved.Update();
    });
}

void SavedRecord::SaveChanges() {
    if (!saved.IsChanged()) return;
    Store(false);
    saved.Update();
}

std::string SavedRecord::SaveDataNamespace() const { return ReplaceAll(GetType().Namespace(), "::", "."); }

SaveDataManager::Key SavedRecord::GetSaveDataNamespaceAndKey() const {
    SaveDataManager::Key key{SaveDataNamespace(), SaveDataKey()};
    if (!instanceKey.empty()) key.key += "." + instanceKey;
    if (key.key.size() > longestKey)
        Log::Error(Format("Can't SetData({0}, {1}, {2})", key.nameSpace, key.key, key.key.size()));
    return key;
}

std::vector<SaveDataManager::Key> SavedRecord::GetFormerlyGroupAndKeys() const {
    std::vector<SaveDataManager::Key> keys = FormerlySaveDataNamespaceAndKeys();
    for (SaveDataManager::Key& key : keys)
        if (!instanceKey.empty()) key.key += "." + instanceKey;
    return keys;
}

bool SavedRecord::Load() {
    if (Load(GetSaveDataNamespaceAndKey())) return true;
    for (const SaveDataManager::Key& former : GetFormerlyGroupAndKeys())
        if (Load(former)) return true;
    return false;
}

bool SavedRecord::Load(const SaveDataManager::Key& key) {
    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    if (!manager || !manager->HasData(key)) return false;
    for (int backup = 0; backup < triedVersions; backup++)
        if (Assign(key, manager->GetData(key, backup))) return true;
    return false;
}

bool SavedRecord::Assign(const SaveDataManager::Key& key, const SaveRawData& data) {
    if (data.IsEmpty()) return false;
    try {
        BeforeFromData(data);
        return true;
    } catch (...) {
        Log::Exception(std::current_exception(), "Loading " + key.key);
    }
    SaveDataManager::Instance()->ErrorData(key);
    ResetToZero();
    return false;
}

void SavedRecord::BeforeFromData(const SaveRawData& data) {
    loadedVersion = data.Version();
    FromData(data);
}

/// Nothing shall stay of data that could only be read in part.
void SavedRecord::ResetToZero() {
    // One that is made while the record loads knows too little to stay.
    Ref<SavedRecord> present = std::exchange(zeroInstance, nullptr);
    Log::Guard("Resetting " + GetType().Name(), [this] { BeforeFromData(CreateZeroInstance()->ToData()); });
    DestroyNow(std::exchange(zeroInstance, present));
}

SaveRawData SavedRecord::ToData() { return SaveRawData::SerializeToJson(GetType(), this, Version()); }

void SavedRecord::FromData(const SaveRawData& data) { data.DeserializeFromJsonOverwrite(GetType(), this); }

void SavedRecord::SetDirty() {
    changedCounter.Inc();
    TellChange();
}

void SavedRecord::TellChange() {
    if (Importance() == SaveDataManager::Importance::High) Save();
    if (changes) changes->Push();
}

Observable<> SavedRecord::OnChanged() const {
    if (!changes) changes.emplace();
    return *changes;
}

Observable<> SavedRecord::OnDestroyAsObservable() const {
    return OnChanged().Where([] { return false; });
}

void SavedRecord::Store(bool isUnchanged) {
    Ref<SaveDataManager> manager = SaveDataManager::Instance();
    if (isPastSaveData || !manager) return;
    SaveDataManager::Key key = GetSaveDataNamespaceAndKey();
    for (const SaveDataManager::Key& former : GetFormerlyGroupAndKeys()) manager->Rename(former, key);
    manager->SetData(key, ToData().AsUnchanged(isUnchanged), HistoryMaxSize());
}

void SavedRecord::Reload() {
    if (isPastSaveData) return;
    ClearHistoryInstances();
    if (!SaveDataManager::Instance()->HasData(GetSaveDataNamespaceAndKey())) return Dispose();
    ResetToZero();
    if (!Load()) return Dispose();
    ValidateData();
    RestartData();
    if (changes) changes->Push();
}

void SavedRecord::Dispose() {
    if (std::exchange(hasStarted, false)) DisposeData();
    if (std::optional<Subject<>> ending = std::exchange(changes, std::nullopt)) ending->Complete();
    ClearHistoryInstances();
    DestroyNow(std::exchange(zeroInstance, nullptr));
    if (isPastSaveData)
        DestroyNow(this);
    else
        SingletonUtil::Delete(*this);
}

}  // namespace Zelk
