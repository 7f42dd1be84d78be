#include "zelk/save_data/boxes/ThreadingFileboxAccesser.h"

#include <atomic>
#include <future>
#include <thread>

#include "engine/base/Errors.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxOnMainThread.h"
#include "zelk/save_data/boxes/NullFileBox.h"
#include "zelk/save_data/tests/StoreFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// What boxes and the worker do, in order.
class Diary {
public:
    void Add(std::string line) {
        std::lock_guard guard(lock);
        lines.push_back(std::move(line));
    }
    std::vector<std::string> Take() {
        std::lock_guard guard(lock);
        return std::exchange(lines, {});
    }

private:
    std::mutex lock;
    std::vector<std::string> lines;
};

class DiaryBox final : public NullFileBox {
public:
    DiaryBox(std::string name, Diary& diary) : name(std::move(name)), diary(diary) {}
    void Write(const FileBoxKey& key, SaveRawData data) override {
        diary.Add(name + ": " + key.Value() + "=" + data.GetStringData());
        if (key.Value() == "bad") throw IoError("The disk is full.");
    }
    void Remove(const FileBoxKey& key) override { diary.Add(name + ": no " + key.Value()); }
    void Flush() override {
        diary.Add(name + ": flush");
        if (refusals > 0 && refusals-- > 0) throw IoError("The disk is full.");
    }
    void Dispose() override {
        diary.Add(name + ": end");
        if (name == "full") throw IoError("The disk is full.");
    }

    std::atomic<int> refusals = 0;

private:
    std::string name;
    Diary& diary;
};

