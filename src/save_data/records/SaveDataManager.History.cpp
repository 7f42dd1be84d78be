#include "save_data/records/SaveDataManager.h"

#include <ranges>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "save_data/boxes/FileBox.h"
#include "save_data/records/detail/VersionName.h"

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
    for (SaveDataInfo::Item& version : info._)
        version.DataSize = fboxAccesser->GetSaveDataSize(item.fbox, VersionName::Make(key.key, version.a));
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
        bool isSame = !info.leatestData.IsEmpty() && info.leatestData.Version() == value.Version() &&
                      info.leatestData.GetBinaryData().View() == bytes.View();
        if (isSame) return false;
        info.leatestData = SaveRawData(bytes, value.Version());
    } else {
        info.leatestData = {};
    }

    std::int64_t date = std::max(Clock::Current().UtcTicks(), earliestDate);
    bool isNew = info._.empty() || date - info._.back().a > saveBetween;
    // Once the clock was ahead, or now it is behind: then each run begins one version, and dates still
    // ascend.
    if (!isNew && info._.back().a - date > saveBetween && info._.back().DataSize > 0) {
        date = info._.back().a + ticksPerMinute;
        isNew = true;
    }
    if (isNew) {
        ThinOut(key, info);
        DeletePastData(key, info, std::max<std::int64_t>(length.BufferLength(), 0), maxHistoryDataSize);
        if (!info._.empty()) RemoveBackupFile(MakeSaveDataName(key, info._.back().a));
        info._.push_back({date, 0});
        SaveFile(key, info.Serialize());
    }
    SaveFile(MakeSaveDataName(key, info._.back().a), std::move(value));
    return true;
}

/// Old versions become fewer. The first and the last two stay.
bool SaveDataManager::ThinOut(const Key& key, SaveDataInfo& info) {
    std::int64_t now = Clock::Current().UtcTicks();
    std::size_t before = info._.size();
    for (std::size_t i = 1; i + 2 < info._.size();) {
        std::int64_t date = info._[i].a;
        if (date < now - thinoutBetween && date - info._[i - 1].a < thinoutDeleteBetween) {
            info._.erase(info._.begin() + std::ptrdiff_t(i));
            RemoveFile(MakeSaveDataName(key, date));
        } else {
            i++;
        }
    }
    return info._.size() != before;
}

/// The oldest versions go until the rest, with `sum` bytes beside it, is small enough. The newest stays.
bool SaveDataManager::DeletePastData(const Key& key, SaveDataInfo& info, std::int64_t sum,
                                     std::int64_t maxHistoryDataSize) {
    std::size_t before = info._.size();
    for (const SaveDataInfo::Item& version : info._) sum += version.DataSize + versionCost;
    while (sum > maxHistoryDataSize && info._.size() > 1) {
        SaveDataInfo::Item oldest = info._.front();
        info._.erase(info._.begin());
        sum -= oldest.DataSize + versionCost;
        RemoveFile(MakeSaveDataName(key, oldest.a));
    }
    return info._.size() != before;
}

SaveRawData SaveDataManager::GetData(const Key& key, int backup) {
    SaveDataInfo& info = GetDataInfo(key);
    // Whoever gets data may dispose it, and others shall still find theirs.
    auto copy = [&] { return SaveRawData(info.leatestData.GetBinaryData(), info.leatestData.Version()); };
    if (backup == 0 && !info.leatestData.IsEmpty()) return copy();
    std::int64_t index = std::int64_t(info._.size()) - 1 - backup;
    if (index < 0 || index >= std::int64_t(info._.size())) return {};
    SaveRawData data = LoadFile(MakeSaveDataName(key, info._[std::size_t(index)].a));
    SaveDataLength length = data.DataLength();
    if (backup > 0 || data.IsEmpty() || length.UnknownLength() || length.BufferLength() >= smallData)
        return data;
    info.leatestData = SaveRawData(data.GetBinaryData(), data.Version());
    return copy();
}

bool SaveDataManager::HasData(const Key& key) { return !GetDataInfo(key)._.empty(); }

std::vector<std::int64_t> SaveDataManager::GetPastItems(const Key& key) {
    std::vector<std::int64_t> dates;
    for (const SaveDataInfo::Item& version : GetDataInfo(key)._) dates.push_back(version.a);
    std::ranges::sort(dates);
    return dates;
}

SaveRawData SaveDataManager::GetPastSaveData(const Key& key, std::int64_t date) {
    return LoadFile(MakeSaveDataName(key, date));
}

void SaveDataManager::Rename(const Key& formerlyName, const Key& newName) {
    SaveDataInfo former = GetDataInfo(formerlyName);
    bool canBeStored = FileBox::CanName(MakeSaveDataName(newName, earliestDate).key);
    if (former._.empty() || HasData(newName) || !canBeStored) return;
    // The program may end in between. A list without versions counts for nothing, and the newest version is
    // the first to follow it, so that no older one is ever taken for the newest.
    SaveFile(newName, SaveRawData::SerializeToJson(former));
    for (const SaveDataInfo::Item& version : former._ | std::views::reverse)
        if (SaveRawData data = LoadFile(MakeSaveDataName(formerlyName, version.a)); !data.IsEmpty())
            SaveFile(MakeSaveDataName(newName, version.a), data);
    // Another file may find no room on the disk; then this one keeps what it has.
    if (formerlyName.nameSpace == newName.nameSpace || Commit(longestMoveMilliseconds)) {
        for (const SaveDataInfo::Item& version : former._)
            RemoveFile(MakeSaveDataName(formerlyName, version.a));
        RemoveFile(formerlyName);
    }
    GetDataInfo(newName) = std::move(former);
    fileboxs.at(formerlyName.nameSpace).managedData.erase(formerlyName.key);
}

}  // namespace Zelk
