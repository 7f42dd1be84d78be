#include "zelk/save_data/boxes/FileBox.h"

#include <sys/fsuid.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>

#include <atomic>
#include <climits>
#include <csignal>
#include <filesystem>

#include "engine/base/Errors.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/save_data/boxes/detail/FileBoxImage.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"
#include "zelk/save_data/tests/StoreFixture.h"

namespace {

/// As on a disk whose files have times of whole seconds.
bool hasWholeSeconds = false;
/// After so many the disk loses what it is given.
std::atomic<int> goodFlushes = INT_MAX;

}  // namespace

// In place of the system's own, for all tests of this program.
extern "C" int fsync(int descriptor) {
    if (goodFlushes-- > 0) return int(syscall(SYS_fsync, descriptor));
    errno = EIO;
    return -1;
}

// Null means now.
extern "C" int futimens(int descriptor, const timespec times[2]) noexcept {
    timespec whole[2];
    if (hasWholeSeconds && times) {
        whole[0] = times[0];
        whole[1] = {times[1].tv_sec, 0};
        times = whole;
    }
    return int(syscall(SYS_utimensat, descriptor, nullptr, times, 0));
}

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

constexpr int capacity = 0x20000;
constexpr int firstSlot = 256;
constexpr int slotSize = 123;

class FileBoxTest : public StoreFixture {
protected:
    std::shared_ptr<FileBox> Open(int size = capacity, int entries = 128) {
        return std::make_shared<FileBox>(path, Files::Exists(path), size, entries);
    }
    static bool Save(FileBox& box, const char* name, const std::string& content) {
        box.Write(name, Bytes(content));
        try {
            box.Flush();
            return true;
        } catch (const IoError&) {
            return false;
        }
    }
    std::string Hex(std::size_t offset, std::size_t count) const {
        std::string file = Files::Read(path);
        return HashExt::BytesToHexString({reinterpret_cast<const std::uint8_t*>(&file[offset]), count});
    }

    const std::string path = folder + "/box";
};

TEST_F(FileBoxTest, KeepsEntries) {
    std::string longest(101, 'n');
    {
        std::shared_ptr<FileBox> box = Open();
        box->Write("a", Bytes("first", {1, 2}));
        box->Write("駅", Bytes("x"));
        box->Write(longest, Bytes(std::string("\0\1", 2)));
        box->Write("empty", {});
        box->Write("gone", Bytes("y"));
        box->Remove("gone");
        box->Write("a", Bytes("second", {3, 4}));
        EXPECT_EQ(Read(*box, "a"), "second") << "before it is on the disk";
        for (const std::string& wrong : {std::string(102, 'n'), std::string(), std::string("a\0b", 3)})
            EXPECT_THROW(box->Write(wrong, Bytes("z")), ArgumentError);
    }
    std::shared_ptr<FileBox> box = Open();
    EXPECT_THAT(Names(box->GetFiles()), ElementsAre("a", longest, "駅"));
    EXPECT_EQ(Read(*box, "a"), "second");
    EXPECT_EQ(box->Read("a").Version(), (SaveDataVersion{3, 4}));
    EXPECT_EQ(Read(*box, longest), std::string("\0\1", 2));
    EXPECT_EQ(box->GetSaveDataSize("a"), 6);
    EXPECT_EQ(box->GetSaveDataSize("none"), 0);
    EXPECT_EQ(Read(*box, "none"), "");
}