/// Its worker writes into the diary how long it would rest.
class TestAccesser final : public ThreadingFileboxAccesser {
public:
    explicit TestAccesser(Diary& diary) : diary(diary) {}
    ~TestAccesser() override { Join(10'000); }
    void Sleep(int msec) override {
        diary.Add("rest " + std::to_string(msec) + (IsProcessing() ? " busy" : ""));
        now += msec;
        if (onRest) onRest();
    }
    std::int64_t Now() const override { return now; }

    Function<void()> onRest;  // On the worker's thread.

private:
    Diary& diary;
    std::atomic<std::int64_t> now = 0;
};

class ThreadingFileboxAccesserTest : public StoreFixture {
protected:
    Diary diary;
    std::shared_ptr<IFileBox> a = std::make_shared<DiaryBox>("a", diary);
    std::shared_ptr<IFileBox> b = std::make_shared<DiaryBox>("b", diary);
};

TEST_F(ThreadingFileboxAccesserTest, WritesSlowly) {
    TestAccesser accesser(diary);
    // Both are there before the worker begins.
    std::unique_lock hold(a->Monitor());
    accesser.Start();
    accesser.SaveFile(a, "x", Bytes("1"));
    accesser.SaveFile(b, "y", Bytes("2"));
    accesser.RemoveFile(a, "z");
    EXPECT_TRUE(accesser.IsProcessing());
    hold.unlock();
    EXPECT_TRUE(accesser.Join(10'000));
    EXPECT_THAT(diary.Take(),
                ElementsAre("a: x=1", "rest 3000 busy", "b: y=2", "b: flush", "rest 2000 busy",
                            "rest 5000 busy", "a: no z", "a: flush", "rest 2000 busy", "rest 6000"));
    EXPECT_FALSE(accesser.IsProcessing());

    accesser.SaveFile(a, "last", Bytes("3"));
    EXPECT_THAT(diary.Take(), testing::Contains("a: last=3")) << "without the worker, at once";
}

TEST_F(ThreadingFileboxAccesserTest, NothingWaitsForTheDiskLongerThanTenSeconds) {
    TestAccesser accesser(diary);
    // Each time when the worker rests, there is more to save.
    std::atomic<int> saved = 0;
    accesser.onRest = [&] {
        for (int i = 0; i < 2 && saved < 12; i++)
            accesser.SaveFile(a, "x" + std::to_string(++saved), Bytes("1"));
    };
    std::unique_lock hold(a->Monitor());
    accesser.Start();
    accesser.SaveFile(a, "x", Bytes("1"));
    accesser.SaveFile(a, "y", Bytes("1"));
    hold.unlock();
    while (saved < 12) std::this_thread::yield();
    EXPECT_TRUE(accesser.Join(10'000));
    std::vector<std::string> lines = diary.Take();
    auto flush = std::ranges::find(lines, "a: flush");
    EXPECT_THAT(std::vector(lines.begin(), flush),
                ElementsAre("a: x=1", "rest 3000 busy", "a: y=1", "rest 3000 busy", "a: x1=1",
                            "rest 3000 busy", "a: x2=1", "rest 1000 busy", "a: x3=1", "a: x4=1", "a: x5=1",
                            "a: x6=1", "a: x7=1", "a: x8=1"));
    EXPECT_EQ(*std::next(flush), "rest 2000 busy") << "and then it is slow again";
}

TEST_F(ThreadingFileboxAccesserTest, ReadsWhatWasSavedLast) {
    TestAccesser accesser(diary);
    std::unique_lock hold(a->Monitor());
    accesser.Start();
    accesser.SaveFile(a, "x", Bytes("1", {1, 2}));
    accesser.SaveFile(a, "x", Bytes("2", {3, 4}));
    accesser.SaveFile(a, "y", Bytes("3"));
    accesser.RemoveFile(a, "y");
    SaveRawData x = accesser.LoadFile(a, "x");
    EXPECT_EQ(x.GetStringData(), "2");
    EXPECT_EQ(x.Version(), (SaveDataVersion{3, 4}));
    x.Dispose();
    EXPECT_TRUE(accesser.LoadFile(a, "y").IsEmpty());
    EXPECT_TRUE(accesser.LoadFile(b, "x").IsEmpty());
    hold.unlock();
    accesser.Join(10'000);
    EXPECT_THAT(diary.Take(), testing::Contains("a: x=2"));
}

TEST_F(ThreadingFileboxAccesserTest, SavingWithoutDataLeavesTheEntryAlone) {
    TestAccesser accesser(diary);
    accesser.SaveFile(a, "x", Bytes("1"));
    std::unique_lock hold(a->Monitor());
    accesser.Start();
    accesser.SaveFile(a, "x", Bytes("2"));
    accesser.SaveFile(a, "x", SaveRawData());
    EXPECT_EQ(accesser.LoadFile(a, "x").GetStringData(), "2");
    hold.unlock();
    accesser.Join(10'000);
    diary.Take();
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'x': there is no data")));
    accesser.SaveFile(a, "x", Bytes(""));
    EXPECT_THAT(diary.Take(), testing::Contains("a: x=")) << "no letters are data, too";
}

TEST_F(ThreadingFileboxAccesserTest, FailuresCostOneFile) {
    TestAccesser accesser(diary);
    accesser.Start();
    accesser.SaveFile(a, "bad", Bytes("1"));
    accesser.SaveFile(a, "good", Bytes("2"));
    accesser.Join(10'000);
    EXPECT_THAT(diary.Take(), testing::IsSupersetOf({"a: good=2", "a: flush"}));
    EXPECT_FALSE(accesser.IsProcessing());
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("'bad': The disk is full.")));
}

// Until then it says that it is not done: who saves may not be switched off.
TEST_F(ThreadingFileboxAccesserTest, TriesAgainWhatTheDiskHasRefused) {
    TestAccesser accesser(diary);
    auto full = std::make_shared<DiaryBox>("c", diary);
    full->refusals = 2;
    std::atomic<int> idle = 0;
    accesser.onRest = [&] { idle += !accesser.IsProcessing(); };
    accesser.Start();
    accesser.SaveFile(full, "x", Bytes("1"));
    while (accesser.IsProcessing()) std::this_thread::yield();
    EXPECT_EQ(idle, 0);
    EXPECT_THAT(diary.Take(), ElementsAre("c: x=1", "c: flush", "rest 2000 busy", "rest 6000 busy",
                                          "rest 10000 busy", "c: flush", "rest 10000 busy", "c: flush"));
    EXPECT_THAT(TakeErrors(), testing::SizeIs(2));
}

// The worker waits for the disk in the middle of a flush, and whoever closes the box waits for the worker.
TEST_F(ThreadingFileboxAccesserTest, ClosesABoxThatIsBeingWritten) {
    ThreadingFileboxAccesser accesser;
    accesser.Start();
    auto box = std::make_shared<FileBox>(folder + "/box", false, 0x8000, 16);
    std::promise<void> isBusy;
    std::thread disk([&] {
        FolderLock lock(folder + "/box");
        isBusy.set_value();
        usleep(200'000);
    });
    isBusy.get_future().wait();
    accesser.SaveFile(box, "a", Bytes("1"));
    usleep(100'000);
    accesser.FileboxDispose(box);
    disk.join();
    EXPECT_EQ(Read(*std::make_shared<FileBox>(folder + "/box", true, 0x8000, 16), "a"), "1");
}

// With the real rests this would take a minute.
TEST_F(ThreadingFileboxAccesserTest, DoesNotRestWhileSomebodyWaits) {
    ThreadingFileboxAccesser accesser;
    accesser.Start();
    auto onMain = std::make_shared<FileBoxOnMainThread>(b);
    for (int round = 0; round < 3; round++) {
        for (int i = 0; i < 5; i++) {
            accesser.SaveFile(a, "x", Bytes(std::to_string(i)));
            accesser.SaveFile(onMain, "y", Bytes(std::to_string(i)));
        }
        if (round < 2) EXPECT_TRUE(accesser.Commit(5'000));
    }
    EXPECT_THAT(diary.Take(), testing::Contains("a: flush"));
    accesser.FileboxDispose(a);
    accesser.FileboxDispose(onMain);
    std::vector<std::string> lines = diary.Take();
    EXPECT_THAT(lines, testing::IsSupersetOf({"a: x=4", "b: y=4"}));
    EXPECT_LT(std::ranges::find(lines, "a: x=4") - lines.begin(),
              std::ranges::find(lines, "a: end") - lines.begin());
}

TEST_F(ThreadingFileboxAccesserTest, OneThreadFlushesEachTime) {
    SingleThreadingFileboxAccesser accesser;
    accesser.SaveFile(a, "x", Bytes("1"));
    accesser.RemoveFile(a, "x");
    accesser.SaveFile(a, "bad", Bytes("2"));
    EXPECT_THAT(diary.Take(), ElementsAre("a: x=1", "a: flush", "a: no x", "a: flush", "a: bad=2"));
    accesser.FileboxDispose(std::make_shared<DiaryBox>("full", diary));
    EXPECT_THAT(TakeErrors(), testing::SizeIs(2)) << "and whoever closes more boxes goes on";
    EXPECT_FALSE(accesser.IsProcessing());
}

}  // namespace
}  // namespace Zelk
