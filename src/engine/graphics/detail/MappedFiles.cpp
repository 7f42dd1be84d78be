#include "engine/graphics/detail/MappedFiles.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/mman.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <cinttypes>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

namespace Engine::Detail {

namespace fs = std::filesystem;

namespace {

/// Some file systems write each change to a new place, for which there may be no room later.
bool KeepsItsPlace(int file) {
    struct statfs system{};
    return fstatfs(file, &system) != 0 || system.f_type != BTRFS_SUPER_MAGIC;
}

}  // namespace

void FillMappedFiles() {
    std::ifstream maps("/proc/self/maps");
    for (std::string line; std::getline(maps, line);) {
        // 7f5c2a000000-7f5c2a141000 rw-s 00000000 fe:00 1234    /home/ann/.cache/shaders/index
        std::uintptr_t begin = 0, end = 0;
        std::uint64_t offset = 0;
        int path = 0;
        std::sscanf(line.c_str(), "%" SCNxPTR "-%" SCNxPTR " rw-s %" SCNx64 " %*s %*s %n", &begin, &end,
                    &offset, &path);
        if (path == 0) continue;
        const char* name = &line[std::size_t(path)];
        std::error_code error;
        // Devices have no size.
        std::uintmax_t length = fs::file_size(name, error);
        if (error || length == 0) continue;
        int file = open(name, O_RDWR | O_CLOEXEC);
        if (file < 0) continue;
        // An attempt that fails would take the last bytes from what the player saves.
        bool hasRoom = fs::space(name, error).available > length;
        if (!hasRoom || !KeepsItsPlace(file) || posix_fallocate(file, 0, off_t(length)) != 0) {
            std::size_t size = end - begin;
            void* own = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
            if (own != MAP_FAILED && pread(file, own, size, off_t(offset)) >= 0)
                mremap(own, size, size, MREMAP_MAYMOVE | MREMAP_FIXED, reinterpret_cast<void*>(begin));
        }
        close(file);
    }
}

}  // namespace Engine::Detail
