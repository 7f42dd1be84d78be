/*
 * Keeps the entries of one save file in memory and writes them back on Flush or Close. Create
 * opens the box, and the constructor loads an existing file or begins with an empty image; a
 * damaged file is put aside under another name. Reading and writing work on the image under the
 * lock of Monitor, and Image() throws once the box is closed. The stamp remembers which state of
 * the file the image belongs to, so that Flush notices when something else has changed it.
 */
#include "save_data/FileBox.h"

#include <cstdlib>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "save_data/ShuffleStringUtil.h"
#include "save_data/detail/FileBoxImage.h"
#include "save_data/detail/StoredConstants.h"

namespace Zelk {
namespace {

/// A name that nothing has yet, so that an earlier file that was kept is not lost.
std::string NameAside(const std::string& path) {
    // With ".damaged" and ".damaged2" already there, the result ends in ".damaged3".
    std::string aside = path + ".damaged";
    for (int number = 2; number < 10 && Files::Exists(aside); number++)
        aside = path + ".damaged" + std::to_string(number);
    return aside;
}

}  // namespace

std::string FileBox::GetPath(const std::string& internalPersistentDataPath, std::string_view slot) {
    // Escaping follows the shuffling, so it covers whatever characters come out of it. "%" must go
    // before "/": "a/b" becomes "a%2Fb", while the other order would turn that into "a%252Fb".
    std::string name = ShuffleStringUtil::ShuffleString("FileBox" + std::string(slot), Stored::fileNameCode);
    // Kinds are free texts, but never another folder.
    name = ReplaceAll(ReplaceAll(name, "%", "%25"), "/", "%2F");
    return internalPersistentDataPath + "/mzowq/" + name;
}

// Returns null when opening fails, after logging the reason, so callers have to check the result.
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

// Works on the file alone; a box that is still open on the same path keeps its image.
void FileBox::Delete(const std::string& internalPersistentDataPath, std::string_view slot) {
    Log::Guard(Format("Deleting the file box '{0}'", slot),
               [&] { Files::Delete(GetPath(internalPersistentDataPath, slot)); });
}

FileBox::FileBox(std::string filePath, bool load, std::int64_t firstCapacity, int firstMaxEntry)
    : path(std::move(filePath)) {
    // A negative capacity stands for a fixed one: -4096 means 4096 with isFixed true.
    std::int64_t capacity = std::abs(firstCapacity);
    bool isFixed = firstCapacity < 0;
    if (load) Load(capacity, firstMaxEntry, isFixed);
    // Also reached when Load has put an unreadable file aside and left no image.
    if (!image) image = std::make_unique<FileBoxImage>(capacity, firstMaxEntry, isFixed);
}

void FileBox::Load(std::int64_t capacity, int maxEntry, bool isFixed) {
    try {
        // Taken before the reading: if the file changes in between, the stamp no longer fits and
        // Flush will notice.
        stamp = Files::TryGetStamp(path);
        std::string bytes = Files::Read(path);
        image = std::make_unique<FileBoxImage>(FileBoxImage::Load(bytes, capacity, maxEntry, isFixed));
        if (!image->HasLostEntries()) return;
        // The entries that could be read stay in use, while the bytes as they were found go into a
        // copy.
        std::string aside = NameAside(path);
        Log::Error("A file box was damaged; it is kept as '" + aside + "'.");
        Files::Write(aside, bytes);
    } catch (...) {
        Log::Exception(std::current_exception(), "Loading the file box '" + path + "'");
        // The image was loaded and just the copy failed, so its entries are kept.
        if (image) return;
        std::string aside = NameAside(path);
        // Moves the old file out of the way of the next Flush. If this throws too, the constructor
        // fails and Create returns null.
        Files::Rename(path, aside);
        Log::Error("The file box begins empty; the old file is kept as '" + aside + "'.");
    }
}

FileBox::~FileBox() {
    // An exception that leaves a destructor would end the program, so closing runs inside a guard.
    Log::Guard("Closing the file box '" + path + "'", [this] { Close(); });
}

std::vector<FileBoxKey> FileBox::GetFiles() {
    std::lock_guard guard(Monitor());
    return Image().GetKeys();
}

// Takes the data over and disposes it on every way out past the first check, exceptions included.
// Empty data is ignored and does not remove an existing entry.
void FileBox::Write(const FileBoxKey& key, SaveRawData data) {
    if (data.IsEmpty()) return;
    struct Disposing {
        ~Disposing() { data.Dispose(); }
        SaveRawData& data;
    } disposing{data};
    std::lock_guard guard(Monitor());
    Image().Write(key, data.GetBinaryData().View(), data.Version());
}

SaveRawData FileBox::Read(const FileBoxKey& key) {
    std::lock_guard guard(Monitor());
    const FileBoxImage::Entity* entity = Image().TryFind(key);
    if (!entity) return {};
    // The bytes go into a string of their own while the lock is held, so later changes to the
    // image do not reach the caller. A missing entry gives empty data.
    return SaveRawData(ByteRange(std::string(Image().GetBytes(*entity))), entity->version);
}

void FileBox::Remove(const FileBoxKey& key) {
    std::lock_guard guard(Monitor());
    Image().Remove(key);
}

void FileBox::Flush() {
    std::lock_guard guard(Monitor());
    // A closed box, an unchanged one and one without a path have nothing to write.
    if (!image || !image->IsChanged() || path.empty()) return;
    if (auto slash = path.rfind('/'); slash != path.npos) Files::CreateFolder(path.substr(0, slash));
    // Another game may run, or somebody has tidied up: then changes alone would make a mixture of two files.
    if (Files::TryGetStamp(path) != stamp) image->ForgetFile();
    image->Flush(path);
    // Taken again after writing, or the next Flush would mistake its own file for a foreign one.
    stamp = Files::TryGetStamp(path);
    Log::Information("Commit");
}

void FileBox::Close() {
    std::lock_guard guard(Monitor());
    // Flush locks the same Monitor again, so that lock must let one thread in twice. If Flush
    // throws, the image stays and the box remains open.
    Flush();
    image.reset();
}

std::int64_t FileBox::GetSaveDataSize(const FileBoxKey& key) {
    std::lock_guard guard(Monitor());
    const FileBoxImage::Entity* entity = Image().TryFind(key);
    return entity ? entity->size : 0;
}

std::shared_ptr<ByteStream> FileBox::GetStream() {
    std::lock_guard guard(Monitor());
    return std::make_shared<MemoryStream>(ByteRange(Image().GetFile()));
}

std::int64_t FileBox::UsedSize() {
    std::lock_guard guard(Monitor());
    return Image().GetUsedSize();
}

std::int64_t FileBox::TotalSize() {
    std::lock_guard guard(Monitor());
    // Gives 0 for a closed box, where the other sizes throw.
    return image ? std::int64_t(image->GetFile().size()) : 0;
}

int FileBox::GetEntryCount() {
    std::lock_guard guard(Monitor());
    return Image().GetEntryCount();
}

std::int64_t FileBox::GetEmptySpace() {
    std::lock_guard guard(Monitor());
    return Image().GetEmptySpace();
}

// To be called with Monitor held; the reference ends when Close drops the image.
FileBoxImage& FileBox::Image() {
    if (!image) throw InvalidOperationError("FileBox: it is closed.");
    return *image;
}

}  // namespace Zelk
