#include "zelk/save_data/records/SaveDataManager.h"

#include <ranges>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/records/detail/VersionName.h"

namespace Zelk {
namespace {

constexpr std::int64_t ticksPerMinute = 600'000'000;
constexpr std::int64_t ticksPerDay = 24 * 60 * ticksPerMinute;
/// A version takes up what is saved within this time.
constexpr std::int64_t saveBetween = 30 * ticksPerMinute;
/// Of versions older than this...
constexpr std::int64_t thinoutBetween = 2 * ticksPerDay;
/// ...one stays for each of these.
constexpr std::int64_t thinoutDeleteBetween = ticksPerDay;

/// Names have two digits for the year, so a clock that stands at 1970 counts as this.
const std::int64_t earliestDate = CalendarTime{2000, 1, 1, 0, 0}.ToTicks();

/// What a version costs beside its data.
constexpr std::int64_t versionCost = 128;
/// Newest versions up to this size stay in memory.
constexpr std::int64_t smallData = 10240;
/// The game stands still meanwhile, once, after an update that moves data.
constexpr int longestMoveMilliseconds = 2000;

}  // namespace

SaveDataManager::Key SaveDataManager::MakeSaveDataName(const Key& original, std::int64_t date) {
    return {original.nameSpace, VersionName::Make(original.key, date)};
}

std::optional<SaveDataInfo> SaveDataManager::DecodeInfo(SaveRawData data) {
    if (data.IsEmpty()) return {};
    try {
        return SaveDataInfo::Deserialize(std::move(data));
    } catch (...) {
        Log::Exception(std::current_exception(), "Reading a list of saved versions");
        return {};
    }
}

SaveDataInfo& SaveDataManager::GetDataInfo(const Key& key) {
    FileBoxItem& item = Access(key.nameSpace);
    auto [entry, isNew] = item.managedData.try_emplace(key.key);
    SaveDataInfo& info = entry->second;
    if (!isNew) return info;
    info = DecodeInfo(LoadFile(key)).value_or(SaveDataInfo());
    for (SaveDataInfo::Item& version : info.versions)
        version.dataSize =
            fboxAccesser->GetSaveDataSize(item.fbox, VersionName::Make(key.key, version.begun));
    return info;
}

void SaveDataManager::SetData(const Key& key, SaveRawData data, int historyMaxSize) {
    if (VersionName::TryGetKey(key.key))
        throw ArgumentError("SaveDataManager: '" + key.key +
                            "' can't be a key, because versions are named so.");
    processing.Set(true);
    SetDataImpl(key, std::move(data), historyMaxSize);
}

bool SaveDataManager::SetDataImpl(const Key& key, SaveRawData value, int maxHistoryDataSize) {
    if (value.IsEmpty()) return false;
    SaveDataInfo& info = GetDataInfo(key);
    SaveDataLength length = value.DataLength();
    if (!length.UnknownLength() && length.BufferLength() < smallData) {
        ByteRange bytes = value.GetBinaryData();
        bool isSame = !info.newestData.IsEmpty() && info.newestData.Version() == value.Version() &&
                      info.newestData.GetBinaryData().View() == bytes.View();
        if (isSame) return false;
        info.newestData = SaveRawData(bytes, value.Version());
    } else {
        info.newestData = {};
    }

    std::int64_t date = std::max(Clock::Current().UtcTicks(), earliestDate);
    bool isNew = info.versions.empty() || date - info.versions.back().begun > saveBetween;
    // Once the clock was ahead, or now it is behind: then each run begins one version, and dates still
    // ascend.
    if (!isNew && info.versions.back().begun - date > saveBetween && info.versions.back().dataSize > 0) {
        date = info.versions.back().begun + ticksPerMinute;
        isNew = true;
    }
    if (isNew) {
        ThinOut(key, info);
        DeletePastData(key, info, std::max<std::int64_t>(length.BufferLength(), 0), maxHistoryDataSize);
        if (!info.versions.empty()) RemoveBackupFile(MakeSaveDataName(key, info.versions.back().begun));
        info.versions.push_back({date, 0});
    }
    // The program may end before the list follows. A version without a list is found, a list without one
    // would have taken the place of what another game has saved.
    const Key newest = MakeSaveDataName(key, info.versions.back().begun);
    bool isUnchanged = value.IsUnchanged();
    SaveFile(newest, std::move(value));
    if (isNew && FileBox::CanName(newest.key)) SaveFile(key, info.Serialize().AsUnchanged(isUnchanged));
    return true;
}

/// Old versions become fewer. The first and the last two stay.
bool SaveDataManager::ThinOut(const Key& key, SaveDataInfo& info) {
    std::int64_t now = Clock::Current().UtcTicks();
    std::size_t before = info.versions.size();
    for (std::size_t i = 1; i + 2 < info.versions.size();) {
        std::int64_t date = info.versions[i].begun;
        if (date < now - thinoutBetween && date - info.versions[i - 1].begun < thinoutDeleteBetween) {
            info.versions.erase(info.versions.begin() + std::ptrdiff_t(i));
            RemoveFile(MakeSaveDataName(key, date));
        } else {
            i++;
        }
    }
    return info.versions.size() != before;
}

/// The oldest versions go until the rest, with `sum` bytes beside it, is small enough. The newest stays.
bool SaveDataManager::DeletePastData(const Key& key, SaveDataInfo& info, std::int64_t sum,
                                     std::int64_t maxHistoryDataSize) {
    std::size_t before = info.versions.size();
    for (const SaveDataInfo::Item& version : info.versions) sum += version.dataSize + versionCost;
    while (sum > maxHistoryDataSize && info.versions.size() > 1) {
        SaveDataInfo::Item oldest = info.versions.front();
        info.versions.erase(info.versions.begin());
        sum -= oldest.dataSize + versionCost;
        RemoveFile(MakeSaveDataName(key, oldest.begun));
    }
    return info.versions.size() != before;
}

SaveRawData SaveDataManager::GetData(const Key& key, int backup) {
    SaveDataInfo& info = GetDataInfo(key);
    // The caller may dispose what it gets, and the kept data must stay.
    auto copy = [&] { return SaveRawData(info.newestData.GetBinaryData(), info.newestData.Version()); };
    if (backup == 0 && !info.newestData.IsEmpty()) return copy();
    std::int64_t index = std::int64_t(info.versions.size()) - 1 - backup;
    if (index < 0 || index >= std::int64_t(info.versions.size())) return {};
    SaveRawData data = LoadFile(MakeSaveDataName(key, info.versions[std::size_t(index)].begun));
    SaveDataLength length = data.DataLength();
    if (backup > 0 || data.IsEmpty() || length.UnknownLength() || length.BufferLength() >= smallData)
        return data;
    info.newestData = SaveRawData(data.GetBinaryData(), data.Version());
    return copy();
}

bool SaveDataManager::HasData(const Key& key) { return !GetDataInfo(key).versions.empty(); }

std::vector<std::int64_t> SaveDataManager::GetPastItems(const Key& key) {
    std::vector<std::int64_t> dates;
    for (const SaveDataInfo::Item& version : GetDataInfo(key).versions) dates.push_back(version.begun);
    std::ranges::sort(dates);
    return dates;
}

SaveRawData SaveDataManager::GetPastSaveData(const Key& key, std::int64_t date) {
    return LoadFile(MakeSaveDataName(key, date));
}

void SaveDataManager::Rename(const Key& formerlyName, const Key& newName) {
    const SaveDataInfo former = GetDataInfo(formerlyName);
    bool canBeStored = FileBox::CanName(MakeSaveDataName(newName, earliestDate).key);
    if (former.versions.empty() || HasData(newName) || !canBeStored) return;
    SaveDataInfo moved;  // Without damaged versions.
    std::vector<SaveRawData> contents;
    for (const SaveDataInfo::Item& version : former.versions) {
        Log::Guard("Moving a version of " + formerlyName.key, [&] {
            SaveRawData data = LoadFile(MakeSaveDataName(formerlyName, version.begun));
            if (data.IsEmpty()) return;
            contents.push_back(SaveRawData(data.GetBinaryData(), data.Version()));
            moved.versions.push_back(version);
        });
    }
    if (contents.empty()) return;
    // The program may end in between. The newest version comes first, so that no older one is ever taken for
    // it.
    for (std::size_t i = contents.size(); i-- > 0;) {
        SaveFile(MakeSaveDataName(newName, moved.versions[i].begun), contents[i]);
        if (i + 1 == contents.size()) SaveFile(newName, SaveRawData::SerializeToJson(moved));
    }
    // Another file may find no room on the disk; then this one keeps what it has.
    if (formerlyName.nameSpace == newName.nameSpace || Commit(longestMoveMilliseconds, newName.nameSpace)) {
        RemoveFile(formerlyName);
        for (const SaveDataInfo::Item& version : former.versions)
            RemoveFile(MakeSaveDataName(formerlyName, version.begun));
    }
    GetDataInfo(newName) = std::move(moved);
    fileboxs.at(formerlyName.nameSpace).managedData.erase(formerlyName.key);
}

}  // namespace Zelk
