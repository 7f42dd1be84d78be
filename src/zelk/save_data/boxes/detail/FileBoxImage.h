#pragma once

#include <map>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "zelk/core/collections/FindIndexList.h"
#include "zelk/save_data/boxes/IFileBox.h"
#include "zelk/save_data/boxes/detail/FreeSpace.h"

namespace Zelk {

/// Thrown when an entry finds no room in a file.
struct NotEnoughCapacityException : IoError {
    NotEnoughCapacityException() : IoError("There is not enough room in the file box.") {}
};

/// What a container file holds, in memory. All numbers in the file are little-endian and have four bytes:
///
///     0     the format version, 6
///     4     four times the number of slots, each with a check, so that a damaged one does no harm
///     256   the slots of 123 bytes: check, position, version, hash, size and name of one entry each
///     then  the entries' blocks, with free space between them
///
/// Not locked.
class FileBoxImage {
public:
    static constexpr int headerSize = 256;
    static constexpr int nameSize = 101;
    static constexpr int infoSize = 123;

    /// A new layout without entries. A fixed one never grows.
    FileBoxImage(std::int64_t capacity, int maxEntry, bool isFixed = false);
    /// Reads a file. Damaged entries are logged and left out. Throws a FormatError when nothing can be read.
    static FileBoxImage Load(std::string bytes, bool isFixed);

    static bool CanName(std::string_view name);

    struct Entity {
        int index;  // Its slot.
        std::int64_t position;
        std::int64_t size;
        SaveDataVersion version;
    };
    const Entity* TryFind(const FileBoxKey& key) const;
    std::string_view GetBytes(const Entity& entity) const;
    std::vector<FileBoxKey> GetKeys() const;
    int GetEntryCount() const { return int(entities.size()); }
    std::int64_t GetEmptySpace() const { return freeSpace.Total(); }
    /// All entries and the slots.
    std::int64_t GetUsedSize() const;
    const std::string& GetFile() const { return bytes; }
    /// Damaged entries were left out when it was read.
    bool HasLostEntries() const { return hasLostEntries; }

    void Write(const FileBoxKey& key, std::string_view content, SaveDataVersion version);
    void Remove(const FileBoxKey& key);
    /// Gives back what the file has far too much of, and has as many slots as are asked for.
    void Fit(std::int64_t firstCapacity, int firstMaxEntry);

    /// The disk does not have all of it yet.
    bool IsChanged() const { return isChanged; }
    void MarkSaved() { isChanged = false; }

private:
    struct ByValue {
        bool operator()(const FileBoxKey& a, const FileBoxKey& b) const { return a.Value() < b.Value(); }
    };

    std::int64_t InfoSpace() const { return InfoSpace(slotCount); }
    static std::int64_t InfoSpace(std::int64_t slots) { return headerSize + slots * infoSize; }
    std::int64_t Length() const { return std::int64_t(bytes.size()); }
    std::size_t SlotStart(int index) const { return std::size_t(InfoSpace(index)); }
    std::uint32_t ReadNumber(std::size_t position) const;
    void WriteNumber(std::size_t position, std::uint32_t number);

    void ReadSlot(int index);
    void WriteSlot(const Entity& entity, const std::string& name);
    void Claim();
    struct Place {
        int index;
        std::int64_t position;
    };
    Place FindEmpty(std::int64_t dataSize);
    void Restructure(std::int64_t capacity, int slots);

    std::string bytes;
    int slotCount;
    bool isFixed;
    std::map<FileBoxKey, Entity, ByValue> entities;
    FreeSpace freeSpace;
    FindIndexList usedSlots;
    bool isChanged = false;
    bool hasLostEntries = false;
};

}  // namespace Zelk
