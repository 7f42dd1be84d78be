#include "engine/graphics/detail/MappedFiles.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/magic.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/vfs.h>
#include <unistd.h>

#include <filesystem>

#include "engine/base/Files.h"
#include "engine/device/RecordingDevice.h"

namespace Engine {
namespace {

/// Where the disk is full, writing into a hole of a mapped file ends the program.
TEST(MappedFilesTest, HaveNoHolesOrLeaveTheDiskAlone) {
    RecordingDevice folders;
    constexpr std::size_t size = 1 << 20;
    for (bool isTooLarge : {false, true}) {
        std::string path = folders.CacheFolder() + "/shaders";
        Files::Write(path, "old");
        std::filesystem::resize_file(
            path, size + (isTooLarge ? std::filesystem::space(folders.CacheFolder()).capacity : 0));
        int file = open(path.c_str(), O_RDWR);
        void* place = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
        ASSERT_NE(place, MAP_FAILED);
        Detail::FillMappedFiles();
        auto* text = static_cast<char*>(place);
        EXPECT_EQ(std::string(text), "old");
        text[0] = 'b';

        struct stat status{};
        fstat(file, &status);
        struct statfs system{};
        fstatfs(file, &system);
        bool isOwn = isTooLarge || system.f_type == BTRFS_SUPER_MAGIC;
        EXPECT_EQ(std::size_t(status.st_blocks) * 512 >= size, !isOwn);
        char first = 0;
        EXPECT_EQ(pread(file, &first, 1, 0), 1);
        EXPECT_EQ(first, isOwn ? 'o' : 'b');
        munmap(place, size);
        close(file);
        Files::Delete(path);
    }
}

}  // namespace
}  // namespace Engine
