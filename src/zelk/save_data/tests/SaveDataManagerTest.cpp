#include "zelk/save_data/records/SaveDataManager.h"

#include <poll.h>
#include <sys/fsuid.h>
#include <sys/stat.h>
#include <sys/wait.h>

#include <future>
#include <thread>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Preferences.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "engine/scene/FrameLoop.h"
#include "zelk/core/numbers/RandExt.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/tests/StoreFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr double minute = 60;
constexpr double day = 24 * 60 * minute;
constexpr int muchHistory = 1'000'000;

class SaveDataManagerTest : public StoreFixture {
protected:
    SaveDataManagerTest() {
        Clock::Replace(&clock);
        Device::Replace(&device);
    }
    ~SaveDataManagerTest() override {
        SingletonUtil::FinishAll();
        Application::Reset();
        Device::Replace(nullptr);
    }

    static SaveDataManager& Manager() { return *SaveDataManager::Instance(); }
    /// The program ends and begins again.
    static void Restart() { SingletonUtil::Delete<SaveDataManager>(); }
    void Save(const std::string& text, int history = muchHistory) {
        Manager().SetData(key, Bytes(text), history);
    }
    std::string Load(int backup = 0) {
        SaveRawData data = Manager().GetData(key, backup);
        return data.IsEmpty() ? "" : data.GetStringData();
    }
    std::shared_ptr<IFileBox> OpenBox(const std::string& kind = "Game") {
        return FileBoxCreator(folder, kind, 0x20000, 128).Create();
    }
    std::vector<double> Ages(double unit) {
        std::vector<double> ages;
        for (std::int64_t date : Manager().GetPastItems(key))
            ages.push_back(double(clock.UtcTicks() - date) / 1e7 / unit);
        return ages;
    }

    ManualClock clock;
    RecordingDevice device;
    const std::string folder = device.PersistentFolder();
    const SaveDataManager::Key key{"Game", "Progress"};
};

TEST_F(SaveDataManagerTest, KeepsDataAndItsHistory) {
    EXPECT_FALSE(Manager().HasData(key));
    EXPECT_EQ(Load(), "");
    for (const char* text : {"0", "10", "20", "30", "40", "50", "60", "70", "80"}) {
        Save(text);
        EXPECT_EQ(Load(), text);
        clock.Advance(10 * minute);
    }
    for (int round = 0; round < 2; round++) {
        EXPECT_THAT(Ages(minute), ElementsAre(90, 50, 10)) << "begun at 0, 40 and 80";
        EXPECT_EQ(Load(), "80");
        EXPECT_EQ(Load(1), "70");
        EXPECT_EQ(Load(2), "30");
        EXPECT_EQ(Load(3), "");
        EXPECT_EQ(Manager().GetPastSaveData(key, Manager().GetPastItems(key)[1]).GetStringData(), "70");
        Restart();
    }

    std::shared_ptr<IFileBox> box = OpenBox();
    EXPECT_THAT(Names(box->GetFiles()),
                ElementsAre("Progress", "Progress@2401010000", "Progress@2401010040", "Progress@2401010120"));
    SaveRawData list = box->Read("Progress");
    EXPECT_EQ(list.Version(), (SaveDataVersion{1, 0}));
    EXPECT_EQ(list.GetStringData(), std::string("\3\0\0\0\x18\1\1\0\0\x18\1\1\0\x28\x18\1\1\1\x14", 19));
}

