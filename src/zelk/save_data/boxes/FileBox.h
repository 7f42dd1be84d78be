#pragma once

#include <map>
#include <optional>
#include <set>

#include "engine/base/Files.h"
#include "zelk/save_data/boxes/IFileBox.h"

namespace Zelk {

class FileBoxImage;

/// The store's container: one file that holds many small entries. All of it is kept in memory; a flush makes
/// a new file that takes the old one's place, so whatever happens meanwhile, there is a whole one. A full
/// disk has no room for two, so room for the next one is kept beside it, in a file with ".new" behind its
/// name.
///
/// A damaged entry costs that entry. A file whose content is no file box is moved aside, under its name with
/// ".damaged", and the box begins empty. One that cannot be read now may be whole: nothing is written over
/// it, and the constructor or the flush throws. Any thread.
///
/// Several games may have the same file open. Each sees what it has read and written itself; the file holds
/// what was saved last of each key. What nobody has changed here gives way to what others have saved.
class FileBox final : public ITerminalFileBox {
public:
    /// Where the file of one kind of saved data lies.
    static std::string GetPath(const std::string& internalPersistentDataPath, std::string_view slot);
    /// Null, with a logged error, when there is a file that cannot be read now.
    static std::shared_ptr<FileBox> Create(const std::string& internalPersistentDataPath,
                                           std::string_view slot, int capacity, int maxEntry);
    /// Failures are logged.
    static void Delete(const std::string& internalPersistentDataPath, std::string_view slot);
    /// 1 to 101 bytes.
    static bool CanName(std::string_view entry);
    /// Copies a file beside itself, under its name with ".damaged", unless such a copy is there. Done before
    /// it is mended or written over, which may lose what a person could still get out of it.
    static void KeepDamaged(const std::string& path);

    /// A negative capacity is a fixed one: the file never grows. An empty path keeps everything in memory.
    FileBox(std::string path, bool load, std::int64_t firstCapacity, int firstMaxEntry);
    ~FileBox() override;

    std::vector<FileBoxKey> GetFiles() override;
    std::vector<FileBoxKey> GetRawFiles() override { return GetFiles(); }
    std::vector<ITerminalFileBox*> GetTerminals() override { return {this}; }
    void Write(const FileBoxKey& key, SaveRawData data) override;
    SaveRawData Read(const FileBoxKey& key) override;
    void Remove(const FileBoxKey& key) override;
    void RemoveBackups(const FileBoxKey&) override {}
    void Flush() override;
    void Close() override;
    std::int64_t GetSaveDataSize(const FileBoxKey& key) override;
    void UpdateOnMainThread() override {}
    std::shared_ptr<ByteStream> GetStream() override;

    std::int64_t UsedSize() override;
    std::int64_t TotalSize() override;
    int GetEntryCount();
    std::int64_t GetEmptySpace();

private:
    FileBoxImage& Image();
    std::unique_ptr<FileBoxImage> TryLoad() const;
    void CopyChanges(FileBoxImage& file);

    const std::string path;
    const std::int64_t firstCapacity;
    const int firstMaxEntry;
    const bool isFixed;
    // Both are taken after the monitor, which belongs to who uses the box.
    std::recursive_mutex changes;                      // Held by whatever changes image or file. Taken first.
    std::mutex reading;                                // Held while the image is read or changes.
    std::unique_ptr<FileBoxImage> image;               // Null once closed.
    std::optional<Files::Stamp> stamp;                 // Of the file as this box has left it.
    std::map<std::string, std::size_t> knownVersions;  // As they were then.
    std::set<std::string> changedKeys;                 // Since then, by somebody who meant it.
    bool hasKeptForeign = false;
};

}  // namespace Zelk
