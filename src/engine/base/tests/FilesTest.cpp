/*
 * Tests the file functions, and the Preferences stored through them, on a real Linux file system
 * with real links, threads and special files. The fixture makes a folder named after the process
 * before each test and deletes it afterwards, so tests start empty and processes running side by
 * side do not meet. Several tests depend on a replacement being prepared next to its target under
 * the same name with ".new" added, and check that this neighbour is neither left behind nor
 * mistaken for another file.
 */
#include "engine/base/Files.h"

#include <gmock/gmock.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cstddef>
#include <filesystem>
#include <future>
#include <thread>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class FilesTest : public testing::Test {
protected:
    FilesTest() { Files::CreateFolder(folder); }
    ~FilesTest() override { Files::Delete(folder); }

    const std::string folder = testing::TempDir() + "FilesTest" + std::to_string(getpid());
    // The name is outside ASCII, so the tests that use this path also cover UTF-8 names.
    const std::string path = folder + "/駅.dat";
    const std::string bytes = std::string(50'000, 'x');
};

TEST_F(FilesTest, ReadsWhatWasWritten) {
    // The length is given because the second byte is zero and would otherwise end the string. The
    // line ending and the byte that is not UTF-8 must also come back untouched.
    const std::string content("a\0\r\n\xFF", 5);
    Files::Write(path, content);
    EXPECT_EQ(Files::Read(path), content);
    std::string large(3'000'000, 'x');
    Files::Replace(path, large);
    EXPECT_EQ(Files::Read(path), large);
    // Writing nothing over three million bytes has to cut the file to length, not just write at
    // its start.
    Files::Write(path, "");
    EXPECT_EQ(Files::Read(path), "");
    EXPECT_THAT(Files::Read("/proc/self/status"), HasSubstr("Pid")) << "a file that does not know its size";
    EXPECT_EQ(Files::TryRead(folder + "/none"), std::nullopt);
}

TEST_F(FilesTest, ReplacesWholeFilesWhateverHappensMeanwhile) {
    Files::Write(path, "0");
    std::vector<std::thread> writers;
    for (char c : {'1', '2', '3'})
        writers.emplace_back([&, c] {
            for (int i = 0; i < 20; i++) Files::Replace(path, std::string(50'000, c));
        });
    for (int i = 0; i < 200; i++) {
        std::string seen = Files::Read(path);
        // A reader may see any of the contents but never a mixture or a part: the text must be
        // 50,000 times its own first character. An empty read fails too, because the lengths
        // differ.
        ASSERT_TRUE(seen == "0" || seen == std::string(50'000, seen[0]));
    }
    for (std::thread& writer : writers) writer.join();
    // No ".new" file may remain once all writers are done.
    EXPECT_THAT(Files::List(folder), ElementsAre("駅.dat"));
}

TEST_F(FilesTest, AFileInALinkedFolderIsTheSameBeforeItIsThere) {
    const std::string linked = folder + "/linked";
    // The link leads to the folder itself, so both names below mean one file. It is deleted in
    // every round, so the two writers start when there is no file yet by which to tell that.
    std::filesystem::create_directory_symlink(".", linked);
    for (int i = 0; i < 100; i++) {
        Files::Delete(path);
        std::vector<std::future<void>> writers;
        for (const std::string& name : {path, linked + "/駅.dat"})
            writers.push_back(std::async(std::launch::async, [&, name] { Files::Replace(name, bytes); }));
        // get() throws again whatever the writer's thread threw, so a failure there shows up here.
        for (std::future<void>& writer : writers) ASSERT_NO_THROW(writer.get()) << i;
        ASSERT_EQ(Files::Read(path), bytes) << i;
    }
}

TEST_F(FilesTest, KeepsRoomAlsoWhereTheDiskCannot) {
    Files::Write(path, bytes);
    // A seccomp filter cannot be taken off again, so this runs in the child process that
    // EXPECT_EXIT starts and leaves the other tests alone.
    auto keepRoomByHand = [this] {
        // The steps load the number of the system call and compare it with fallocate. On a match
        // the next step answers EOPNOTSUPP, as a disk without support would; otherwise that step
        // is skipped and the call is allowed.
        sock_filter steps[] = {BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
                               BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, __NR_fallocate, 0, 1),
                               BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EOPNOTSUPP),
                               BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW)};
        sock_fprog program{std::size(steps), steps};
        // Without this, a process lacking special rights may not install a filter.
        prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0);
        if (prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &program) != 0) _exit(2);
        Files::KeepRoom(path);
        _exit(0);
    };
    EXPECT_EXIT(keepRoomByHand(), testing::ExitedWithCode(0), "");
    // The child's work stays on the disk, so it can be measured here: 50,000 bytes in the file
    // make 150,000 in its neighbour.
    EXPECT_EQ(std::filesystem::file_size(path + ".new"), 3 * bytes.size());
}

