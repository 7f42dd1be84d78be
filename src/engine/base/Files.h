#pragma once

#include <cstdint>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// Whole files and folders. Every failure throws an IoError with the path and the system's reason.
/// May be used on any thread.
class Files {
public:
    /// All bytes, text or not.
    static std::string Read(const std::string& path);
    /// Empty when there is no such file.
    static std::optional<std::string> TryRead(const std::string& path);
    static void Write(const std::string& path, std::string_view content);
    /// Either the old content or the new one is there at any moment, even when the power fails. Until then
    /// the new one stands beside it, under its name with ".new".
    static void Replace(const std::string& path, std::string_view content);
    /// Keeps room there for a file three times as long, as far as the disk has some: it may be full when the
    /// file is replaced the next time. Never throws.
    static void KeepRoom(const std::string& path);
    /// Returns when all that was written to the file has reached the disk.
    static void Flush(const std::string& path);

    /// Tells whether a file has changed: writing to it or replacing it gives it another stamp.
    struct Stamp {
        std::uint64_t file;
        std::int64_t nanoseconds;
        bool operator==(const Stamp&) const = default;
    };
    /// Empty when there is no such file.
    static std::optional<Stamp> TryGetStamp(const std::string& path);

    static bool Exists(const std::string& path);
    /// Makes the folder and all those above it. Does nothing when it exists.
    static void CreateFolder(const std::string& path);
    /// Deletes a file, or a folder with all that is in it. Does nothing when it does not exist.
    static void Delete(const std::string& path);
    static void Rename(const std::string& from, const std::string& to);
    /// Names in the folder, sorted.
    static std::vector<std::string> List(const std::string& folder);
    /// All files in and below the folder, by their paths from there, sorted.
    static std::vector<std::string> ListAll(const std::string& folder);
};

/// Locks the folder of a file while it lives: other programs that ask for the lock wait, and so do other
/// threads. The same thread may lock the folder again. Where a folder is missing or cannot be locked, only
/// threads wait; reading or writing there then fails with the reason.
class FolderLock {
public:
    explicit FolderLock(const std::string& file);
    FolderLock(const FolderLock&) = delete;
    ~FolderLock();

private:
    std::uint64_t folder = 0;
    int descriptor = -1;  // -1 when an outer lock of the same thread holds the folder.

    static inline std::recursive_mutex threads;
    static inline std::set<std::uint64_t> locked;
};

}  // namespace Engine
