#include "engine/base/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <mutex>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

[[noreturn]] void Fail(std::string_view doing, const std::string& path, int reason) {
    throw IoError(std::string(doing) + " '" + path + "' failed: " + std::strerror(reason) + ".");
}

Files::Stamp StampOf(const struct stat& status) {
    return {status.st_ino, status.st_mtim.tv_sec * 1'000'000'000 + status.st_mtim.tv_nsec};
}

/// 0 when there is no such file.
std::int64_t SizeOf(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? status.st_size : 0;
}

class OpenFile {
public:
    OpenFile(std::string_view doing, const std::string& path, int flags)
        : doing(doing), path(path), descriptor(open(path.c_str(), flags | O_CLOEXEC, 0666)) {
        if (descriptor < 0) Fail(doing, path, errno);
    }
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() { close(descriptor); }

    std::string ReadAll() const {
        struct stat status;
        Check(fstat(descriptor, &status));
        // One byte more shows the end. Some files do not know their size, and others grow meanwhile.
        std::string content(std::size_t(status.st_size) + 1, '\0');
        std::size_t size = 0;
        for (;;) {
            ssize_t count = Repeat([&] { return read(descriptor, &content[size], content.size() - size); });
            if (count == 0) break;
            size += std::size_t(count);
            if (size == content.size()) content.resize(size * 2 + 4096);
        }
        content.resize(size);
        return content;
    }
    void WriteAll(std::string_view content) const {
        while (!content.empty())
            content.remove_prefix(
                std::size_t(Repeat([&] { return write(descriptor, content.data(), content.size()); })));
    }
    /// What was there may have been longer.
    void EndAt(std::size_t size) const { Check(ftruncate(descriptor, off_t(size))); }
    /// The system's own times are the same for some milliseconds, and on some disks for two seconds, in which
    /// others may write too. So each time is later than the former one.
    void RenewStamp(const std::optional<Files::Stamp>& former) const {
        timespec times[] = {{0, UTIME_OMIT}, {}};
        clock_gettime(CLOCK_REALTIME, &times[1]);
        futimens(descriptor, times);
        struct stat status;
        if (!former || fstat(descriptor, &status) != 0 || StampOf(status).nanoseconds > former->nanoseconds)
            return;
        times[1] = {former->nanoseconds / 1'000'000'000 + 2, 0};
        futimens(descriptor, times);
    }
    void Flush() const {
        // Some file systems have nothing to flush, least of all folders.
        if (fsync(descriptor) != 0 && errno != EINVAL) Fail(doing, path, errno);
    }

private:
    void Check(int result) const {
        if (result < 0) Fail(doing, path, errno);
    }
    template <class Call>
    ssize_t Repeat(Call call) const {
        for (;;) {
            ssize_t result = call();
            if (result >= 0) return result;
            if (errno != EINTR) Fail(doing, path, errno);
        }
    }

    std::string_view doing;
    const std::string& path;
    int descriptor;
};

std::string FolderOf(const std::string& path) {
    std::string folder = std::filesystem::path(path).parent_path().string();
    return folder.empty() ? "." : folder;
}

/// What a link leads to, as that is what is written. A file has that one name also before it is there.
std::string TargetOf(const std::string& path) {
    std::error_code missing;
    std::filesystem::path target = std::filesystem::canonical(path, missing);
    if (missing)
        target = std::filesystem::canonical(FolderOf(path), missing) / std::filesystem::path(path).filename();
    return missing ? path : target.string();
}

/// Where the new content of a file stands until it takes its place. What is also elsewhere goes: that would
/// be written over.
std::string FreshNameOf(const std::string& path) {
    std::string fresh = path + ".new";
    struct stat status;
    if (lstat(fresh.c_str(), &status) == 0 && (S_ISLNK(status.st_mode) || status.st_nlink > 1))
        unlink(fresh.c_str());
    return fresh;
}

/// A link leads to it, or to a folder above it, and its target is missing, perhaps with a whole disk.
bool IsAway(const std::string& path) {
    for (std::filesystem::path part = path; !part.empty(); part = part.parent_path()) {
        struct stat status;
        if (lstat(part.c_str(), &status) == 0)
            return S_ISLNK(status.st_mode) && access(part.c_str(), F_OK) != 0;
    }
    return false;
}

/// Calls the standard library and makes its errors ours.
template <class Call>
auto Checked(std::string_view doing, const std::string& path, Call call) {
    try {
        return call();
    } catch (const std::filesystem::filesystem_error& error) {
        Fail(doing, path, error.code().value());
    }
}

}  // namespace

std::string Files::Read(const std::string& path) { return OpenFile("Reading", path, O_RDONLY).ReadAll(); }

std::optional<std::string> Files::TryRead(const std::string& path) {
    if (!Exists(path)) return {};
    return Read(path);
}

void Files::Write(const std::string& path, std::string_view content) {
    OpenFile("Writing", path, O_WRONLY | O_CREAT | O_TRUNC).WriteAll(content);
}

void Files::Replace(const std::string& link, std::string_view content) {
    const std::string path = TargetOf(link);
    // Two threads that replace one file must not write the same new one.
    static std::mutex locks[16];
    std::lock_guard guard(locks[std::hash<std::string>()(path) % std::size(locks)]);
    const std::string fresh = FreshNameOf(path);
    std::optional<Stamp> former = TryGetStamp(path);
    try {
        OpenFile file("Writing", fresh, O_WRONLY | O_CREAT);
        file.WriteAll(content);
        file.EndAt(content.size());
        file.RenewStamp(former);
        file.Flush();
        Rename(fresh, path);
    } catch (...) {
        unlink(fresh.c_str());
        throw;
    }
    Flush(FolderOf(path));
}

void Files::KeepRoom(const std::string& path) {
    // Also to be read: where the disk cannot keep room, that is done by hand.
    int descriptor = open(FreshNameOf(TargetOf(path)).c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (descriptor < 0) return;
    // Some at least, where there is not much left.
    for (int times : {1, 3}) posix_fallocate(descriptor, 0, times * SizeOf(path));
    close(descriptor);
}

void Files::Flush(const std::string& path) { OpenFile("Flushing", path, O_RDONLY).Flush(); }

std::optional<Files::Stamp> Files::TryGetStamp(const std::string& path) {
    struct stat status;
    if (stat(path.c_str(), &status) != 0) return {};
    return StampOf(status);
}

bool Files::Exists(const std::string& path) {
    // What cannot be told apart from an unreadable file is there: reading it then gives the reason.
    return access(path.c_str(), F_OK) == 0 || (errno != ENOENT && errno != ENOTDIR) || IsAway(path);
}

void Files::CreateFolder(const std::string& path) {
    Checked("Making the folder", path, [&] { std::filesystem::create_directories(path); });
}

void Files::Delete(const std::string& path) {
    Checked("Deleting", path, [&] { std::filesystem::remove_all(path); });
}

void Files::Rename(const std::string& from, const std::string& to) {
    if (rename(from.c_str(), to.c_str()) != 0) Fail("Renaming to '" + to + "' of", from, errno);
}

std::vector<std::string> Files::List(const std::string& folder) {
    return Checked("Listing", folder, [&] {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            names.push_back(entry.path().filename().string());
        std::ranges::sort(names);
        return names;
    });
}

std::vector<std::string> Files::ListAll(const std::string& folder) {
    return Checked("Listing", folder, [&] {
        std::vector<std::string> paths;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
            if (!entry.is_directory()) paths.push_back(entry.path().lexically_relative(folder).string());
        std::ranges::sort(paths);
        return paths;
    });
}

FolderLock::FolderLock(const std::string& file) {
    threads.lock();
    std::string path = FolderOf(file);
    std::optional<Files::Stamp> stamp = Files::TryGetStamp(path);
    if (!stamp || locked.contains(stamp->file)) return;
    descriptor = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    while (flock(descriptor, LOCK_EX) != 0 && errno == EINTR) {
    }
    folder = stamp->file;
    locked.insert(folder);
}

FolderLock::~FolderLock() {
    if (descriptor >= 0) {
        locked.erase(folder);
        close(descriptor);
    }
    threads.unlock();
}

}  // namespace Engine