// Players have such files: what stands where may never change.
TEST_F(FileBoxTest, LaysTheFileOut) {
    std::shared_ptr<FileBox> box = Open();
    EXPECT_EQ(box->TotalSize(), 131072);
    EXPECT_EQ(box->UsedSize(), 16000);
    EXPECT_EQ(box->GetEmptySpace(), 115072);
    box->Write("a", Bytes("12345", {1, 2}));
    box->Write("b", Bytes("6"));
    box->Flush();

    EXPECT_EQ(Files::Read(path).size(), 131072u);
    EXPECT_EQ(Hex(0, 12),
              "06000000"
              "80000000"
              "2B8C94DE");
    auto masked = [](std::uint32_t number) {
        std::uint32_t value = number ^ Stored::containerMask;
        return HashExt::BytesToHexString({reinterpret_cast<const std::uint8_t*>(&value), 4});
    };
    EXPECT_EQ(Hex(firstSlot, 24), "41D8CE48" + masked(16000) +
                                      "0102"
                                      "00000000"
                                      "6D67AD86" +
                                      masked(5) + "6100");
    EXPECT_EQ(Hex(firstSlot + slotSize, 8), "186028AB" + masked(16005 ^ 1));
    EXPECT_EQ(Files::Read(path).substr(16000, 6), "123456");

    Files::Delete(path);
    std::shared_ptr<FileBox> small = Open(4096, 16);
    EXPECT_EQ(small->TotalSize(), 8128) << "64 slots and no room";
    small->Write("a", Bytes("1"));
    small->Flush();
    EXPECT_EQ(Hex(4, 8),
              "40000000"
              "BF494B99");
}

