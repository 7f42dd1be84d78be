#pragma once

#include <map>
#include <optional>

#include "engine/base/Stream.h"
#include "engine/base/Task.h"
#include "engine/scene/Scene.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/save_data/boxes/IThreadingFileboxAccesser.h"
#include "zelk/save_data/records/SaveDataInfo.h"

namespace Engine {
class Preferences;
}

namespace Zelk {

/// Everything that the player has: small pieces of data under a namespace and a key. Each namespace is a file
/// of its own, and slots give it several, of which one is open.
///
/// Of each key there is a history. What is saved within 30 minutes replaces the newest version; after that a
/// new one begins, and the old ones become fewer with time.
///
/// Saving hands the data to a worker and returns at once; reading answers what was saved last. Failures are
/// logged, and reading then gives empty data. Times are UTC ticks. Main thread only.
class SaveDataManager final : public Object, public ISingletonInitializable, public ISingletonFinalizable {
public:
    static const Type<SaveDataManager> type;
    /// Null when the program quits.
    static const Ref<SaveDataManager>& Instance() { return SingletonUtil::Require<SaveDataManager>(); }

    /// The importance of a record, and of a request to save: records that are less important than the request
    /// are not saved.
    enum class Importance { None, Low, Medium, High };

    struct Key {
        std::string nameSpace;
        std::string key;
    };

    void SetData(const Key& key, SaveRawData data, int historyMaxSize);
    /// The newest version, or the one `backup` steps older.
    SaveRawData GetData(const Key& key, int backup = 0);
    bool HasData(const Key& key);
    /// Ascending.
    std::vector<std::int64_t> GetPastItems(const Key& key);
    SaveRawData GetPastSaveData(const Key& key, std::int64_t date);
    /// Moves a key with its history. Does nothing when there is no such key, or when the new name has its own
    /// data or is too long.
    void Rename(const Key& formerlyName, const Key& newName);
    /// Called by records whose stored data was damaged. Keeps a copy of the file, as they will write over it.
    void ErrorData(const Key& key);

    /// Asks all records to save: with None every one, otherwise those that have changed and matter enough.
    /// Those of a file that could not be read before, and now can, load anew first.
    void NotifySave(Importance importance);
    Observable<Importance> OnSave() const { return onSave; }
    /// Fires with a namespace whose records must load again.
    Observable<std::string> OnReload() const { return onReload; }
    /// Brings all that was saved to the disk now, and waits for it. False when the time is over before that,
    /// when the disk refuses, or when a key of this run was too long to be stored; with a namespace, only
    /// what becomes of that one counts.
    bool Commit(int millisecondsTimeout, std::optional<std::string> nameSpace = {});
    /// The same while the game goes on, however long it takes.
    Task<bool> CommitAsync(std::optional<std::string> nameSpace = {});
    /// True while something is not on the disk yet.
    ReadOnlyValue<bool> Processing() const { return processing; }

    // Slots.
    std::vector<std::string> GetSlots(const std::string& nameSpace) const;
    std::string GetCurrentSlot(const std::string& nameSpace) const;
    void ChangeSlot(const std::string& nameSpace, const std::string& slotName);
    /// The present slot begins anew, empty.
    void DeleteSlot(const std::string& nameSpace, const std::string& slotName);

    // For tools. The first four open nothing.
    std::shared_ptr<IFileBox> GetFileBox(const std::string& key) const;
    std::vector<std::string> GetFileBoxs() const;
    SaveRawData ReadSaveDataDirect(const std::string& nameSpace, const std::string& dataname);
    std::int64_t GetFinalDataSize(const std::string& nameSpace, const std::string& dataname);
    struct FileInfo {
        std::string name;
        std::int64_t dataSize;
    };
    struct SlotInfo {
        std::string name;
        std::int64_t usedSize = 0;
        std::int64_t totalSize = 0;
        std::int64_t dataSize = 0;
        std::vector<FileInfo> files;
    };
    struct FileBoxInfo {
        std::string name;
        std::vector<SlotInfo> slots;
    };
    std::vector<FileBoxInfo> GetFileboxInfoList();
    /// Level 0 removes copies; any other level removes the history.
    void Shrink(const std::string& kind, int level);
    static void PrintSaveDataFiles();
    static void DeleteCache();

    /// In a browser there are neither files nor threads: then data lies in the preferences. Said before the
    /// manager is made.
    static inline bool isSingleThread = false;

private:
    struct FileBoxItem {
        std::map<std::string, SaveDataInfo> managedData;  // By key, as far as it was asked for.
        std::shared_ptr<IFileBox> fbox;
        std::string identifier;
        bool hasLostKeys = false;
    };

    void InitializeInstance() override;
    void FinalizeInstance() override;
    void OnSceneLoaded(const Scenes::LoadedEvent& event);
    void OnPause(bool isPaused);
    void Update();
    bool FlushRefused(const std::optional<std::string>& nameSpace);

    static std::string GetKindIdentifier(const std::string& nameSpace, const std::string& slot);
    std::unique_ptr<IFileBoxCreator> CreateFileBoxCreator(const std::string& nameSpace,
                                                          const std::string& slot);
    FileBoxItem& Access(const std::string& nameSpace);
    void OpenBox(const std::string& nameSpace, const std::string& slot, FileBoxItem& item);
    void OpenMissingBox(const std::string& nameSpace);
    void CloseBox(const std::string& nameSpace);
    void RemoveNotUsedFiles(const std::string& kind, const FileBoxItem& item);
    static void KeepDamaged(const FileBoxItem& item);

    void SaveFile(const Key& key, SaveRawData data);
    SaveRawData LoadFile(const Key& key);
    void RemoveFile(const Key& key);
    void RemoveBackupFile(const Key& key);

    // History.
    static Key MakeSaveDataName(const Key& original, std::int64_t date);
    /// Empty for empty data and, with a logged error, for damaged data.
    static std::optional<SaveDataInfo> DecodeInfo(SaveRawData data);
    SaveDataInfo& GetDataInfo(const Key& key);
    bool SetDataImpl(const Key& key, SaveRawData value, int maxHistoryDataSize);
    bool ThinOut(const Key& key, SaveDataInfo& info);
    bool DeletePastData(const Key& key, SaveDataInfo& info, std::int64_t sum,
                        std::int64_t maxHistoryDataSize);

    Subject<Importance> onSave;
    Subject<std::string> onReload;
    ObservableValue<bool> processing;
    std::unique_ptr<IThreadingFileboxAccesser> fboxAccesser;
    std::map<std::string, FileBoxItem> fileboxs;  // By namespace.
    std::shared_ptr<Preferences> preferences;     // Only where there are no files.
    int sceneLoads = 0;
};

}  // namespace Zelk