TEST_F(FilesTest, ReplacesWhatALinkLeadsTo) {
    Files::CreateFolder(folder + "/disk");
    Files::Write(folder + "/disk/file", "1");
    // The target is relative to the folder of the link, not to the working directory. Replace has
    // to follow it there; reading the target directly below shows that the link was not simply
    // overwritten.
    std::filesystem::create_symlink("disk/file", path);
    Files::Replace(path, "2");
    EXPECT_EQ(Files::Read(folder + "/disk/file"), "2");
}

TEST_F(FilesTest, WritesOverNothingThatOnlyLooksLikeItsOwn) {
    const std::string other = folder + "/other", fresh = path + ".new";
    Files::Write(path, "1");
    Files::Write(other, "other");
    auto symbolic = [&] { std::filesystem::create_symlink(other, fresh); };
    // A hard link looks like any ordinary file, so refusing to follow symbolic links is not enough
    // to protect the other file.
    auto hard = [&] { std::filesystem::create_hard_link(other, fresh); };
    for (const std::function<void()>& link : {std::function<void()>(symbolic), std::function<void()>(hard)}) {
        link();
        Files::KeepRoom(path);
        EXPECT_EQ(Files::Read(other), "other");
        // Only the link goes, not what it leads to. The name must be free again, since making a
        // link fails where something already exists.
        Files::Delete(fresh);
        link();
        Files::Replace(path, "2");
        EXPECT_EQ(Files::Read(other), "other");
        EXPECT_EQ(Files::Read(path), "2");
    }
}

// A disk is not there yet, and a link leads to it.
TEST_F(FilesTest, WhatLiesBehindADanglingLinkMayBeThere) {
    const std::string disk = folder + "/disk", link = folder + "/link";
    std::filesystem::create_symlink(disk, link);
    for (const std::string& file : {link, link + "/a", link + "/b/c"}) {
        // A link without its target does not count as a missing file: it exists, and reading it or
        // anything below it throws. Once the folder is there, the same paths are plainly absent
        // and give nullopt.
        EXPECT_TRUE(Files::Exists(file)) << file;
        EXPECT_THROW(Files::TryRead(file), IoError) << file;
    }
    Files::CreateFolder(disk);
    EXPECT_EQ(Files::TryRead(link + "/a"), std::nullopt);
    EXPECT_EQ(Files::TryRead(link + "/b/c"), std::nullopt);
}

TEST_F(FilesTest, KnowsFolders) {
    Files::CreateFolder(folder + "/b/c");
    // Making a folder that exists is no error, and neither is deleting one that is gone, as the
    // second Delete below shows.
    Files::CreateFolder(folder + "/b/c");
    Files::Write(folder + "/b/c/2", "");
    Files::Write(folder + "/b/1", "");
    Files::Write(folder + "/a", "");
    EXPECT_THAT(Files::List(folder), ElementsAre("a", "b"));
    // List names the direct entries, folders included. ListAll goes down the tree and names files
    // only, relative to the folder, so "b" and "b/c" do not appear by themselves.
    EXPECT_THAT(Files::ListAll(folder), ElementsAre("a", "b/1", "b/c/2"));
    Files::Rename(folder + "/b", folder + "/d");
    EXPECT_TRUE(Files::Exists(folder + "/d/c/2"));
    Files::Delete(folder + "/d");
    Files::Delete(folder + "/d");
    EXPECT_THAT(Files::List(folder), ElementsAre("a"));
}