TEST_F(FileBoxTest, GrowsAndShrinks) {
    std::shared_ptr<FileBox> box = Open(0x8000, 16);
    auto name = [](int i) { return "entry" + std::to_string(i); };
    for (int i = 0; i < 65; i++)
        box->Write(name(i), Bytes(std::string(10, char('0' + i)), {std::uint8_t(i), 0}));
    EXPECT_EQ(box->UsedSize(), 256 + 128 * slotSize + 650) << "128 slots";
    EXPECT_EQ(box->TotalSize(), 0x8000);

    box->Write("large", Bytes(std::string(100'000, 'x')));
    EXPECT_EQ(box->TotalSize(), 0x8000 * 3 / 2 + 200'000);
    box->Flush();
    for (int i = 0; i < 65; i++) {
        EXPECT_EQ(Read(*box, name(i)), std::string(10, char('0' + i)));
        EXPECT_EQ(box->Read(name(i)).Version().MajorVersion, i);
    }

    box->Remove("large");
    for (int i = 3; i < 65; i++) box->Remove(name(i));
    box = nullptr;
    box = Open(0x8000, 16);
    EXPECT_EQ(box->TotalSize(), 0x8000);
    EXPECT_EQ(box->UsedSize(), 256 + 64 * slotSize + 30);
    EXPECT_EQ(Read(*box, name(2)), "2222222222");
    box = nullptr;
    EXPECT_EQ(Files::Read(path).size(), 0x8000u);
}

TEST_F(FileBoxTest, OpensAFileThatWasMadeForFewerEntries) {
    Open(4096, 16)->Write("a", Bytes("kept"));
    std::shared_ptr<FileBox> box = Open(4096, 512);
    EXPECT_EQ(Read(*box, "a"), "kept");
    EXPECT_EQ(box->UsedSize(), 256 + 512 * slotSize + 4);
    EXPECT_EQ(Read(*Open(-100'000, 1024), "a"), "kept") << "a fixed one has no room for so many";
}

TEST_F(FileBoxTest, OfFixedSizeNeverGrows) {
    std::shared_ptr<FileBox> box = Open(-10'000, 64);
    box->Write("a", Bytes(std::string(1000, 'a')));
    box->Write("b", Bytes(std::string(800, 'b')));
    box->Remove("a");
    box->Write("c", Bytes(std::string(1050, 'c')));
    EXPECT_EQ(Read(*box, "b"), std::string(800, 'b'));
    EXPECT_THROW(box->Write("d", Bytes("many" + std::string(100, 'd'))), NotEnoughCapacityException);
    EXPECT_THROW(box->Write("b", Bytes(std::string(9000, 'b'))), NotEnoughCapacityException);
    EXPECT_EQ(Read(*box, "b"), std::string(800, 'b')) << "the former one stays";
    EXPECT_EQ(box->TotalSize(), 10'000);
}

TEST_F(FileBoxTest, LosesOnlyWhatIsDamaged) {
    std::shared_ptr<FileBox> box = Open();
    for (const char* name : {"a", "b", "c"}) box->Write(name, Bytes(std::string(5000, name[0])));
    box->Flush();
    const std::string whole = Files::Read(path);
    box->Remove("a");
    for (const char* name : {"d", "a"}) box->Write(name, Bytes("newer"));
    box->Flush();
    const std::string later = Files::Read(path);

    auto with = [](std::string file, std::size_t offset, std::string_view bytes) {
        return file.replace(offset, bytes.size(), bytes);
    };
    struct Case {
        const char* name;
        std::string file;
        std::vector<std::string> left;
        const char* message;  // Null when nothing is lost.
        std::string a = std::string(5000, 'a');
    };
    const Case cases[] = {
        {"one count", with(whole, 4, "????"), {"a", "b", "c"}, nullptr},
        {"a name", with(whole, firstSlot + slotSize + 22, "x"), {"a", "c"}, "FileBox Bad Hash "},
        {"no name",
         with(whole, firstSlot + slotSize + 22, std::string(1, '\0')),
         {"a", "c"},
         "FileBox No Name 1"},
        {"a position", with(whole, firstSlot + slotSize + 4, "????"), {"a", "c"}, "FileBox Bad Hash "},
        {"a short file", whole.substr(0, 16000 + 10'500), {"a", "b"}, "FileBox Bad Size 5000 : 2 c"},
        {"an old slot that never died",
         with(later, firstSlot, whole.substr(firstSlot, slotSize)),
         {"a", "b", "c"},
         nullptr,
         "newer"},
        {"all counts", with(whole, 4, std::string(32, 'x')), {}, "has lost its index"},
        {"an older format", with(whole, 0, "\5"), {}, "is no file box"},
        {"a cut index", whole.substr(0, 10'000), {}, "has lost its index"},
        {"nothing", "", {}, "is no file box"},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        box = nullptr;
        Files::Delete(folder);
        Files::CreateFolder(folder);
        Files::Write(path, each.file);
        for (const char* round : {"at once", "later"}) {
            SCOPED_TRACE(round);
            box = Open();
            EXPECT_EQ(Names(box->GetFiles()), each.left);
            if (!each.left.empty()) EXPECT_EQ(Read(*box, "a"), each.a);
            box->Write("z", Bytes("new"));
            box->Remove("z");
            box = nullptr;
            bool isMended = round == std::string("later");
            if (isMended || !each.message)
                EXPECT_THAT(TakeErrors(), IsEmpty());
            else
                EXPECT_THAT(testing::PrintToString(TakeErrors()), HasSubstr(each.message));
        }
        if (each.message)
            EXPECT_EQ(Files::Read(path + ".damaged"), each.file) << "somebody may still mend it";
    }
}

// Each flush stops at another byte of the file, as on a disk that is full.
TEST_F(FileBoxTest, LosesNothingOnAFullDisk) {
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    for (rlim_t room : {0, 300, 450, 17'000, 25'000, 40'000, 60'000, 131'071}) {
        SCOPED_TRACE(room);
        Files::Delete(path);
        std::shared_ptr<FileBox> box = Open();
        for (const char* name : {"a", "b"}) box->Write(name, Bytes(std::string(5000, name[0])));
        box->Flush();

        for (const char* name : {"a", "c", "d"}) box->Write(name, Bytes(std::string(9000, '2')));
        box->Remove("b");
        rlimit full{room, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        bool isRefused = false;
        try {
            box->Flush();
        } catch (const IoError&) {
            isRefused = true;
        }
        EXPECT_TRUE(isRefused);
        {
            std::shared_ptr<FileBox> onDisk = Open();
            for (const char* name : {"a", "b"}) EXPECT_EQ(Read(*onDisk, name), std::string(5000, name[0]));
            EXPECT_EQ(Read(*box, "a"), std::string(9000, '2')) << "the game goes on";
        }
        TakeErrors();
        setrlimit(RLIMIT_FSIZE, &before);
        box->Flush();
        box = Open();
        EXPECT_THAT(Names(box->GetFiles()), ElementsAre("a", "c", "d"));
        EXPECT_EQ(Read(*box, "d"), std::string(9000, '2'));
    }
}

// A full disk has no room for a new file beside the old one, and what is too large for it may not take any
// away.
TEST_F(FileBoxTest, KeepsRoomForItsNextFile) {
    std::shared_ptr<FileBox> box = Open();
    ASSERT_TRUE(Save(*box, "a", "1"));
    const std::string room = path + ".new";
    EXPECT_EQ(Files::Read(room).size(), 3 * capacity) << "it may grow";
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit full{2 * capacity, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(Save(*box, "a", std::string(3 * capacity, 'x')));
    EXPECT_GE(Files::Read(room).size(), capacity) << "where there is less, for a file like this one";
    EXPECT_TRUE(Save(*box, "a", "2"));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(Read(*Open(), "a"), "2");
}

// What the disk has refused can be read, but may be gone when the power fails, also after a later flush, and
// also when another game saves. So nothing is ever built on it.
TEST_F(FileBoxTest, NeverChangesAFileThatIsThere) {
    std::shared_ptr<FileBox> boxes[] = {Open(), Open()};
    const std::string former = folder + "/former";
    std::string saved;
    for (int round = 0; round < 12; round++) {
        SCOPED_TRACE(round);
        FileBox& box = *boxes[round / 3 % 2];
        const std::string content = Files::TryRead(path).value_or("");
        Files::Delete(former);
        if (round > 0) std::filesystem::create_hard_link(path, former);
        bool isRefused = round % 3 == 1;
        goodFlushes = isRefused ? 0 : INT_MAX;
        EXPECT_EQ(Save(box, "a", std::to_string(round)), !isRefused);
        goodFlushes = INT_MAX;
        if (!isRefused) saved = std::to_string(round);
        EXPECT_EQ(Read(*Open(), "a"), saved);
        if (round > 0) EXPECT_TRUE(Files::Read(former) == content);
    }
}

// Half of it would be of no use, and take the room that the game needs.
TEST_F(FileBoxTest, KeepsADamagedFileWholeOrNotAtAll) {
    Open()->Write("a", Bytes("1"));
    Files::Write(path, Files::Read(path).replace(firstSlot + 22, 1, "b"));
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit full{50'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    Open();
    EXPECT_THAT(Files::List(folder), ElementsAre("box", "box.new"));
    setrlimit(RLIMIT_FSIZE, &before);
    Open();
    EXPECT_THAT(Files::List(folder), ElementsAre("box", "box.damaged", "box.new"));
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("File too large")));
}

// The game was started twice, and then one of the two tidies up.
TEST_F(FileBoxTest, NeverMixesItsFileWithAnother) {
    for (bool isCoarse : {false, true}) {
        hasWholeSeconds = isCoarse;
        for (const char* name : {"a", "b", "c"}) Open()->Write(name, Bytes(std::string(200, '0')));
        std::shared_ptr<FileBox> boxes[] = {Open(), Open()};
        std::map<std::string, std::string> latest;
        for (int size = 210; size < 250; size += 10) {
            for (const char* changed : {"a", "b", "c"}) {
                for (int i : {0, 1}) {
                    latest[changed] = std::string(std::size_t(size + 100 * i), char('1' + i));
                    boxes[i]->Write(changed, Bytes(latest[changed]));
                    boxes[i]->Flush();
                    std::shared_ptr<FileBox> onDisk = Open();
                    for (const auto& [name, content] : latest) {
                        EXPECT_EQ(Read(*onDisk, name), content);
                        EXPECT_EQ(Read(*boxes[i], name)[0], '1' + i) << "each game sees its own";
                    }
                }
            }
        }
        hasWholeSeconds = false;
        Files::Delete(folder);
        boxes[0]->Write("a", Bytes("newer"));
        boxes[0]->Flush();
        EXPECT_THAT(Names(Open()->GetFiles()), ElementsAre("a", "b", "c"));
    }
}

TEST_F(FileBoxTest, ReadsWhereItMayNotWrite) {
    Open()->Write("a", Bytes("kept"));
    chmod(path.c_str(), 0444);
    chmod(folder.c_str(), 0555);
    int before = setfsuid(65534);  // For the superuser nothing is read-only.
    {
        std::shared_ptr<FileBox> box = Open();
        EXPECT_EQ(Read(*box, "a"), "kept");
        box->Write("a", Bytes("new"));
        EXPECT_THROW(box->Flush(), IoError);
        EXPECT_EQ(Read(*box, "a"), "new");
    }
    setfsuid(uid_t(before));
    chmod(folder.c_str(), 0755);
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Permission denied")));
    EXPECT_EQ(Read(*Open(), "a"), "kept");
}

// Too many files are open, or a disk answers late: what cannot be read now may be whole.
TEST_F(FileBoxTest, WritesNothingOverWhatItCannotRead) {
    Open()->Write("a", Bytes("kept"));
    std::shared_ptr<FileBox> earlier = Open();
    Open()->Write("b", Bytes("newer"));
    earlier->Write("c", Bytes("waits"));
    chmod(path.c_str(), 0);
    chmod(folder.c_str(), 0777);
    int before = setfsuid(65534);
    EXPECT_THROW(Open(), IoError);
    EXPECT_THROW(earlier->Flush(), IoError);
    setfsuid(uid_t(before));
    EXPECT_THAT(Files::List(folder), ElementsAre("box", "box.new"));
    earlier->Flush();
    EXPECT_THAT(Names(Open()->GetFiles()), ElementsAre("a", "b", "c"));
}

// Who quits saves everything, also what he has only looked at.
TEST_F(FileBoxTest, WhatNobodyHasChangedGivesWay) {
    Open()->Write("old", Bytes("1"));
    std::shared_ptr<FileBox> looking = Open(), building = Open();
    for (const char* name : {"old", "new"}) {
        building->Write(name, Bytes("built"));
        looking->Write(name, Bytes("as it was").AsUnchanged());
    }
    looking->Write("other", Bytes("as it was").AsUnchanged());
    building->Flush();
    for (int round = 0; round < 2; round++) {
        looking->Flush();
        std::shared_ptr<FileBox> onDisk = Open();
        for (const char* name : {"old", "new"}) EXPECT_EQ(Read(*onDisk, name), "built");
        EXPECT_EQ(Read(*onDisk, "other"), "as it was");
        looking->Write("more", Bytes(std::to_string(round)));
    }
    looking->Write("old", Bytes("changed"));
    looking->Flush();
    EXPECT_EQ(Read(*Open(), "old"), "changed");
}

// Its disk was away when the game began, or somebody copies a backup back while it runs.
TEST_F(FileBoxTest, KeepsACopyOfWhatItHasNeverKnown) {
    std::shared_ptr<FileBox> box = Open(), earlier = Open();
    auto save = [&](const std::string& content) {
        box->Write("town@2601010000", Bytes(content));
        box->Write("town", Bytes("1"));
        box->Flush();
    };
    for (const char* version : {"town@2501010000", "town@2501020000", "town"})
        earlier->Write(version, Bytes("earlier"));
    earlier->Write("other", Bytes("earlier"));
    earlier->Flush();
    const std::string known = Files::Read(path);
    save("new");
    EXPECT_THAT(Names(Open()->GetFiles()), ElementsAre("other", "town", "town@2601010000"));
    EXPECT_TRUE(Files::Read(path + ".damaged") == known);

    Files::Delete(path + ".damaged");
    save("newer");
    box = Open();
    earlier->Write("other", Bytes("2"));
    earlier->Flush();
    save("newest");
    EXPECT_THAT(Files::List(folder), ElementsAre("box", "box.new")) << "nothing unknown was lost";
    Files::Write(path, known);
    save("last");
    EXPECT_TRUE(Files::Read(path + ".damaged") == known);
}

TEST_F(FileBoxTest, NamesItsFile) {
    std::string game = FileBox::GetPath("/data", "Game");
    // What players have is found by it, so it never changes.
    EXPECT_EQ(game, "/data/mzowq/FaoiGelBemx");
    EXPECT_NE(game, FileBox::GetPath("/data", "emaG"));
    std::string foreign = FileBox::GetPath("/data", "../../x/%2F");
    EXPECT_EQ(std::ranges::count(foreign, '/'), 3);

    std::shared_ptr<FileBox> box = FileBox::Create(folder, "Game", capacity, 128);
    box->Write("a", Bytes("1"));
    box->Close();
    EXPECT_TRUE(Files::Exists(FileBox::GetPath(folder, "Game")));
    FileBox::Delete(folder, "Game");
    EXPECT_FALSE(Files::Exists(FileBox::GetPath(folder, "Game")));
}

}  // namespace
}  // namespace Zelk
