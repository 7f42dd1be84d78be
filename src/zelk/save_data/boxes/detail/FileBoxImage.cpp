/*
 * Keeps a container file as one string of bytes in the very layout of the disk, beside three
 * things drawn from it: the entries by name, the used slots and the free blocks. Load fills these
 * from the slots, and Claim then settles which entries may keep their blocks. Write and Remove
 * must change the bytes and all three together, or a later Write could lay one entry over another.
 * When room or slots run out, FindEmpty has Restructure copy everything into a new image, which
 * then replaces this one.
 */
#include "zelk/save_data/boxes/detail/FileBoxImage.h"

#include <algorithm>
#include <cstring>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"

namespace Zelk {
namespace {

constexpr std::uint8_t formatVersion = 6;
constexpr int countCopies = 4;
// Restructure never makes a file longer than this, so growth ends here and the entry that needed
// more gets an exception.
constexpr std::int64_t longestFile = INT32_MAX;

std::uint32_t Check(std::uint32_t number) { return std::uint32_t(HashExt::GetSimpleHashCode(number)); }

// The version and the content are not part of it, so damage there goes unnoticed by ReadSlot. The
// fuzzer adds the same values in the same order.
std::uint32_t EntryHash(int slot, std::string_view name, std::uint32_t position, std::uint32_t size) {
    return std::uint32_t(HashCalculator::Start().Add(slot).Add(name).Add(position).Add(size).Finish());
}

/// Of what stands in the slot; the way back is the same.
std::uint32_t Mask(std::uint32_t number, int slot) {
    // For slot 1 the mask is 0x5A17C39A, so the same position looks different in each slot.
    return number ^ std::uint32_t(slot) ^ Stored::containerMask;
}

}  // namespace

// A capacity below the header and slots is raised to them, and then there is no free space at all.
// 64 slots take 256 + 64 * 123 = 8128 bytes, so 9000 bytes leave 872 for entries.
FileBoxImage::FileBoxImage(std::int64_t capacity, int maxEntry, bool isFixed)
    : slotCount(FindIndexList::Align(maxEntry)), isFixed(isFixed), usedSlots(slotCount) {
    bytes.resize(std::size_t(std::max(capacity, InfoSpace())));
    bytes[0] = formatVersion;
    for (std::uint32_t copy = 0; copy < countCopies; copy++) {
        // Each copy is stored with another offset: 64 slots are written as 64, 7983, 15902 and
        // 23821. Load takes the offset off again.
        std::uint32_t stored = std::uint32_t(slotCount) + copy * Stored::countCopyOffset;
        WriteNumber(4 + copy * 8, stored);
        WriteNumber(8 + copy * 8, Check(stored));
    }
    freeSpace.Add(InfoSpace(), Length() - InfoSpace());
}

FileBoxImage FileBoxImage::Load(std::string bytes, bool isFixed) {
    // A later format version is let through. The length must be tested first, because the counts
    // are read from the header without further checks.
    if (bytes.size() < headerSize || std::uint8_t(bytes[0]) < formatVersion)
        throw FormatError("The file is no file box.");
    FileBoxImage image(0, 0, isFixed);
    image.bytes = std::move(bytes);
    std::int64_t slots = -1;
    // One good copy is enough; when several are good, the last one counts.
    for (std::uint32_t copy = 0; copy < countCopies; copy++) {
        std::uint32_t stored = image.ReadNumber(4 + copy * 8);
        if (image.ReadNumber(8 + copy * 8) == Check(stored))
            slots = std::int32_t(stored - copy * Stored::countCopyOffset);
    }
    // After this all slots lie within the bytes, which ReadSlot relies on.
    if (slots < 0 || slots % 64 != 0 || InfoSpace(slots) > image.Length())
        throw FormatError("The file box has lost its index.");
    // Must be set before the slots are read, as ReadSlot takes every position before the end of
    // the slots for damage.
    image.slotCount = int(slots);
    for (int index = 0; index < image.slotCount; index++) image.ReadSlot(index);
    image.Claim();
    return image;
}

// Takes one slot into the entries, or clears it when it is damaged. Whether blocks overlap is left
// to Claim, which needs to know all entries.
void FileBoxImage::ReadSlot(int index) {
    std::size_t start = SlotStart(index);
    // Slots never used and slots that Remove has marked end here, without a message.
    if (ReadNumber(start) != Check(std::uint32_t(index))) return;
    std::uint32_t position = Mask(ReadNumber(start + 4), index);
    std::uint32_t storedHash = ReadNumber(start + 14);
    std::uint32_t size = Mask(ReadNumber(start + 18), index);
    const char* letters = &bytes[start + 22];
    // A name of 101 bytes fills the slot to its end and has no zero behind it.
    std::string name(letters, strnlen(letters, nameSize));
    std::uint32_t hash = EntryHash(index, name, position, size);

    std::string damage;
    if (name.empty())
        damage = Format("FileBox No Name {0}", index);
    else if (hash != storedHash)
        damage = Format("FileBox Bad Hash {0}!={1} : {2} {3}", std::int32_t(storedHash), std::int32_t(hash),
                        index, name);
    else if (position < InfoSpace() || position > Length())
        damage = Format("FileBox Bad Position {0} : {1} {2}", std::int32_t(position), index, name);
    else if (std::int64_t(position) + size > Length())
        damage = Format("FileBox Bad Size {0} : {1} {2}", std::int32_t(size), index, name);

    if (damage.empty()) {
        SaveDataVersion version{std::uint8_t(bytes[start + 8]), std::uint8_t(bytes[start + 9])};
        Entity entity{index, position, size, version};
        auto [place, isNew] = entities.try_emplace(name, entity);
        if (isNew) return;
        // Where older programs were cut short, the old entry and the new one are left.
        std::swap(place->second, entity);
        // Of two slots with one name the later stays: with slots 3 and 7, the entry of 7 is kept
        // and slot 3 is cleared below. This does not count as a lost entry.
        index = entity.index;
    } else {
        Log::Error(damage);
        hasLostEntries = true;
    }
    // The slot could come to life again in a longer file.
    std::fill_n(&bytes[SlotStart(index)], infoSize, '\0');
    // The cleared slot is only in memory so far.
    isChanged = true;
}

/// Finds out what is free.
void FileBoxImage::Claim() {
    // All room counts as free at first, and each entry takes its block out of it, in the order of
    // the names. Where two blocks overlap, the second finds its room taken and is dropped. An
    // entry of size 0 is dropped as well, since Take refuses it.
    usedSlots.Create(slotCount);
    freeSpace = {};
    freeSpace.Add(InfoSpace(), Length() - InfoSpace());
    std::erase_if(entities, [&](const auto& entry) {
        const auto& [key, entity] = entry;
        if (freeSpace.Take(entity.position, entity.size)) {
            usedSlots.SetIndex(entity.index);
            return false;
        }
        Log::Error(
            Format("bad data {0} {1} {2} - {3}", entity.index, key.Value(), entity.position, entity.size));
        std::fill_n(&bytes[SlotStart(entity.index)], infoSize, '\0');
        isChanged = hasLostEntries = true;
        return true;
    });
}

// Slots are counted anew when fewer than half are in use, and the length when less than half is
// used. With 100000 bytes, 20000 of them used, and a first capacity of 9000, the file shrinks to
// 40000.
void FileBoxImage::Fit(std::int64_t firstCapacity, int firstMaxEntry) {
    int slots = slotCount;
    if (slots > 2 * GetEntryCount())
        slots = FindIndexList::Align(std::max(firstMaxEntry, 2 * GetEntryCount()));
    std::int64_t capacity = std::max(Length(), firstCapacity);
    std::int64_t used = GetUsedSize();
    if (capacity > 2 * used) capacity = std::max(firstCapacity, 2 * used);
    // More slots than the file had need room, too.
    std::int64_t needed = used - InfoSpace() + InfoSpace(slots);
    // A fixed file keeps its slots when the wanted number would not fit; any other file gets
    // longer instead.
    if (isFixed && needed > capacity) slots = slotCount;
    if (!isFixed) capacity = std::max(capacity, needed);
    if (slots != slotCount || capacity != Length()) Restructure(capacity, slots);
}

bool FileBoxImage::CanName(std::string_view name) {
    // A zero byte within a name would end it early when ReadSlot reads it back.
    return !name.empty() && name.size() <= nameSize && name.find('\0') == name.npos;
}

const FileBoxImage::Entity* FileBoxImage::TryFind(const FileBoxKey& key) const {
    auto found = entities.find(key);
    return found == entities.end() ? nullptr : &found->second;
}

std::string_view FileBoxImage::GetBytes(const Entity& entity) const {
    // The view points into the bytes, so it must not be used after a Write, which may replace
    // them.
    return std::string_view(bytes).substr(std::size_t(entity.position), std::size_t(entity.size));
}

std::vector<FileBoxKey> FileBoxImage::GetKeys() const {
    std::vector<FileBoxKey> keys;
    for (const auto& [key, entity] : entities) keys.push_back(key);
    return keys;
}

std::int64_t FileBoxImage::GetUsedSize() const {
    std::int64_t size = InfoSpace();
    for (const auto& [key, entity] : entities) size += entity.size;
    return size;
}

// An entry of the same name is removed first, so that its room can serve the new content. The
// content must not be a view from GetBytes of this image, because FindEmpty may replace the bytes
// before they are copied.
void FileBoxImage::Write(const FileBoxKey& key, std::string_view content, SaveDataVersion version) {
    if (!CanName(key.Value()))
        throw ArgumentError("FileBox: '" + key.Value() + "' can't name an entry: 1 to 101 bytes are wanted.");
    // Empty content changes nothing: an entry already there stays as it is.
    if (content.empty()) return;
    std::string former;
    SaveDataVersion formerVersion;
    if (auto found = entities.find(key); found != entities.end()) {
        // A copy, since a Restructure may come before it is needed again.
        former = GetBytes(found->second);
        formerVersion = found->second.version;
        Remove(key);
    }
    Place place{};
    try {
        place = FindEmpty(std::int64_t(content.size()));
    } catch (const NotEnoughCapacityException&) {
        // Without a former entry this content is empty, and the call does nothing.
        Write(key, former, formerVersion);  // Its room is still free.
        throw;
    }
    Entity entity{place.index, place.position, std::int64_t(content.size()), version};
    content.copy(&bytes[std::size_t(entity.position)], content.size());
    WriteSlot(entity, key.Value());
    usedSlots.SetIndex(entity.index);
    freeSpace.Take(entity.position, entity.size);
    entities.emplace(key, entity);
    isChanged = true;
}

void FileBoxImage::Remove(const FileBoxKey& key) {
    auto found = entities.find(key);
    if (found == entities.end()) return;
    const Entity& entity = found->second;
    std::size_t start = SlotStart(entity.index);
    // The check no longer fits the slot: slot 3 gets that of 104732 instead of 3, so ReadSlot
    // passes over it. Name and content stay in the bytes until something is written over them.
    WriteNumber(start, Check(std::uint32_t(entity.index) + Stored::deletionOffset));
    WriteNumber(start + 4, 0);
    usedSlots.ResetIndex(entity.index);
    freeSpace.Add(entity.position, entity.size);
    // Comes last, because the entity above is a reference into the map.
    entities.erase(found);
    isChanged = true;
}

void FileBoxImage::WriteSlot(const Entity& entity, const std::string& name) {
    std::size_t start = SlotStart(entity.index);
    auto position = std::uint32_t(entity.position), size = std::uint32_t(entity.size);
    // A removed slot still has its old name. Without the zeros, "Box" written over "Record10"
    // would be read as "Boxord10".
    std::fill_n(&bytes[start], infoSize, '\0');
    WriteNumber(start, Check(std::uint32_t(entity.index)));
    WriteNumber(start + 4, Mask(position, entity.index));
    bytes[start + 8] = char(entity.version.MajorVersion);
    bytes[start + 9] = char(entity.version.MinorVersion);
    WriteNumber(start + 14, EntryHash(entity.index, name, position, size));
    WriteNumber(start + 18, Mask(size, entity.index));
    name.copy(&bytes[start + 22], nameSize);
}

// Finds a block and a slot, and rebuilds the file until it has both. If no block is long enough,
// the gaps are joined first, and only then does the file grow: 9000 bytes become 9000 * 3 / 2 + 2
// * 100 = 13700 for an entry of 100. If only a slot is missing, there will be half as many again,
// within the present length if the free space allows it.
FileBoxImage::Place FileBoxImage::FindEmpty(std::int64_t dataSize) {
    // At the greatest length a Restructure gains nothing more, so the rounds must have an end.
    for (int round = 0; round < 8; round++) {
        std::optional<std::int64_t> position = freeSpace.TryFind(dataSize);
        int index = position ? usedSlots.FindEmptyIndex() : -1;
        if (index >= 0) return {index, *position};

        int slots = position ? std::max(slotCount * 3 / 2, 1) : slotCount;
        bool hasRoom = position && InfoSpace(slots) < freeSpace.Total();
        if (!position && round == 0)
            // Brings all free space together.
            Restructure(Length(), slotCount);
        else if (hasRoom)
            Restructure(Length(), slots);
        else if (isFixed)
            break;
        else
            Restructure(position ? Length() + InfoSpace(slots) : Length() * 3 / 2 + 2 * dataSize, slots);
    }
    throw NotEnoughCapacityException();
}

/// Lays everything out anew, one entry after the other.
void FileBoxImage::Restructure(std::int64_t capacity, int slots) {
    // Built apart from this image, which stays whole when an entry finds no room and the exception
    // leaves.
    FileBoxImage next(std::min(capacity, longestFile), slots, isFixed);
    for (const auto& [key, entity] : entities) {
        std::optional<std::int64_t> position = next.freeSpace.TryFind(entity.size);
        if (!position) throw NotEnoughCapacityException();
        // Slots are given out from 0 without gaps, so there must be at least as many slots as
        // entries.
        Entity moved{next.GetEntryCount(), *position, entity.size, entity.version};
        GetBytes(entity).copy(&next.bytes[std::size_t(moved.position)], std::size_t(moved.size));
        next.WriteSlot(moved, key.Value());
        next.usedSlots.SetIndex(moved.index);
        next.freeSpace.Take(moved.position, moved.size);
        // The entries come in the order of their names, so each belongs at the end.
        next.entities.emplace_hint(next.entities.end(), key, moved);
    }
    // The move below replaces the flags too, so they must be right in the new image.
    next.isChanged = true;
    next.hasLostEntries = hasLostEntries;
    *this = std::move(next);
}

std::uint32_t FileBoxImage::ReadNumber(std::size_t position) const {
    std::uint32_t number;
    // Numbers in slots start at places such as 256 + 14 = 270, which are not aligned for direct
    // access.
    std::memcpy(&number, &bytes[position], sizeof(number));
    return number;
}

void FileBoxImage::WriteNumber(std::size_t position, std::uint32_t number) {
    std::memcpy(&bytes[position], &number, sizeof(number));
}

}  // namespace Zelk
