#include "zelk/save_data/boxes/FileBox.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "zelk/save_data/boxes/ShuffleStringUtil.h"
#include "zelk/save_data/boxes/detail/FileBoxImage.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"
#include "zelk/save_data/records/detail/VersionName.h"

namespace Zelk {
namespace {

std::vector<std::string> NamesAside(const std::string& path) {
    std::vector<std::string> names{path + ".damaged"};
    for (int number = 2; number < 10; number++) names.push_back(names.front() + std::to_string(number));
    return names;
}

/// A name that nothing has yet, so that an earlier file that was kept is not lost.
std::string NameAside(const std::string& path) {
    std::vector<std::string> names = NamesAside(path);
    auto free = std::ranges::find_if(names, [](const std::string& name) { return !Files::Exists(name); });
    return free == names.end() ? names.back() : *free;
}

std::string KeyOf(const FileBoxKey& name) {
    return VersionName::TryGetKey(name.Value()).value_or(name.Value());
}

using Hashes = std::map<std::string, std::size_t>;

/// By key. Tells what has changed since, also after a save that changed nothing: who quits saves everything.
Hashes HashNewestVersions(const FileBoxImage& image) {
    Hashes hashes;
    // Names are sorted, so the newest version is the last of its key.
    for (const FileBoxKey& name : image.GetKeys())
        hashes[KeyOf(name)] = std::hash<std::string_view>()(image.GetBytes(*image.TryFind(name)));
    return hashes;
}

}  // namespace

std::string FileBox::GetPath(const std::string& internalPersistentDataPath, std::string_view slot) {
    std::string name = ShuffleStringUtil::ShuffleString("FileBox" + std::string(slot), Stored::fileNameCode);
    // Kinds are free texts, but never another folder.
    name = ReplaceAll(ReplaceAll(name, "%", "%25"), "/", "%2F");
    return internalPersistentDataPath + "/mzowq/" + name;
}

std::shared_ptr<FileBox> FileBox::Create(const std::string& internalPersistentDataPath, std::string_view slot,
                                         int capacity, int maxEntry) {
    try {
        std::string path = GetPath(internalPersistentDataPath, slot);
        return std::make_shared<FileBox>(path, Files::Exists(path), capacity, maxEntry);
    } catch (...) {
        Log::Exception(std::current_exception(), Format("Opening the file box '{0}'", slot));
        return nullptr;
    }
}

void FileBox::Delete(const std::string& internalPersistentDataPath, std::string_view slot) {
    Log::Guard(Format("Deleting the file box '{0}'", slot), [&] {
        std::string path = GetPath(internalPersistentDataPath, slot);
        FolderLock lock(path);
        for (const std::string& file : {path, path + ".new"}) Files::Delete(file);
    });
}

bool FileBox::CanName(std::string_view entry) { return FileBoxImage::CanName(entry); }

void FileBox::KeepDamaged(const std::string& path) {
    FolderLock lock(path);
    std::optional<std::string> content = Files::TryRead(path);
    if (!content) return;
    for (const std::string& kept : NamesAside(path))
        if (Files::TryRead(kept) == content) return;
    std::string aside = NameAside(path);
    Files::Replace(aside, *content);
    Log::Information("A copy of the file box is kept as '" + aside + "'.");
}

FileBox::FileBox(std::string filePath, bool load, std::int64_t firstCapacity, int firstMaxEntry)
    : path(std::move(filePath)),
      firstCapacity(std::abs(firstCapacity)),
      firstMaxEntry(firstMaxEntry),
      isFixed(firstCapacity < 0) {
    if (load) {
        FolderLock lock(path);
        image = TryLoad();
        stamp = Files::TryGetStamp(path);
    }
    if (image)
        image->Fit(this->firstCapacity, firstMaxEntry);
    else
        image = std::make_unique<FileBoxImage>(this->firstCapacity, firstMaxEntry, isFixed);
    knownVersions = HashNewestVersions(*image);
}

/// Null when there is no file any more, or when it was no file box. Throws when it cannot be read now.
std::unique_ptr<FileBoxImage> FileBox::TryLoad() const {
    std::optional<std::string> content = Files::TryRead(path);
    if (!content) return nullptr;
    std::unique_ptr<FileBoxImage> loaded;
    try {
        loaded = std::make_unique<FileBoxImage>(FileBoxImage::Load(*std::move(content), isFixed));
    } catch (const std::bad_alloc&) {
        throw;
    } catch (...) {
        Log::Exception(std::current_exception(), "Loading the file box '" + path + "'");
        std::string aside = NameAside(path);
        Files::Rename(path, aside);
        Log::Error("The file box begins empty; the old file is kept as '" + aside + "'.");
        return nullptr;
    }
    if (loaded->HasLostEntries())
        Log::Guard("Keeping the damaged file box '" + path + "'", [this] { KeepDamaged(path); });
    return loaded;
}

FileBox::~FileBox() {
    Log::Guard("Closing the file box '" + path + "'", [this] { Close(); });
}

std::vector<FileBoxKey> FileBox::GetFiles() {
    std::lock_guard guard(reading);
    return Image().GetKeys();
}

void FileBox::Write(const FileBoxKey& key, SaveRawData data) {
    if (data.IsEmpty()) return;
    struct Disposing {
        ~Disposing() { data.Dispose(); }
        SaveRawData& data;
    } disposing{data};
    std::lock_guard changing(changes);
    std::lock_guard guard(reading);
    Image().Write(key, data.GetBinaryData().View(), data.Version());
    if (!data.IsUnchanged()) changedKeys.insert(KeyOf(key));
}

SaveRawData FileBox::Read(const FileBoxKey& key) {
    std::lock_guard guard(reading);
    const FileBoxImage::Entity* entity = Image().TryFind(key);
    if (!entity) return {};
    return SaveRawData(ByteRange(std::string(Image().GetBytes(*entity))), entity->version);
}

void FileBox::Remove(const FileBoxKey& key) {
    std::lock_guard changing(changes);
    std::lock_guard guard(reading);
    Image().Remove(key);
}

void FileBox::Flush() {
    std::lock_guard changing(changes);
    if (!image || !image->IsChanged() || path.empty()) return;
    if (auto slash = path.rfind('/'); slash != path.npos) Files::CreateFolder(path.substr(0, slash));
    FolderLock lock(path);
    struct Room {
        const std::string& path;
        ~Room() { Files::KeepRoom(path); }
    } forNextTime{path};  // Also when the disk refuses now.
    bool isForeign = Files::TryGetStamp(path) != stamp;
    if (std::unique_ptr<FileBoxImage> foreign = isForeign ? TryLoad() : nullptr) {
        CopyChanges(*foreign);
        if (foreign->IsChanged()) Files::Replace(path, foreign->GetFile());
    } else {
        {
            std::lock_guard guard(reading);
            image->Fit(firstCapacity, firstMaxEntry);
        }
        // Others may read the image meanwhile.
        Files::Replace(path, image->GetFile());
        stamp = Files::TryGetStamp(path);
        image->MarkSaved();
    }
    knownVersions = HashNewestVersions(*image);
    changedKeys.clear();
    Log::Information("Commit");
}

/// Of a key that was changed here, all versions count as they are here: they fit its list.
void FileBox::CopyChanges(FileBoxImage& file) {
    const Hashes ours = HashNewestVersions(*image), theirs = HashNewestVersions(file);
    auto in = [](const Hashes& hashes, const FileBoxKey& name) {
        auto found = hashes.find(KeyOf(name));
        return found == hashes.end() ? std::nullopt : std::optional(found->second);
    };
    auto isCopied = [&](const FileBoxKey& name) {
        bool isChanged = in(ours, name) != in(knownVersions, name);
        if (!changedKeys.contains(KeyOf(name)))
            return isChanged && in(theirs, name) == in(knownVersions, name);
        // The newest version may have arrived before its list.
        return isChanged || in(ours, name) == in(theirs, name);
    };
    auto isForeign = [&](const FileBoxKey& name) {
        return isCopied(name) && in(theirs, name) != in(knownVersions, name) &&
               in(theirs, name) != in(ours, name);
    };
    // It may be a backup that somebody has copied back, or have come with a disk that was away. Games that
    // run at the same time would leave a copy with each save, so there is one for each run.
    if (!hasKeptForeign && std::ranges::any_of(file.GetKeys(), isForeign)) {
        KeepDamaged(path);
        hasKeptForeign = true;
    }
    for (const FileBoxKey& name : file.GetKeys())
        if (isCopied(name)) file.Remove(name);
    // Names are sorted, so the newest version comes first again, and the list last.
    for (const FileBoxKey& name : image->GetKeys() | std::views::reverse) {
        if (!isCopied(name)) continue;
        const FileBoxImage::Entity* entity = image->TryFind(name);
        file.Write(name, image->GetBytes(*entity), entity->version);
    }
}

void FileBox::Close() {
    std::lock_guard changing(changes);
    Flush();
    std::lock_guard guard(reading);
    image.reset();
}

std::int64_t FileBox::GetSaveDataSize(const FileBoxKey& key) {
    std::lock_guard guard(reading);
    const FileBoxImage::Entity* entity = Image().TryFind(key);
    return entity ? entity->size : 0;
}

std::shared_ptr<ByteStream> FileBox::GetStream() {
    std::lock_guard guard(reading);
    return std::make_shared<MemoryStream>(ByteRange(Image().GetFile()));
}

std::int64_t FileBox::UsedSize() {
    std::lock_guard guard(reading);
    return Image().GetUsedSize();
}

std::int64_t FileBox::TotalSize() {
    std::lock_guard guard(reading);
    return image ? std::int64_t(image->GetFile().size()) : 0;
}

int FileBox::GetEntryCount() {
    std::lock_guard guard(reading);
    return Image().GetEntryCount();
}

std::int64_t FileBox::GetEmptySpace() {
    std::lock_guard guard(reading);
    return Image().GetEmptySpace();
}

FileBoxImage& FileBox::Image() {
    if (!image) throw InvalidOperationError("FileBox: it is closed.");
    return *image;
}

}  // namespace Zelk