TEST_F(SaveDataManagerTest, WhoeverDisposesDataHarmsNobody) {
    Save("1");
    Manager().GetData(key).Dispose();
    EXPECT_EQ(Load(), "1");
    Save(std::string(20'000, '2'));
    EXPECT_EQ(Load(), std::string(20'000, '2')) << "not the small one that is remembered";
    EXPECT_THROW(Manager().SetData({"Game", "a@2401010000"}, Bytes("x"), 0), ArgumentError);
    Manager().SetData({"Game", "a@b"}, Bytes("mail"), 0);
    Restart();
    EXPECT_EQ(Manager().GetData({"Game", "a@b"}).GetStringData(), "mail");
}

TEST_F(SaveDataManagerTest, KeepsOldVersionsWhenTheClockWasAhead) {
    clock.Advance(400 * day);
    Save("0");
    clock = {};
    for (const char* run : {"1", "2"}) {
        Restart();
        for (const char* text : {"a", "b", ""}) {
            Save(text + std::string(run));
            clock.Advance(10 * minute);
        }
    }
    Restart();
    EXPECT_EQ(Load(), "2");
    EXPECT_EQ(Load(1), "1");
    EXPECT_EQ(Load(2), "0");
    EXPECT_EQ(Manager().GetPastItems(key).size(), 3u);
}

TEST_F(SaveDataManagerTest, KeepsVersionsInOrderWhenTheClockWasNotSet) {
    clock.startTicks = 621'355'968'000'000'000;  // The first of January 1970.
    for (const char* text : {"1", "2"}) {
        Save(text);
        Restart();
        EXPECT_EQ(Load(), text);
        EXPECT_EQ(Manager().GetPastItems(key).size(), 1u);
    }
    clock = {};
    Save("3");
    Restart();
    EXPECT_THAT(Ages(day), ElementsAre(24 * 365 + 6, 0)) << "the first of January 2000";
    EXPECT_EQ(Load(), "3");
    EXPECT_EQ(Load(1), "2");
}

TEST_F(SaveDataManagerTest, HistoryBecomesThinner) {
    double last = 10 * day;
    for (double age : {10 * day, 9.5 * day, 9 * day, 5 * day, 60 * minute, 10 * minute}) {
        clock.Advance(last - age);
        last = age;
        Save(std::to_string(age));
    }
    clock.Advance(last);
    EXPECT_THAT(Ages(day), ElementsAre(10, 9, 5, 1.0 / 24, 1.0 / 144)) << "9.5 has gone";
}

TEST_F(SaveDataManagerTest, HistoryKeepsToItsBudget) {
    Xor128 random(1);
    auto noise = [&] {
        std::string bytes;
        while (bytes.size() < 300) bytes += char(random.NextUInt());
        return bytes;
    };
    for (int i = 0; i < 3; i++) {
        Save(noise());
        clock.Advance(31 * minute);
    }
    Restart();  // Sizes are known of what is in the file.
    std::string newest = noise();
    Save(newest, 1024);
    EXPECT_THAT(Ages(minute), ElementsAre(31, 0));
    EXPECT_EQ(Load(), newest);
    Manager().Shrink("Game", 1);
    EXPECT_THAT(Ages(minute), ElementsAre(0));
    Restart();
    EXPECT_EQ(Load(), newest);
}

TEST_F(SaveDataManagerTest, MovesAKeyWithItsHistory) {
    const SaveDataManager::Key newKey{"Other", "Progress2"};
    Save("1");
    clock.Advance(31 * minute);
    Save("2");
    Manager().HasData(newKey);
    for (int round = 0; round < 2; round++) {
        Manager().Rename(key, newKey);
        EXPECT_FALSE(Manager().HasData(key));
        EXPECT_EQ(Manager().GetData(newKey, 1).GetStringData(), "1");
        EXPECT_EQ(Manager().GetData(newKey, 0).GetStringData(), "2");
        Restart();
    }
    clock.Advance(31 * minute);
    Manager().SetData(newKey, Bytes("3"), muchHistory);
    Restart();
    EXPECT_EQ(Manager().GetPastItems(newKey).size(), 3u);
    Restart();
    EXPECT_THAT(OpenBox()->GetFiles(), IsEmpty());
}

// Whenever the program ends, the newest version is found under one of the names.
TEST_F(SaveDataManagerTest, MovesAKeyInSafeSteps) {
    const SaveDataManager::Key newKey{"Game", "Progress2"};
    Save("1");
    clock.Advance(31 * minute);
    Save("2");
    Restart();
    const std::string path = FileBox::GetPath(folder, "Game");
    std::vector<std::string> files;
    {
        Log::Listener steps([&](const Log::Entry& entry) {
            if (!entry.text.starts_with("SaveDataCommand")) return;
            usleep(20'000);  // The worker writes what it has.
            files.push_back(Files::Read(path));
        });
        Manager().Rename(key, newKey);
    }
    Restart();
    files.push_back(Files::Read(path));
    for (const std::string& file : files) {
        Files::Write(path, file);
        EXPECT_EQ(Manager().GetData(Manager().HasData(newKey) ? newKey : key).GetStringData(), "2");
        Restart();
    }
}

TEST_F(SaveDataManagerTest, TellsWhenAKeyIsTooLong) {
    const SaveDataManager::Key longest{"Game", std::string(90, 'k')}, tooLong{"Game", std::string(91, 'k')};
    Manager().SetData(longest, Bytes("1"), 0);
    EXPECT_TRUE(Manager().Commit(10'000));
    Manager().Rename(longest, tooLong);
    EXPECT_TRUE(Manager().Commit(10'000));
    EXPECT_EQ(Manager().GetData(longest).GetStringData(), "1");
    Manager().SetData(tooLong, Bytes("2"), 0);
    Save("3");
    EXPECT_FALSE(Manager().Commit(10'000));
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("can't name an entry")));
    Restart();
    EXPECT_EQ(Load(), "3");
}

// Another thread has the disk for itself, and the worker waits for it.
TEST_F(SaveDataManagerTest, ReadsWhileTheDiskIsBusy) {
    const std::string large(20'000, 'x');
    Save(large);
    ASSERT_TRUE(Manager().Commit(10'000));
    std::promise<void> isBusy, isRead;
    bool isReadInTime = false;
    std::thread disk([&] {
        FolderLock lock(FileBox::GetPath(folder, "Game"));
        isBusy.set_value();
        isReadInTime = isRead.get_future().wait_for(std::chrono::seconds(5)) == std::future_status::ready;
    });
    isBusy.get_future().wait();
    Manager().SetData({"Game", "Other"}, Bytes("1"), 0);
    EXPECT_FALSE(Manager().Commit(100));
    EXPECT_EQ(Load(), large);
    EXPECT_FALSE(Manager().HasData({"Game", "Third"}));
    isRead.set_value();
    disk.join();
    EXPECT_TRUE(isReadInTime);
    EXPECT_TRUE(Manager().Commit(10'000));
}

TEST_F(SaveDataManagerTest, MendsItsLists) {
    struct Case {
        const char* name;
        Function<void(IFileBox&)> damage;
        std::string newest;
        std::size_t versions;
        const char* error;
        bool isKept = false;  // Beside the mended file.
    };
    const std::string info = "Progress", first = "Progress@2401010000", second = "Progress@2401010031";
    auto list = [&](const char* json) { return [&, json](IFileBox& box) { box.Write(info, Bytes(json)); }; };
    const Case cases[] = {
        {"no list", [&](IFileBox& box) { box.Remove(info); }, "2", 2, nullptr},
        {"a damaged list", list("{"), "2", 2, "Bad Save File (Game, Progress)", true},
        {"a list of a cut file", [&](IFileBox& box) { box.Write(info, Bytes("\3\0\0\0\x18", {1, 0})); }, "2",
         2, "Bad Save File (Game, Progress)", true},
        {"a list with a wrong date", list(R"({"_":[{"a":{"ticksValue":638396640000000000}},
                                                   {"a":{"ticksValue":638396640600000000}}]})"),
         "2", 2, "Bad Save File (Game, Progress@2401010001)", true},
        {"a list that was to follow", list(R"({"_":[{"a":{"ticksValue":638396640000000000}}]})"), "2", 2,
         nullptr},
        {"a list of nothing that is there", list(R"({"_":[{"a":{"ticksValue":638396640600000000}}]})"), "2",
         2, "Bad Save File (Game, Progress@2401010001)", true},
        {"a version that was to go", list(R"({"_":[{"a":{"ticksValue":638396658600000000}}]})"), "2", 1,
         nullptr},
        {"no oldest version", [&](IFileBox& box) { box.Remove(first); }, "2", 1, nullptr},
        {"no newest version", [&](IFileBox& box) { box.Remove(second); }, "1", 1,
         "Bad Save File (Game, Progress@2401010031)", true},
        {"no data",
         [&](IFileBox& box) {
             box.Remove(first);
             box.Remove(second);
         },
         "", 0, "Bad Save File (Game, Progress@2401010031)", true},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        Restart();
        Files::Delete(folder);
        clock = {};
        Save("1");
        clock.Advance(31 * minute);
        Save("2");
        Restart();
        std::shared_ptr<IFileBox> box = OpenBox();
        each.damage(*box);
        box->Dispose();
        for (int round = 0; round < 2; round++) {
            EXPECT_EQ(Load(), each.newest);
            EXPECT_EQ(Manager().GetPastItems(key).size(), each.versions);
            std::vector<std::string> errors = TakeErrors();
            if (each.error && round == 0)
                EXPECT_EQ(errors.back(), each.error);
            else
                EXPECT_THAT(errors, IsEmpty());
            Restart();
        }
        EXPECT_EQ(OpenBox()->GetFiles().size(), each.versions + (each.versions > 0));
        EXPECT_EQ(Files::Exists(FileBox::GetPath(folder, "Game") + ".damaged"), each.isKept);
    }
}

// After a crash there is something to mend, and then the folder cannot be written.
TEST_F(SaveDataManagerTest, ReadsWhereItMayNotWrite) {
    Save("1");
    Restart();
    std::shared_ptr<IFileBox> box = OpenBox();
    box->Write("Progress@2302020202", Bytes("nobody lists this"));
    box->Dispose();
    const std::string store = folder + "/mzowq";
    chmod(FileBox::GetPath(folder, "Game").c_str(), 0444);
    chmod(store.c_str(), 0555);
    chmod(folder.substr(0, folder.rfind('/')).c_str(), 0755);
    int before = setfsuid(65534);  // For the superuser nothing is read-only.
    EXPECT_EQ(Load(), "1");
    Save("2");
    Restart();
    setfsuid(uid_t(before));
    chmod(store.c_str(), 0755);
    std::vector<std::string> errors = TakeErrors();
    EXPECT_THAT(errors, testing::Contains(HasSubstr("Mending the saved data of 'Game'")));
    EXPECT_THAT(errors, testing::Contains(HasSubstr("Bringing saved data to the disk")));
    EXPECT_EQ(Load(), "1");
}

TEST_F(SaveDataManagerTest, TriesAgainWhenTheDiskWasFull) {
    Save("1");
    ASSERT_TRUE(Manager().Commit(10'000));
    // There is room to remove entries, but not for another file.
    const std::string refused = FileBox::GetPath(folder, "Other") + ".new";
    Files::CreateFolder(refused);
    Manager().Rename(key, {"Other", "Progress"});
    EXPECT_FALSE(Manager().Commit(10'000));
    EXPECT_EQ(Read(*OpenBox(), "Progress@2401010000"), "1") << "it is nowhere else yet";
    Save("2");
    EXPECT_FALSE(Manager().Commit(10'000));
    Files::Delete(refused);
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("Is a directory")));
    EXPECT_TRUE(Manager().Commit(10'000)) << "though nothing was saved since";
    EXPECT_EQ(Read(*OpenBox(), "Progress@2401010000"), "2");
}

TEST_F(SaveDataManagerTest, TellsOfEachNamespaceWhatBecameOfIt) {
    const std::string settings = FileBox::GetPath(folder, "Settings");
    Files::CreateFolder(settings);
    Save("1");
    Manager().SetData({"Settings", "Volume"}, Bytes("1"), 0);
    EXPECT_TRUE(Manager().Commit(10'000, "Game"));
    EXPECT_FALSE(Manager().Commit(10'000, "Settings"));
    EXPECT_FALSE(Manager().Commit(10'000));
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("Settings")));
}

TEST_F(SaveDataManagerTest, AsksRecordsToSave) {
    std::vector<int> requests;
    Subscription records = Manager().OnSave().Subscribe([&](SaveDataManager::Importance importance) {
        requests.push_back(int(importance));
        if (importance == SaveDataManager::Importance::Low) Save("paused");
    });
    Application::SetPaused(true);
    EXPECT_THAT(requests, ElementsAre(1));
    // The program may be gone now.
    EXPECT_EQ(Read(*OpenBox(), "Progress@2401010000"), "paused");
    Application::SetPaused(false);
    EXPECT_EQ(requests.size(), 1u);
}

TEST_F(SaveDataManagerTest, AsksAfterEachScene) {
    Files::CreateFolder(folder + "/scenes");
    Files::Write(folder + "/scenes/Yard.yaml", "Lamp: {}");
    Assets::SetFolders({folder});
    std::string requests;
    Subscription records = Manager().OnSave().Subscribe(
        [&](SaveDataManager::Importance importance) { requests += std::to_string(int(importance)); });
    for (int i = 0; i < 20; i++) {
        for (bool isAdditive : {false, true}) {
            auto load = Scenes::Load("Yard", {.isAdditive = isAdditive});
            while (load->GetScene() == nullptr) FrameLoop::Step();
        }
    }
    EXPECT_EQ(requests, "22222221222222212222") << "of the less important ones every eighth time";
    FrameLoop::Shutdown();
    Assets::SetFolders({});
}

TEST_F(SaveDataManagerTest, SavesInABrowser) {
    SaveDataManager::isSingleThread = true;
    Manager().SetData(key, Bytes("1", {1, 2}), 0);
    clock.Advance(31 * minute);
    Manager().SetData(key, Bytes("2"), muchHistory);
    Restart();
    EXPECT_EQ(Load(), "2");
    EXPECT_EQ(Manager().GetData(key, 1).Version(), (SaveDataVersion{1, 2}));
    Preferences store(folder + "/preferences");
    EXPECT_EQ(store.Get("PPFB.Game.Progress@2401010000"), "0102MQ==");
    EXPECT_EQ(store.Get("PPFB.Game"),
              R"({"values":["Progress@2401010000","Progress","Progress@2401010031"]})");
    SaveDataManager::isSingleThread = false;
}

TEST_F(SaveDataManagerTest, TellsWhatLiesWhere) {
    EXPECT_THAT(Manager().GetFileBoxs(), IsEmpty());
    EXPECT_TRUE(Manager().ReadSaveDataDirect("Game", "Progress").IsEmpty());
    EXPECT_EQ(Manager().GetFinalDataSize("Game", "Progress"), 0);
    EXPECT_EQ(Manager().GetFileBox("Game"), nullptr);
    Save("123");
    Restart();
    Load();
    std::vector<SaveDataManager::FileBoxInfo> boxes = Manager().GetFileboxInfoList();
    ASSERT_EQ(boxes.size(), 1u);
    EXPECT_EQ(boxes[0].name, "Game");
    ASSERT_EQ(boxes[0].slots.size(), 1u);
    const SaveDataManager::SlotInfo& slot = boxes[0].slots[0];
    EXPECT_EQ(slot.usedSize, 16'000 + 10 + 4);
    EXPECT_EQ(slot.totalSize, 0x20000);
    EXPECT_EQ(slot.dataSize, 14);
    EXPECT_EQ(slot.files[1].name, "Progress@2401010000");
    EXPECT_EQ(Manager().GetFinalDataSize("Game", "Progress@2401010000"), 4);
}

// Another game has saved a version, and its list comes just now.
TEST_F(SaveDataManagerTest, MendsNothingThatIsBeingSaved) {
    Save("1");
    clock.Advance(31 * minute);
    Save("2");
    Restart();
    std::shared_ptr<IFileBox> other = OpenBox();
    SaveRawData list = other->Read("Progress");
    other->Remove("Progress");
    other->Flush();
    std::thread saving;
    {
        Log::Listener mending([&](const Log::Entry& entry) {
            if (saving.joinable() || !entry.text.starts_with("Add Managed Info")) return;
            saving = std::thread([&] {
                other->Write("Progress", list);
                other->Write("Progress@2401010031", Bytes("3"));
                other->Flush();
            });
            usleep(50'000);
        });
        Load();
    }
    ASSERT_TRUE(saving.joinable());
    saving.join();
    Restart();
    EXPECT_EQ(Load(), "3");
}

// Two games have begun before there was anything, and both save the same record. Whenever the second one
// ends, one of the two is there.
TEST_F(SaveDataManagerTest, TheFirstSaveReplacesThatOfAnotherGameAtOnce) {
    EXPECT_FALSE(Manager().HasData(key));
    std::shared_ptr<IFileBox> other = OpenBox();
    other->Write("Progress@2401010000", Bytes("other"));
    other->Write("Progress", Bytes(std::string("\1\0\0\0\x18\1\1\0\0", 9), {1, 0}));
    other->Dispose();
    clock.Advance(5 * minute);
    const std::string path = FileBox::GetPath(folder, "Game");
    std::vector<std::string> files;
    {
        Log::Listener steps([&](const Log::Entry& entry) {
            if (!entry.text.starts_with("SaveDataCommand")) return;
            // The worker writes what it has.
            for (int i = 0; i < 500 && !files.empty() && Files::Read(path) == files.back(); i++)
                usleep(10'000);
            usleep(20'000);
            files.push_back(Files::Read(path));
        });
        Save("mine");
    }
    Restart();
    files.push_back(Files::Read(path));
    std::vector<std::string> found;
    for (const std::string& file : files) {
        Files::Write(path, file);
        found.push_back(Load());
        Restart();
    }
    EXPECT_THAT(found, ElementsAre("other", testing::AnyOf("other", "mine"), "mine"));
    EXPECT_THAT(OpenBox()->GetFiles(), testing::SizeIs(2));
}

// Another game was only looked at. When it quits, it saves everything as it has found it.
TEST_F(SaveDataManagerTest, KeepsWhatAnotherGameHasNotChanged) {
    Save("1");
    Restart();
    std::shared_ptr<IFileBox> other = OpenBox();
    clock.Advance(31 * minute);
    Save("2");
    Restart();
    other->Write("Progress", Bytes(Read(*OpenBox(), "Progress"), {1, 0}));
    other->Write("Progress@2401010031", Bytes("1"));
    other->Flush();
    EXPECT_EQ(Load(), "2");
}

// The player has started the game several times.
TEST_F(SaveDataManagerTest, GamesWriteInTurn) {
    constexpr int games = 4;
    constexpr int rounds = 20;
    auto contentOf = [](int game, int round) {
        return std::to_string(game) + "." + std::to_string(round) + std::string(std::size_t(round * 50), 'x');
    };
    auto keyOf = [](int game) { return SaveDataManager::Key{"Game", "Record" + std::to_string(game)}; };
    std::vector<pid_t> children;
    for (int game = 0; game < games; game++) {
        children.push_back(fork());
        if (children.back() != 0) continue;
        for (int round = 0; round < rounds; round++) {
            Manager().SetData(keyOf(game), Bytes(contentOf(game, round)), 8000);
            Save(contentOf(game, round));
            if (!Manager().Commit(10'000)) _exit(1);
            clock.Advance(7 * minute);
        }
        _exit(TakeErrors().empty() ? 0 : 2);
    }
    for (pid_t child : children) {
        int state = 0;
        waitpid(child, &state, 0);
        EXPECT_EQ(state, 0);
    }
    std::vector<std::string> last;
    for (int game = 0; game < games; game++) {
        last.push_back(contentOf(game, rounds - 1));
        EXPECT_EQ(Manager().GetData(keyOf(game)).GetStringData(), last.back());
    }
    EXPECT_THAT(last, testing::Contains(Load())) << "all have saved this one";
}

// A hundred times the program ends in the middle of saving, and each time everything is there that it had
// reported as saved.
TEST_F(SaveDataManagerTest, SurvivesBeingKilled) {
    constexpr int records = 12;
    auto keyOf = [](int record) { return SaveDataManager::Key{"Game", "Record" + std::to_string(record)}; };
    // A number, and many more letters that must fit it.
    auto contentOf = [](int number) {
        Xor128 random(number);
        std::string content = std::to_string(number) + ":";
        for (int i = RandExt::Range(random, 3000); i > 0; i--) content += char(random.NextUInt());
        return content;
    };

    Xor128 random(5);
    int saved[records] = {};
    int number = 0;
    for (int round = 0; round < 100; round++) {
        int pipes[2];
        ASSERT_EQ(pipe(pipes), 0);
        pid_t child = fork();
        if (child == 0) {
            close(pipes[0]);
            clock.Advance(round * day);
            for (;;) {
                for (int i = RandExt::Range(random, 1, 6); i > 0; i--) {
                    int record = ++number % records;
                    Manager().SetData(keyOf(record), Bytes(contentOf(number)), 8000);
                }
                clock.Advance(7 * minute);
                if (!Manager().Commit(10'000)) _exit(1);
                if (write(pipes[1], &number, sizeof(number)) < 0) _exit(1);
            }
        }
        close(pipes[1]);
        // Every other time it has saved something before, and else it may not even have opened the file.
        pollfd report{pipes[0], POLLIN, 0};
        if (round % 2) poll(&report, 1, 10'000);
        usleep(useconds_t(RandExt::Range(random, 15'000)));
        kill(child, SIGKILL);
        int state = 0;
        waitpid(child, &state, 0);
        ASSERT_TRUE(WIFSIGNALED(state)) << "it ended by itself";
        for (int reported; read(pipes[0], &reported, sizeof(reported)) == sizeof(reported);)
            for (; number < reported; saved[number % records] = number) number++;
        close(pipes[0]);

        for (int record = 0; record < records; record++) {
            if (saved[record] == 0) continue;
            SaveRawData data = Manager().GetData(keyOf(record));
            ASSERT_FALSE(data.IsEmpty()) << "record " << record << " in round " << round;
            std::string content = data.GetStringData();
            int found = std::atoi(content.c_str());
            ASSERT_GE(found, saved[record]) << "record " << record << " in round " << round;
            ASSERT_EQ(content, contentOf(found));
        }
        Restart();
        ASSERT_THAT(TakeErrors(), IsEmpty());
    }
    EXPECT_GE(number, 50);
}

}  // namespace
}  // namespace Zelk
