/*
 * Unpacks a tar archive into a temporary folder of its own and offers that folder to Assets as a
 * ContentFolder. The archive is first read completely in memory, with its paths checked, and only
 * then written to disk. OnEnd takes the same steps back: first the content folder goes, then the
 * files.
 */
#include "engine/assets/AssetBundle.h"

#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"

namespace Engine {

const Type<AssetBundle> AssetBundle::type{"AssetBundle"};

namespace {

using Contents = std::map<std::string, std::string_view>;

/// The path below the content folder. Throws when it leads elsewhere.
std::string CheckPath(const std::string& name) {
    // Resolves dots in the text alone, without looking at the disk: "a/../b" becomes "b", while
    // "models/../../x" becomes "../x" and is refused.
    std::filesystem::path path = std::filesystem::path(name).lexically_normal();
    if (path.empty() || path.is_absolute() || *path.begin() == "..")
        throw FormatError("a bundle may not write to '" + name + "'");
    return path.generic_string();
}

// The contents are views into the archive, which must outlive them. When a name occurs twice, the
// later file wins.
Contents ReadArchive(std::string_view archive) {
    constexpr std::size_t block = 512;
    constexpr const char* isNone = "a bundle is a tar archive, and this is none";
    if (archive.size() < block) throw FormatError(isNone);
    Contents files;
    // Empty blocks follow the last file.
    while (archive.size() >= block && archive[0]) {
        // Fields have a fixed length, and a shorter text ends at its first zero byte.
        auto field = [&](std::size_t at, std::size_t length) {
            std::string_view text = archive.substr(at, length);
            return std::string(text.substr(0, text.find('\0')));
        };
        if (field(257, 5) != "ustar") throw FormatError(isNone);
        std::string name = field(0, 100), folder = field(345, 155);
        // Tar writes sizes as octal digits: "00000000013" is 11 bytes.
        std::size_t size = std::strtoull(field(124, 12).c_str(), nullptr, 8);
        char kind = archive[156];
        archive.remove_prefix(block);
        if (size > archive.size()) throw FormatError("the bundle ends within '" + name + "'");
        if (kind == '0' || kind == '\0')
            files[CheckPath(folder.empty() ? name : folder + "/" + name)] = archive.substr(0, size);
        else if (kind != '5' && kind != 'g')  // Folders, and remarks about the whole archive.
            throw FormatError("the bundle has more than plain files with short names: '" + name + "'");
        // Contents fill whole blocks, so 700 bytes take (700 + 511) / 512 = 2 blocks, or 1024
        // bytes. The minimum covers an archive that stops right after its last file, without the
        // padding.
        archive.remove_prefix(std::min((size + block - 1) / block * block, archive.size()));
    }
    return files;
}

}  // namespace

AssetBundle::AssetBundle(std::string_view archive) {
    static int count = 0;
    // Comes before anything is written, so a damaged archive leaves no files behind.
    Contents files = ReadArchive(archive);
    // The process number separates programs that run at once, the counter separates bundles within
    // one.
    path = Device::Current().TemporaryFolder() + "/bundle" + std::to_string(getpid()) + "-" +
           std::to_string(++count);
    try {
        for (const auto& [name, content] : files) {
            std::string file = path + "/" + name;
            Files::CreateFolder(file.substr(0, file.rfind('/')));
            Files::Write(file, content);
        }
        // An archive without files has created no folder yet, but ContentFolder has to walk
        // through one.
        Files::CreateFolder(path);
        folder.emplace(path);
    } catch (...) {
        // OnEnd will not run for an object whose constructor throws, so the files are removed
        // here.
        Files::Delete(path);
        throw;
    }
}

void AssetBundle::OnEnd() {
    // Ends the loaded assets and takes the paths out of the index while the files still exist.
    folder.reset();
    Log::Guard("Clearing up after a bundle", [this] { Files::Delete(path); });
}

}  // namespace Engine
