#pragma once

#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/save_data/records/SaveDataManager.h"

namespace Zelk {

/// Everything about saved records that does not depend on their class; they derive from
/// SerializableSingleton. Main thread only.
class SavedRecord : public Object, public ISingletonFinalizable {
public:
    static const Type<SavedRecord> type;

    const ChangeCounter& ChangedCounter() const { return changedCounter; }
    /// Says that the record has changed, for code that changes it without SetValue.
    void SetDirty();
    /// Assigns a value that differs, and tells the subscribers; false when the value is the same.
    template <class M>
    bool SetValue(M& variable, std::type_identity_t<M> value) {
        if (!changedCounter.SetValue(variable, std::move(value))) return false;
        TellChange();
        return true;
    }

    /// Ends with the record; has no values.
    Observable<> OnDestroyAsObservable() const;

    /// Saves it as it is now. A change is saved again with the next request.
    void Save() { Store(false); }
    /// Saves what has changed since the last request, which is settled by that.
    void SaveChanges();
    /// Loads what is stored now. A record without stored data ends, and the next call of Instance makes a new
    /// one.
    void Reload();
    /// Ends the record.
    void Dispose();
    /// Where it is saved: under the names of its class, and the key that it was asked for by.
    SaveDataManager::Key GetSaveDataNamespaceAndKey() const;

    /// Shows how the record was, and is never saved.
    bool IsPastSaveData() const { return isPastSaveData; }
    /// The time that a past record stands for.
    const std::string& DateTimeLabel() const { return dateTimeLabel; }

    // Its past, from the versions that are stored. Past records have no past of their own.
    /// When there is a version. Ascending.
    std::vector<std::int64_t> GetPastItems() const;
    /// Makes the past records of all versions now, so that they are quickly there later.
    void ViewHistory();

protected:
    SavedRecord() = default;

    // What records say about themselves.
    /// How many bytes its history may have.
    virtual int HistoryMaxSize() const { return 1024; }
    virtual SaveDataVersion Version() const { return {}; }
    /// With High every change is saved at once.
    virtual SaveDataManager::Importance Importance() const { return SaveDataManager::Importance::Medium; }
    virtual std::string SaveDataNamespace() const;
    virtual std::string SaveDataKey() const { return GetType().Name(); }
    /// Where older programs saved it.
    virtual std::vector<SaveDataManager::Key> FormerlySaveDataNamespaceAndKeys() const { return {}; }

    // What records do in the course of their life, in this order. Past ones do only the first two.
    /// Nothing was saved yet.
    virtual void InitializeData() {}
    /// Mends what was loaded or initialised.
    virtual void ValidateData() {}
    virtual void StartData() {}
    /// In place of StartData, after a reload.
    virtual void RestartData() {}
    virtual void DisposeData() {}

    virtual SaveRawData ToData();
    /// May look at `loadedVersion` to read what older programs wrote. Throws when the data is damaged.
    virtual void FromData(const SaveRawData& data);

    /// Runs when the record ends.
    void AddFinally(Function<void()> action) { GetLifetime().OnEnd(std::move(action)); }
    /// Each change of the record, for SerializableSingleton.
    Observable<> OnChanged() const;

    /// How the record was between two known states; `share` is that of the second.
    struct PastState {
        Ref<SavedRecord> before;
        Ref<SavedRecord> after;
        float share = 0;
    };
    std::optional<PastState> FindPastState(std::int64_t date);

    void Init(std::string_view key);
    /// The record as it was before anything was saved.
    Ref<SavedRecord> CreateZeroInstance();
    /// Null when that version cannot be read.
    Ref<SavedRecord> CreateHistoryInstance(std::int64_t date);

    SaveDataVersion loadedVersion;

private:
    void FinalizeInstance() override { Dispose(); }
    void OnSave(SaveDataManager::Importance request);
    void Store(bool isUnchanged);
    void TellChange();
    bool Load();
    bool Load(const SaveDataManager::Key& key);
    bool Assign(const SaveDataManager::Key& key, const SaveRawData& data);
    void BeforeFromData(const SaveRawData& data);
    void ResetToZero();
    std::vector<SaveDataManager::Key> GetFormerlyGroupAndKeys() const;
    SavedRecord* CreatePast(std::string label) const;
    void ClearHistoryInstances();

    std::string dateTimeLabel;
    std::string instanceKey;  // Empty for a class with a single record.
    bool hasStarted = false;
    bool isPastSaveData = false;
    ChangeCounter changedCounter;
    ChangeChecker saved{changedCounter};
    mutable std::optional<Subject<>> changes;  // Made when first asked for.
    // These belong to the record.
    std::map<std::int64_t, Ref<SavedRecord>> historyMap;
    Ref<SavedRecord> zeroInstance;
};

}  // namespace Zelk
