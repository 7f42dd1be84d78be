/*
 * Keeps one box of saved data open per namespace and passes reads and writes to an accesser, which
 * uses a worker thread unless isSingleThread is set. Access opens a box on first use: it asks the
 * slot list for the current slot, derives the box's identifier from it and mends what a crash has
 * left. Saving takes two steps: NotifySave makes the records hand over their data, and Commit
 * waits until that is on the disk. Whenever one box takes the place of another, onReload tells the
 * records to read again.
 */
#include "zelk/save_data/records/SaveDataManager.h"

#include <limits>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Text.h"
#include "engine/device/Application.h"
#include "zelk/app/program/ApplicationPath.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/boxes/PreferenceFileBox.h"
#include "zelk/save_data/boxes/ThreadingFileboxAccesser.h"
#include "zelk/save_data/records/SaveDataSlotSaveData.h"
#include "zelk/save_data/records/detail/VersionName.h"

namespace Zelk {
namespace {

// Holds the list of slots, and so has none itself.
constexpr std::string_view coreNamespace = "Zelk.Core";
/// A phone may end the program at any moment after it has gone to the background.
constexpr int longestPauseMilliseconds = 2000;

}  // namespace

const Type<SaveDataManager> SaveDataManager::type{"Zelk::SaveDataManager", Object::type};

// isSingleThread is read here and again whenever a box creator is made, so it must not change once
// the manager exists: the accesser and the boxes would no longer belong together.
void SaveDataManager::InitializeInstance() {
    ApplicationUtil::OnUpdate().Subscribe(this, [this] { Update(); });
    ApplicationUtil::OnApplicationPreQuit().Subscribe(this, [this] { NotifySave(Importance::None); });
    ApplicationUtil::OnApplicationPause().Subscribe(this, [this](bool isPaused) { OnPause(isPaused); });
    ApplicationUtil::OnSceneLoaded().Subscribe(
        this, [this](const Scenes::LoadedEvent& event) { OnSceneLoaded(event); });
    if (isSingleThread)
        fboxAccesser = std::make_unique<SingleThreadingFileboxAccesser>();
    else
        fboxAccesser = std::make_unique<ThreadingFileboxAccesser>();
    fboxAccesser->Start();
}

// The worker has to end before the boxes are disposed of, as it may still be writing to them. Join
// is repeated until it succeeds, so the wait has no upper limit.
void SaveDataManager::FinalizeInstance() {
    while (!fboxAccesser->Join(1000)) {
    }
    for (auto& [nameSpace, item] : fileboxs) fboxAccesser->FileboxDispose(item.fbox);
    fileboxs.clear();
}

// Loads 1 to 7 ask with Medium and load 8 asks with Low, so of these requests only every eighth
// reaches the records of Low importance. Additive scenes neither save nor count.
void SaveDataManager::OnSceneLoaded(const Scenes::LoadedEvent& event) {
    if (event.isAdditive) return;
    NotifySave(++sceneLoads % 8 == 0 ? Importance::Low : Importance::Medium);
}

void SaveDataManager::OnPause(bool isPaused) {
    if (!isPaused) return;
    // The records must hand over their data first, since Commit can only wait for what the
    // accesser already has.
    NotifySave(Importance::Low);
    // Without a display nobody waits for the game, and it ends after this.
    Commit(Application::IsQuitting() ? std::numeric_limits<int>::max() : longestPauseMilliseconds);
}

// When the time runs out, the second half is skipped, so FlushRefused does not touch the boxes
// while the worker still has work.
bool SaveDataManager::Commit(int millisecondsTimeout, std::optional<std::string> nameSpace) {
    return fboxAccesser->Commit(millisecondsTimeout) && FlushRefused(nameSpace);
}

/// When all else is done, only boxes that the disk has refused still have something to write. There may be
/// room now.
bool SaveDataManager::FlushRefused(const std::optional<std::string>& nameSpace) {
    bool isWritten = true;
    for (auto& [name, item] : fileboxs) {
        // Every box is flushed, even when only one namespace was asked for; the others merely do
        // not count. With "A" asked for and only "B" refused, the result stays true. A lost key
        // keeps its box from being whole until that box is closed or replaced.
        bool isWhole = fboxAccesser->Flush(item.fbox) && !item.hasLostKeys;
        isWritten &= isWhole || (nameSpace && name != nameSpace);
    }
    return isWritten;
}

// The namespace is taken by value because the coroutine goes on over several frames, when the
// caller's own string may be gone.
Task<bool> SaveDataManager::CommitAsync(std::optional<std::string> nameSpace) {
    // The worker hurries while it is waited for, and a moment in each frame is enough for that.
    while (!fboxAccesser->Commit(1)) co_await WaitFrames(1);
    co_return FlushRefused(nameSpace);
}

void SaveDataManager::Update() {
    processing.Set(fboxAccesser->IsProcessing());
    for (auto& [nameSpace, item] : fileboxs) fboxAccesser->UpdateOnMainThread(item.fbox);
}

// Slot "2" of namespace "Game" gives "Game@2", while the empty slot gives plain "Game". The core
// namespace ignores the slot, so it has the same identifier whatever is passed.
std::string SaveDataManager::GetKindIdentifier(const std::string& nameSpace, const std::string& slot) {
    return nameSpace == coreNamespace || slot.empty() ? nameSpace : nameSpace + "@" + slot;
}

std::unique_ptr<IFileBoxCreator> SaveDataManager::CreateFileBoxCreator(const std::string& nameSpace,
                                                                       const std::string& slot) {
    if (isSingleThread) {
        // Made at the first need and then shared by all boxes, which differ only in their
        // identifier.
        if (!preferences)
            preferences =
                std::make_shared<Preferences>(ApplicationPath::internalPersistentDataPath() + "/preferences");
        return std::make_unique<PreferenceFileBoxCreator>(preferences, GetKindIdentifier(nameSpace, slot));
    }
    bool isCore = nameSpace == coreNamespace;
    return std::make_unique<FileBoxCreator>(ApplicationPath::internalPersistentDataPath(),
                                            GetKindIdentifier(nameSpace, slot), isCore ? 0x8000 : 0x20000,
                                            isCore ? 16 : 128);
}

SaveDataManager::FileBoxItem& SaveDataManager::Access(const std::string& nameSpace) {
    if (auto found = fileboxs.find(nameSpace); found != fileboxs.end()) return found->second;
    // The list of slots loads itself from here, so the namespace may be open after that.
    std::string slot = GetCurrentSlot(nameSpace);
    // If the nested load has already opened this namespace, isNew is false and that box is used;
    // opening it again would put a second box over one in use. References to entries stay valid
    // while others are added, as a std::map does not move them.
    auto [entry, isNew] = fileboxs.try_emplace(nameSpace);
    if (isNew) OpenBox(nameSpace, slot, entry->second);
    return entry->second;
}

void SaveDataManager::OpenBox(const std::string& nameSpace, const std::string& slot, FileBoxItem& item) {
    // What another game has saved in part is there as a whole soon, and must not be mended with old data.
    FolderLock lock(FileBox::GetPath(ApplicationPath::internalPersistentDataPath(), ""));
    item.fbox = CreateFileBoxCreator(nameSpace, slot)->Create();
    // Must be set before the mending, because KeepDamaged builds the path of the file from it.
    item.identifier = GetKindIdentifier(nameSpace, slot);
    // Should it fail, what is there can be read all the same.
    Log::Guard("Mending the saved data of '" + nameSpace + "'", [&] { RemoveNotUsedFiles(nameSpace, item); });
}

// Tries again to open a box that could not be read before. The new one is opened beside the old,
// which stays in use if the data is still missing.
void SaveDataManager::OpenMissingBox(const std::string& nameSpace) {
    auto found = fileboxs.find(nameSpace);
    if (found == fileboxs.end() || !found->second.fbox->IsMissing()) return;
    FileBoxItem opened;
    OpenBox(nameSpace, GetCurrentSlot(nameSpace), opened);
    if (opened.fbox->IsMissing()) return;
    Log::Information("The saved data of '" + nameSpace + "' can be read now.");
    fboxAccesser->FileboxDispose(found->second.fbox);
    // This also drops the cached history lists and hasLostKeys, which belonged to the old box. The
    // records are told only afterwards, so that they read from the new one.
    found->second = std::move(opened);
    onReload.Push(nameSpace);
}

void SaveDataManager::NotifySave(Importance importance) {
    // GetFileBoxs returns a copy of the names, so those who hear onReload may open or close boxes
    // during this loop. The reloads come before onSave, so that a record takes in the regained
    // data before it is asked to save.
    for (const std::string& nameSpace : GetFileBoxs()) OpenMissingBox(nameSpace);
    onSave.Push(importance);
}

void SaveDataManager::ErrorData(const Key& key) { KeepDamaged(Access(key.nameSpace)); }

// With preferences there is no box file to copy. A failed copy is only logged and does not stop
// the caller.
void SaveDataManager::KeepDamaged(const FileBoxItem& item) {
    if (isSingleThread) return;
    std::string path = FileBox::GetPath(ApplicationPath::internalPersistentDataPath(), item.identifier);
    Log::Guard("Keeping the damaged file box '" + path + "'", [&] { FileBox::KeepDamaged(path); });
}

void SaveDataManager::CloseBox(const std::string& nameSpace) {
    // Everything is saved while the old box is still the open one. The lookup comes after it,
    // because saving may itself open the box through Access.
    NotifySave(Importance::None);
    auto found = fileboxs.find(nameSpace);
    if (found == fileboxs.end()) return;
    fboxAccesser->FileboxDispose(found->second.fbox);
    fileboxs.erase(found);
}

/// Makes lists and versions agree, whatever a crash or a damaged file has left of them: what is listed must
/// be there, versions that are newer than their list are added to it, and older ones that it does not know
/// go.
void SaveDataManager::RemoveNotUsedFiles(const std::string& kind, const FileBoxItem& item) {
    IFileBox& box = *item.fbox;
    struct Stored {
        bool hasInfo = false;
        std::set<std::string> versions;
    };
    // Groups the files by key: a bare key is the list of its versions, and a name that VersionName
    // can take apart is one version. A key may appear with only one of the two.
    std::map<std::string, Stored> keys;
    for (const FileBoxKey& file : box.GetFiles()) {
        if (std::optional<std::string> key = VersionName::TryGetKey(file.Value()))
            keys[*key].versions.insert(file.Value());
        else
            keys[file.Value()].hasInfo = true;
    }

    bool isChanged = false, isDamaged = false;
    for (auto& [key, stored] : keys) {
        std::optional<SaveDataInfo> found = DecodeInfo(box.Read(key));
        SaveDataInfo info = found.value_or(SaveDataInfo());
        // A program that ends while it saves may leave a list without old versions, but never without the
        // newest.
        std::string damaged = stored.hasInfo && !found ? key : "";
        if (!info.versions.empty()) {
            std::string newest = VersionName::Make(key, info.versions.back().begun);
            if (!stored.versions.contains(newest)) damaged = newest;
        }
        if (!damaged.empty()) {
            Log::Error(Format("Bad Save File ({0}, {1})", kind, damaged));
            isDamaged = true;
        }
        // Erasing from stored.versions both tests whether the file is there and crosses it off, so
        // what remains afterwards are files that the list does not know. A version listed twice is
        // kept only once.
        std::size_t wrong = std::erase_if(info.versions, [&](const SaveDataInfo::Item& version) {
            std::string name = VersionName::Make(key, version.begun);
            if (stored.versions.erase(name) > 0) return false;
            Log::Information("Remove Managed Info " + name + " in " + key);
            return true;
        });
        // With a list that is missing or unreadable this is 0, so the history is built again from
        // the names of the version files.
        std::int64_t last = info.versions.empty() ? 0 : std::int64_t(info.versions.back().begun);
        for (const std::string& version : stored.versions) {
            std::optional<std::int64_t> date = VersionName::TryGetDate(version);
            // Example: the list has 100 and 200, and the files are 50, 200 and 300. 100 was
            // dropped above, 300 is added and 50 is removed, which leaves 200 and 300. A name
            // without a readable date compares as false and is removed too.
            if (date > last) {
                Log::Information("Add Managed Info " + version + " in " + key);
                info.versions.push_back({*date, 0});
                wrong++;
            } else {
                Log::Information("Remove Filebox File " + version);
                box.Remove(version);
            }
        }
        // A list without versions is removed rather than written empty.
        if (info.versions.empty() && stored.hasInfo)
            box.Remove(key);
        else if (wrong > 0)
            box.Write(key, SaveRawData::SerializeToJson(info));
        isChanged |= wrong > 0 || !stored.versions.empty() || info.versions.empty();
    }
    // Damage never gets lost here: an unreadable list is either rebuilt or left without versions,
    // and a missing newest version is taken off its list, so each case counts as a change.
    if (!isChanged) return;
    // The copy has to be made before Flush, while the file can still show the damage.
    if (isDamaged) KeepDamaged(item);
    box.Flush();
}

std::vector<std::string> SaveDataManager::GetSlots(const std::string& nameSpace) const {
    return Core::SaveDataSlotSaveData::Instance()->GetSlots(nameSpace);
}

std::string SaveDataManager::GetCurrentSlot(const std::string& nameSpace) const {
    return Core::SaveDataSlotSaveData::Instance()->GetCurrentSlot(nameSpace);
}

// The order matters. CloseBox saves the records into the old slot, and only then does the current
// slot change; the other way round, Access could open the new slot and the old data would land
// there.
void SaveDataManager::ChangeSlot(const std::string& nameSpace, const std::string& slotName) {
    if (GetCurrentSlot(nameSpace) == slotName) return;
    if (nameSpace == coreNamespace) return Log::Error("Bad ChangeSlot: Zelk.Core");
    CloseBox(nameSpace);
    Log::Information("ChangeSlot " + nameSpace + " " + slotName);
    Core::SaveDataSlotSaveData::Instance()->ChangeCurrentSlot(nameSpace, slotName);
    Access(nameSpace);
    onReload.Push(nameSpace);
}

// A slot in use is closed first, so that no open box is left on the deleted data, and then opened
// anew. Without the reload the records would keep their old values and bring them back at the next
// save. Another slot has no open box here and needs neither.
void SaveDataManager::DeleteSlot(const std::string& nameSpace, const std::string& slotName) {
    if (nameSpace == coreNamespace) return Log::Error("Bad DeleteSlot: Zelk.Core");
    bool isCurrent = GetCurrentSlot(nameSpace) == slotName;
    if (isCurrent) CloseBox(nameSpace);
    CreateFileBoxCreator(nameSpace, slotName)->Delete();
    if (!isCurrent) return;
    Access(nameSpace);
    onReload.Push(nameSpace);
}

std::shared_ptr<IFileBox> SaveDataManager::GetFileBox(const std::string& key) const {
    auto found = fileboxs.find(key);
    return found == fileboxs.end() ? nullptr : found->second.fbox;
}

std::vector<std::string> SaveDataManager::GetFileBoxs() const {
    std::vector<std::string> names;
    for (const auto& [nameSpace, item] : fileboxs) names.push_back(nameSpace);
    return names;
}

SaveRawData SaveDataManager::ReadSaveDataDirect(const std::string& nameSpace, const std::string& dataname) {
    std::shared_ptr<IFileBox> box = GetFileBox(nameSpace);
    return box ? fboxAccesser->LoadFile(box, dataname) : SaveRawData();
}

std::int64_t SaveDataManager::GetFinalDataSize(const std::string& nameSpace, const std::string& dataname) {
    std::shared_ptr<IFileBox> box = GetFileBox(nameSpace);
    return box ? fboxAccesser->GetSaveDataSize(box, dataname) : 0;
}

// Covers all slots, but only of namespaces that are open.
std::vector<SaveDataManager::FileBoxInfo> SaveDataManager::GetFileboxInfoList() {
    std::vector<FileBoxInfo> list;
    for (const auto& [nameSpace, item] : fileboxs) {
        FileBoxInfo& box = list.emplace_back(FileBoxInfo{nameSpace, {}});
        for (const std::string& name : GetSlots(nameSpace)) {
            // The open slot must use its existing box, through which the accesser works. The
            // others get a box for the moment, which is not mended and is disposed of below.
            bool isOpen = GetKindIdentifier(nameSpace, name) == item.identifier;
            std::shared_ptr<IFileBox> files =
                isOpen ? item.fbox : CreateFileBoxCreator(nameSpace, name)->Create();
            SlotInfo& slot = box.slots.emplace_back(SlotInfo{.name = name, .files = {}});
            for (ITerminalFileBox* terminal : fboxAccesser->GetTerminals(files)) {
                slot.usedSize += terminal->UsedSize();
                slot.totalSize += terminal->TotalSize();
            }
            for (const FileBoxKey& file : files->GetRawFiles()) {
                slot.files.push_back({file.Value(), fboxAccesser->GetSaveDataSize(files, file)});
                slot.dataSize += slot.files.back().dataSize;
            }
            if (!isOpen) files->Dispose();
        }
    }
    return list;
}

// Opens the namespace if need be. For the history only the lists are visited, since the versions
// are reached through them, and a list is saved again only if something was deleted from it.
void SaveDataManager::Shrink(const std::string& kind, int level) {
    for (const FileBoxKey& file : fboxAccesser->GetFiles(Access(kind).fbox)) {
        Key key{kind, file.Value()};
        if (level == 0) {
            RemoveBackupFile(key);
        } else if (!VersionName::TryGetKey(file.Value())) {
            SaveDataInfo& info = GetDataInfo(key);
            if (DeletePastData(key, info, 0, 0)) SaveFile(key, SaveRawData::SerializeToJson(info));
        }
    }
}

void SaveDataManager::PrintSaveDataFiles() {
    const std::string folder = ApplicationPath::internalPersistentDataPath();
    if (!Files::Exists(folder)) return;
    for (const std::string& file : Files::ListAll(folder)) Log::Information(folder + "/" + file);
}

void SaveDataManager::DeleteCache() {
    const std::string folder = ApplicationPath::internalTemporaryCachePath();
    if (!Files::Exists(folder)) return;
    // Only the contents go; the folder itself stays.
    for (const std::string& name : Files::List(folder)) Files::Delete(folder + "/" + name);
}

void SaveDataManager::SaveFile(const Key& key, SaveRawData data) {
    FileBoxItem& item = Access(key.nameSpace);
    // Once set, this stays set through later saves with good names, so that Commit goes on
    // reporting the loss.
    item.hasLostKeys |= !FileBox::CanName(key.key);
    fboxAccesser->SaveFile(item.fbox, key.key, std::move(data));
}

SaveRawData SaveDataManager::LoadFile(const Key& key) {
    return fboxAccesser->LoadFile(Access(key.nameSpace).fbox, key.key);
}

void SaveDataManager::RemoveFile(const Key& key) {
    fboxAccesser->RemoveFile(Access(key.nameSpace).fbox, key.key);
}

void SaveDataManager::RemoveBackupFile(const Key& key) {
    fboxAccesser->RemoveBackupFile(Access(key.nameSpace).fbox, key.key);
}

}  // namespace Zelk
