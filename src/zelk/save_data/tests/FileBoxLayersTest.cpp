#include "engine/base/Errors.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/save_data/boxes/EncryptedFileBox.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/boxes/FileBoxLogger.h"
#include "zelk/save_data/boxes/FileBoxOnMainThread.h"
#include "zelk/save_data/boxes/GZipCompressedFileBox.h"
#include "zelk/save_data/boxes/MultipleFileBox.h"
#include "zelk/save_data/boxes/NullFileBox.h"
#include "zelk/save_data/boxes/ShuffleKeyFileBox.h"
#include "zelk/save_data/boxes/ShuffleStringUtil.h"
#include "zelk/save_data/tests/StoreFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

std::string Noise(std::size_t count) {
    Xor128 random(std::int32_t(7));
    std::string bytes;
    while (bytes.size() < count) bytes += char(random.NextUInt());
    return bytes;
}

class FileBoxLayersTest : public StoreFixture {
protected:
    std::shared_ptr<FileBox> inner = std::make_shared<FileBox>("", false, 0x8000, 16);
};

TEST_F(FileBoxLayersTest, GzipKeepsWhatIsShorter) {
    GZipCompressedFileBox box(inner);
    struct Case {
        std::string content;
        char flag;
        std::int64_t least, most;
    };
    const Case cases[] = {{std::string(127, 'a'), 0, 128, 128},
                          {std::string(128, 'a'), 1, 20, 60},
                          {Noise(200), 0, 201, 201},
                          {Noise(50) + std::string(100'000, 'b'), 1, 100, 1000}};
    for (const Case& each : cases) {
        SCOPED_TRACE(each.content.size());
        box.Write("a", Bytes(each.content, {2, 1}));
        std::int64_t size = box.GetSaveDataSize("a");
        EXPECT_TRUE(size >= each.least && size <= each.most) << size;
        EXPECT_EQ(Read(*inner, "a")[0], each.flag);
        SaveRawData back = box.Read("a");
        EXPECT_TRUE(back.DataLength().UnknownLength());
        EXPECT_EQ(back.GetStringData(), each.content);
        EXPECT_EQ(back.Version(), (SaveDataVersion{2, 1}));
    }
    box.Write("none", Bytes(""));
    EXPECT_EQ(Read(*inner, "none"), std::string(1, '\0'));
    EXPECT_EQ(box.Read("none").GetStringData(), "");

    std::string packed = Read(*inner, "a");
    packed[0] = 2;
    inner->Write("other flag", Bytes(packed));
    EXPECT_EQ(Read(box, "other flag"), cases[3].content);
    inner->Write("cut", Bytes(packed.substr(0, packed.size() - 9)));
    EXPECT_THROW(Read(box, "cut"), FormatError);
}

TEST_F(FileBoxLayersTest, EntriesAreEncrypted) {
    EncryptedFileBox box("open sesame", inner);
    for (auto [plain, stored] : {std::pair(0, 17), {16, 33}, {17, 33}, {5000, 5009}}) {
        std::string content(std::size_t(plain), 'a');
        box.Write("a", Bytes(content, {1, 2}));
        box.Write("b", Bytes(content));
        EXPECT_EQ(inner->GetSaveDataSize("a"), stored);
        EXPECT_EQ(EncryptedFileBox("open sesame", inner).Read("a").GetStringData(), content);
        EXPECT_NE(Read(*inner, "a"), Read(*inner, "b")) << "equal data shall not look equal";
        std::string other;
        try {
            other = EncryptedFileBox("open says me", inner).Read("a").GetStringData();
        } catch (const FormatError&) {
        }
        if (plain > 0) EXPECT_NE(other, content);
    }
    inner->Write("plain", Bytes(std::string("\0as it was", 10)));
    EXPECT_EQ(Read(box, "plain"), "as it was");
    inner->Write("cut", Bytes(Read(*inner, "a").substr(0, 100)));
    EXPECT_THROW(Read(box, "cut"), FormatError);
}

TEST_F(FileBoxLayersTest, NamesAreScrambled) {
    const std::string texts[] = {
        "", "a", "ab", "ba", "FileBoxGame", "駅と🚂と🚃, 🚂🚂🚂🚂", std::string(300, 'x') + "y"};
    for (const std::string& text : texts) {
        for (std::int32_t code : {0, 1, -77}) {
            std::string scrambled = ShuffleStringUtil::ShuffleString(text, code);
            EXPECT_EQ(ShuffleStringUtil::UnshuffleString(scrambled, code), text);
        }
    }
    bool isSwapped = ShuffleStringUtil::ShuffleString("ab", 5) == "ba";
    EXPECT_EQ(ShuffleStringUtil::ShuffleString("ba", 5) == "ab", isSwapped);
    // Stored files are found by it, so it never changes.
    EXPECT_EQ(ShuffleStringUtil::ShuffleString("0123456789", 1), "8095326147");

    ShuffleKeyFileBox box(12, inner);
    box.Write("Settings", Bytes("1"));
    box.Write("Layouts", Bytes("2"));
    EXPECT_EQ(Read(box, "Layouts"), "2");
    EXPECT_THAT(Names(box.GetFiles()), UnorderedElementsAre("Settings", "Layouts"));
    EXPECT_THAT(Names(box.GetRawFiles()),
                UnorderedElementsAre(ShuffleStringUtil::ShuffleString("Settings", 12),
                                     ShuffleStringUtil::ShuffleString("Layouts", 12)));
    box.Remove("Settings");
    EXPECT_EQ(inner->GetEntryCount(), 1);
}

TEST_F(FileBoxLayersTest, CopiesAnswerForTheMainBox) {
    MultipleFileBox box(inner, inner);
    box.Write("a", Bytes("1"));
    EXPECT_THAT(Names(box.GetFiles()), ElementsAre("a"));
    EXPECT_THAT(Names(box.GetRawFiles()), ElementsAre("a", "a#"));
    EXPECT_EQ(box.GetSaveDataSize("a"), 2);
    EXPECT_EQ(box.GetTerminals().size(), 1u);
    inner->Remove("a");
    EXPECT_EQ(Read(box, "a"), "1");
    box.RemoveBackups("a");
    EXPECT_EQ(Read(box, "a"), "");
    box.Write("a", Bytes("2"));
    box.Remove("a");
    EXPECT_EQ(inner->GetEntryCount(), 0);
}

TEST_F(FileBoxLayersTest, CopiesReachTheDiskThoughTheMainBoxFails) {
    struct Full : NullFileBox {
        void Flush() override { throw IoError("The disk is full."); }
        void Close() override { Flush(); }
    };
    std::string path = folder + "/copies";
    auto copies = std::make_shared<FileBox>(path, false, 0x8000, 16);
    MultipleFileBox box(std::make_shared<Full>(), copies);
    for (auto save : {&IFileBox::Flush, &IFileBox::Close}) {
        box.Write("a", Bytes("1"));
        EXPECT_THROW((box.*save)(), IoError);
        EXPECT_TRUE(Files::Exists(path));
        Files::Delete(path);
    }
}

TEST_F(FileBoxLayersTest, SizesAreTold) {
    std::vector<std::string> told;
    int read = FileBoxCreator::OnRead().Add([&](const FileBoxKey& key, std::int64_t size) {
        told.push_back("read " + key.Value() + " " + std::to_string(size));
    });
    int write = FileBoxCreator::OnWrite().Add([&](const FileBoxKey& key, std::int64_t size) {
        told.push_back("write " + key.Value() + " " + std::to_string(size));
    });
    FileBoxLogger box(std::make_shared<FileBoxCreator::Logger>(),
                      std::make_shared<GZipCompressedFileBox>(inner));
    box.Write("a", Bytes("123"));
    EXPECT_EQ(Read(box, "a"), "123");
    FileBoxCreator::OnRead().Remove(read);
    FileBoxCreator::OnWrite().Remove(write);
    Read(box, "a");
    EXPECT_THAT(told, ElementsAre("write a 4", "read a 4"));
}

TEST_F(FileBoxLayersTest, ChangesWaitForTheMainThread) {
    FileBoxOnMainThread box(inner);
    box.Write("a", Bytes("1"));
    EXPECT_EQ(Read(box, "a"), "");
    box.UpdateOnMainThread();
    EXPECT_EQ(Read(box, "a"), "1");
    box.Delete();
    box.UpdateOnMainThread();
    EXPECT_THAT(box.GetFiles(), IsEmpty());
}

TEST_F(FileBoxLayersTest, GroupsAreRemoved) {
    for (const char* name : {"ab", "abc", "ab.x", "xab.x", "a+b.1", "aab.1"}) inner->Write(name, Bytes("1"));
    IFileBoxExt::RemoveGroup(*inner, "ab");
    EXPECT_THAT(Names(inner->GetFiles()), ElementsAre("a+b.1", "aab.1", "ab", "xab.x"));
    IFileBoxExt::RemoveGroup(*inner, "a+b");
    IFileBoxExt::RemovePattern(*inner, "^x|^ab$");
    EXPECT_THAT(Names(inner->GetFiles()), ElementsAre("aab.1"));
    EXPECT_THROW(IFileBoxExt::RemovePattern(*inner, "("), ArgumentError);
}

TEST_F(FileBoxLayersTest, AFileThatCannotBeOpenedIsNoEnd) {
    // A folder stands where the file should be, and cannot be moved.
    std::string path = FileBox::GetPath(folder, "Game");
    Files::CreateFolder(path + "/x");
    for (int i = 1; i < 10; i++)
        Files::CreateFolder(path + ".damaged" + (i == 1 ? "" : std::to_string(i)) + "/x");
    std::shared_ptr<IFileBox> box = FileBoxCreator(folder, "Game", 0x8000, 16).Create();
    EXPECT_THAT(TakeErrors().back(), HasSubstr("Opening the file box 'Game'"));
    EXPECT_EQ(Read(*box, "a"), "");
    EXPECT_THAT(box->GetFiles(), IsEmpty());
    EXPECT_THROW(box->Write("a", Bytes("1")), IoError);
    EXPECT_THROW(box->Flush(), IoError) << "or somebody would believe that all is on the disk";
    box->Dispose();
}

}  // namespace
}  // namespace Zelk