TEST_F(FilesTest, FailuresNamePathAndReason) {
    Files::Write(folder + "/file", "");
    const std::string missing = folder + "/none/x";
    // Each call is paired with a part of the message it must give. /dev/full is a Linux device
    // that answers every write with "No space left on device", which gives a full disk without
    // filling one.
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { Files::Read(missing); }, "Reading '" + missing + "' failed: No such file or directory."},
        {[&] { Files::Read(folder); }, "Reading '" + folder + "' failed: Is a directory."},
        {[&] { Files::Write(missing, ""); }, "Writing '" + missing + "' failed: No such file or directory."},
        {[&] { Files::Replace(missing, ""); },
         "Writing '" + missing + ".new' failed: No such file or directory."},
        {[&] { Files::Flush(missing); }, "Flushing '" + missing + "' failed: No such file or directory."},
        {[&] { Files::List(missing); }, "Listing '" + missing + "' failed: No such file or directory."},
        {[&] { Files::CreateFolder(folder + "/file/x"); },
         "Making the folder '" + folder + "/file/x' failed: Not a directory."},
        {[&] { Files::Rename(missing, folder + "/x"); }, "No such file or directory."},
        {[&] { Files::Replace("/dev/full/x", ""); }, "Not a directory."},
        {[&] { Files::Write("/dev/full", "x"); }, "Writing '/dev/full' failed: No space left on device."},
    };
    for (const auto& [call, text] : cases) {
        try {
            call();
            // Reached only if the call did not throw; an exception of another type would fail the
            // test as well.
            ADD_FAILURE() << text;
        } catch (const IoError& error) {
            EXPECT_THAT(error.what(), HasSubstr(text));
        }
    }
}

TEST_F(FilesTest, PreferencesLast) {
    const std::string file = folder + "/Preferences.json";
    // Holds what JSON must escape, a valid UTF-8 character, a control character and two bytes that
    // are not valid UTF-8 where they stand.
    const std::string odd = "\"\n\\駅\x01\x80 cut \xE9";
    {
        Preferences preferences(file);
        EXPECT_FALSE(preferences.Has("a"));
        EXPECT_EQ(preferences.Get("a"), "");
        preferences.Set("a", "1");
        preferences.Set("b", "");
        preferences.Set("odd" + odd, odd);
        preferences.Set("c", "2");
        EXPECT_TRUE(preferences.Save());
        // Changes after the last Save are lost when the object goes away: below, "c" is back and
        // "never" was not kept.
        preferences.Delete("c");
        preferences.Set("never", "saved");
    }
    Preferences preferences(file);
    EXPECT_EQ(preferences.Get("a"), "1");
    EXPECT_TRUE(preferences.Has("b"));
    EXPECT_TRUE(preferences.Has("c"));
    EXPECT_FALSE(preferences.Has("never"));
    // Each invalid byte has become U+FFFD, in the key as well as in the value, so the entry is
    // found only under the changed key. The rest comes back exactly.
    EXPECT_EQ(preferences.Get("odd\"\n\\駅\x01\uFFFD cut \uFFFD"), "\"\n\\駅\x01\uFFFD cut \uFFFD");
    preferences.Delete("c");
    EXPECT_TRUE(preferences.Save());
    EXPECT_FALSE(Preferences(file).Has("c"));
}

TEST_F(FilesTest, DamagedPreferencesAreKeptAside) {
    const std::string file = folder + "/Preferences.json";
    // Text cut off in the middle, an empty file, a list instead of an object, and a value that is
    // not text.
    for (const char* damaged : {"{\"a\":\"1\",\"b", "", "[]", "{\"a\":{}}"}) {
        Files::Write(file, damaged);
        std::string problems;
        Log::Listener listener([&](const Log::Entry& entry) { problems += entry.text; });
        Preferences preferences(file);
        EXPECT_THAT(problems, HasSubstr("Preferences.json")) << damaged;
        EXPECT_FALSE(preferences.Has("a"));
        preferences.Set("a", "2");
        EXPECT_TRUE(preferences.Save());
        // The unreadable file survives byte for byte under another name, although a new one has
        // been saved in its place.
        EXPECT_EQ(Files::Read(file + ".damaged"), damaged);
        EXPECT_EQ(Preferences(file).Get("a"), "2");
    }

    Preferences preferences(folder + "/none/Preferences.json");
    preferences.Set("a", "1");
    std::string problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems += entry.text; });
    // The folder does not exist, so saving fails. That is reported by the result and the log, not
    // by an exception.
    EXPECT_FALSE(preferences.Save());
    EXPECT_THAT(problems, HasSubstr("No such file"));
}

}  // namespace
}  // namespace Engine
