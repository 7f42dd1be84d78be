/*
 * Damages a good container file, loads it, changes it and loads the result again. A damaged file
 * may be refused with a FormatError, but once it is loaded, the image must work like any other and
 * lose nothing on the way to its second reading. Mend decides how deep the damage gets: without
 * it, most changes to a slot would already end at the hash.
 */
#include <cstring>

#include "engine/base/Log.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/save_data/boxes/detail/FileBoxImage.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"
#include "zelk/save_data/fuzz/Damage.h"

namespace Zelk {
namespace {

std::string MakeFile() {
    // The twelve entries have 1 to 122 bytes, 738 together, and fit into the 872 left beside 64
    // slots.
    FileBoxImage image(9000, 64);
    for (int i = 0; i < 12; i++)
        image.Write("Record" + std::to_string(i), std::string(std::size_t(i * 11 + 1), char('a' + i)),
                    {1, 0});
    // Leaves a marked slot and a gap between blocks for the damage to work on.
    image.Remove("Record3");
    return image.GetFile();
}

/// Makes damaged slots pass their hash, or hardly anything behind it would be tried.
void Mend(std::string& file) {
    // Goes by the length of the file, as the damage may have cut it short. It also runs on past
    // the last slot into the blocks, which does no harm, since content has no hash.
    for (int slot = 0; FileBoxImage::headerSize + (slot + 1) * FileBoxImage::infoSize <= int(file.size());
         slot++) {
        char* start = &file[std::size_t(FileBoxImage::headerSize + slot * FileBoxImage::infoSize)];
        std::uint32_t position, size;
        std::memcpy(&position, start + 4, 4);
        std::memcpy(&size, start + 18, 4);
        std::uint32_t mask = std::uint32_t(slot) ^ Stored::containerMask;
        std::string_view name(start + 22, strnlen(start + 22, FileBoxImage::nameSize));
        // Must add the same values in the same order as EntryHash, with position and size
        // unmasked.
        std::int32_t hash =
            HashCalculator::Start().Add(slot).Add(name).Add(position ^ mask).Add(size ^ mask).Finish();
        std::memcpy(start + 14, &hash, 4);
    }
}

std::map<std::string, std::string> Read(const FileBoxImage& image) {
    std::map<std::string, std::string> entries;
    for (const FileBoxKey& key : image.GetKeys()) entries[key.Value()] = image.GetBytes(*image.TryFind(key));
    return entries;
}

}  // namespace
}  // namespace Zelk

/// Whatever is left of a damaged file can be read, changed, and read again as it was.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* input, std::size_t size) {
    using namespace Zelk;
    static const std::string whole = MakeFile();
    Log::Listener quiet([](const Log::Entry&) {});
    std::string file = Damage(whole, input, size);
    if (size > 0 && input[size - 1] % 2) Mend(file);
    // Any exception but a FormatError leaves the function, and the fuzzer reports it.
    try {
        FileBoxImage image = FileBoxImage::Load(file, false);
        image.Fit(9000, 64);
        // Even numbers keep their names and replace old entries, odd ones become Record101 to
        // Record169. These 70 entries are too many for 64 slots, so slots must be added on the
        // way.
        for (int i = 0; i < 70; i++)
            image.Write("Record" + std::to_string(i % 2 * 100 + i), std::string(std::size_t(i + 1), 'x'), {});
        image.Remove("Record5");
        auto entries = Read(image);
        // Record4 was written with i = 4, so it has five letters. Record5 is none of the 70 names,
        // so removing it leaves them all.
        if (entries.size() < 69 || entries["Record4"] != "xxxxx") __builtin_trap();
        FileBoxImage again = FileBoxImage::Load(image.GetFile(), false);
        if (Read(again) != entries || again.HasLostEntries()) __builtin_trap();
    } catch (const FormatError&) {
    }
    return 0;
}
