#include <filesystem>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "zelk/app/time/DateTimeUtil.h"
#include "zelk/save_data/boxes/FileBox.h"
#include "zelk/save_data/boxes/FileBoxCreator.h"
#include "zelk/save_data/records/FirstPlayingTimeSaveData.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/save_data/records/SaveDataSlotSaveData.h"
#include "zelk/save_data/records/SingleValueWithInfoSaveData.h"
#include "zelk/save_data/tests/StoreFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Importance = SaveDataManager::Importance;

std::vector<std::string> steps;

class Progress final : public SerializableSingleton<Progress> {
public:
    static const Type<Progress> type;
    void SetStars(int newStars) { SetValue(stars, newStars); }

    int stars = -1;
    std::string town = "old";
    static inline SaveDataManager::Importance importance = SaveDataManager::Importance::Medium;
    static inline std::vector<SaveDataManager::Key> formerly;
    static inline bool isFull = false;

private:
    SaveDataManager::Importance Importance() const override { return importance; }
    std::vector<SaveDataManager::Key> FormerlySaveDataNamespaceAndKeys() const override { return formerly; }
    void InitializeData() override { steps.push_back("initialize"), stars = 1; }
    void ValidateData() override { steps.push_back("validate"); }
    void StartData() override { steps.push_back("start"); }
    void RestartData() override { steps.push_back("restart"); }
    void DisposeData() override { steps.push_back("dispose"); }
    SaveRawData ToData() override {
        if (isFull) throw IoError("There is no room.");
        return SerializableSingleton::ToData();
    }
};
const Type<Progress> Progress::type{
    "Town::Progress", SavedRecord::type, {{"stars", &Progress::stars}, {"town", &Progress::town}}};

class Points final : public SingleValueWithInfoSaveDataInt<Points> {
public:
    static const Type<Points> type;
};
const Type<Points> Points::type{"Town::Points", SingleValueWithInfoSaveDataInt<Points>::type};

class SavedRecordTest : public StoreFixture {
protected:
    SavedRecordTest() {
        steps.clear();
        Progress::importance = Importance::Medium;
        Progress::formerly.clear();
        Clock::Replace(&clock);
        DateTimeUtil::Reset();
        Device::Replace(&device);
    }
    ~SavedRecordTest() override {
        SingletonUtil::FinishAll();
        Application::Reset();
        Device::Replace(nullptr);
    }

    static SaveDataManager& Manager() { return *SaveDataManager::Instance(); }
    /// The program ends and begins again.
    void Restart() {
        SingletonUtil::FinishAll();
        SweepObjects();
        steps.clear();
    }
    static std::string Stored(const SaveDataManager::Key& key) {
        SaveRawData data = Manager().GetData(key);
        return data.IsEmpty() ? "" : data.GetStringData();
    }
    static void Store(const SaveDataManager::Key& key, std::string text) {
        Manager().SetData(key, Bytes(std::move(text)), 1'000'000);
    }

    ManualClock clock;
    RecordingDevice device;
    const SaveDataManager::Key key{"Town", "Progress"};
};

TEST_F(SavedRecordTest, LivesThroughTheProgram) {
    EXPECT_EQ(Progress::Instance()->stars, 1);
    EXPECT_THAT(std::exchange(steps, {}), ElementsAre("initialize", "validate", "start"));
    std::vector<int> heard;
    Subscription changes = Progress::Instance()->OnValue().Subscribe(
        [&](const Ref<Progress>& record) { heard.push_back(record->stars); }, [&] { heard.push_back(-1); });
    Progress::Instance()->SetStars(5);
    Progress::Instance()->SetStars(5);
    EXPECT_THAT(heard, ElementsAre(1, 5));
    EXPECT_EQ(Stored(key), "");
    Manager().NotifySave(Importance::Medium);
    EXPECT_EQ(Stored(key), R"({"stars":5,"town":"old"})");

    Restart();
    EXPECT_THAT(heard, ElementsAre(1, 5, -1));
    EXPECT_EQ(Progress::Instance()->stars, 5);
    EXPECT_THAT(steps, ElementsAre("validate", "start"));
}

TEST_F(SavedRecordTest, SavesWhenItMatters) {
    struct Case {
        Importance importance, request;
        bool isChanged, isSaved;
    };
    const Case cases[] = {{Importance::Medium, Importance::None, false, true},
                          {Importance::Medium, Importance::Medium, false, false},
                          {Importance::Medium, Importance::Medium, true, true},
                          {Importance::Medium, Importance::High, true, false},
                          {Importance::Medium, Importance::Low, true, true},
                          {Importance::None, Importance::Low, true, false},
                          {Importance::None, Importance::None, true, true}};
    int stars = 10;
    for (const Case& each : cases) {
        SCOPED_TRACE(&each - cases);
        Progress::importance = each.importance;
        Manager().NotifySave(Importance::None);
        Progress::Instance()->stars = ++stars;
        if (each.isChanged) Progress::Instance()->SetDirty();
        Manager().NotifySave(each.request);
        EXPECT_EQ(Stored(key) == R"({"stars":)" + std::to_string(stars) + R"(,"town":"old"})", each.isSaved);
    }
    Progress::importance = Importance::High;
    Progress::Instance()->SetStars(99);
    EXPECT_THAT(Stored(key), HasSubstr("99")) << "at once";

    Progress::importance = Importance::Medium;
    Progress::Instance()->SetStars(50);
    Progress::Instance()->SaveChanges();
    EXPECT_THAT(Stored(key), HasSubstr("50"));
    Progress::Instance()->stars = 51;
    Manager().NotifySave(Importance::Medium);
    EXPECT_THAT(Stored(key), HasSubstr("50")) << "no change was left to save";
}

TEST_F(SavedRecordTest, AFailureCostsOneRecord) {
    Progress::Instance()->SetStars(7);
    Progress::GetInstance("second")->SetStars(8);
    Progress::isFull = true;
    AfterSunsetCountSaveData::Instance()->SetValue(3);
    Manager().NotifySave(Importance::Medium);
    EXPECT_THAT(TakeErrors(),
                ElementsAre("Saving Progress: There is no room.", "Saving Progress: There is no room."));
    EXPECT_EQ(Stored({"Zelk", "AfterSunsetCountSaveData"}), R"({"_value":3})");
    Progress::isFull = false;
    Manager().NotifySave(Importance::Medium);
    EXPECT_THAT(Stored(key), HasSubstr("7")) << "it still counts as changed";
    EXPECT_THAT(Stored({"Town", "Progress.second"}), HasSubstr("8"));
}

TEST_F(SavedRecordTest, DamagedDataCostsOneVersion) {
    Store(key, R"({"stars":3,"town":"kept"})");
    clock.Advance(3600);
    Store(key, R"({"stars":4,"town":)");
    EXPECT_EQ(Progress::Instance()->stars, 3);
    EXPECT_EQ(Progress::Instance()->town, "kept");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Loading Progress")));
}

TEST_F(SavedRecordTest, TheFirstPlayingTimeBeginsAnewWhenItIsDamaged) {
    Store({"Zelk", "FirstPlayingTimeSaveData"}, R"({"_value":)");
    Ref<FirstPlayingTimeSaveData> first = FirstPlayingTimeSaveData::Instance();
    EXPECT_EQ(std::int64_t(first->value()), clock.UtcTicks());
    EXPECT_EQ(std::int64_t(first->CreateZeroInstance()->value()), clock.UtcTicks());
    EXPECT_EQ(TakeErrors().size(), 1u);
}

// Somebody may still mend it.
TEST_F(SavedRecordTest, ACopyStaysOfWhatCannotBeRead) {
    Store(key, R"({"stars":4,"town":)");
    Restart();
    const std::string path = FileBox::GetPath(device.PersistentFolder(), "Town");
    const std::string damaged = Files::Read(path);
    for (int round = 0; round < 2; round++) {
        EXPECT_EQ(Progress::Instance()->stars, 1);
        EXPECT_EQ(TakeErrors().size(), round == 0 ? 1u : 0u);
        Manager().NotifySave(Importance::None);
        Restart();
    }
    EXPECT_TRUE(Files::Read(path + ".damaged") == damaged);
    EXPECT_FALSE(Files::Exists(path + ".damaged2"));
}

// It was only looked at, and has nothing that another game could need.
TEST_F(SavedRecordTest, AnUnchangedOneNeverReplacesWhatAnotherGameHasSaved) {
    Progress::Instance();
    auto other = FileBoxCreator(device.PersistentFolder(), "Town", 0x20000, 128).Create();
    other->Write("Progress", Bytes(R"({"_":[{"a":{"ticksValue":638396640000000000}}]})"));
    other->Write("Progress@2401010000", Bytes(R"({"stars":7,"town":"built"})"));
    other->Dispose();
    Manager().NotifySave(Importance::None);
    Restart();
    EXPECT_EQ(Progress::Instance()->stars, 7);
}

// The file cannot be read for a moment, or lies on a disk that is not there yet, and all begins as if nothing
// had been saved.
TEST_F(SavedRecordTest, LoadsAnewWhenItsFileCanBeReadAgain) {
    const std::string path = FileBox::GetPath(device.PersistentFolder(), "Town"), away = path + ".away";
    Progress::importance = Importance::High;
    for (const char* error : {"Is a directory", "No such file"}) {
        SCOPED_TRACE(error);
        Progress::Instance()->SetStars(7);
        Restart();
        Files::Rename(path, away);
        if (error == std::string("No such file"))
            std::filesystem::create_symlink(folder + "/disk/box", path);
        else
            Files::CreateFolder(path);
        Ref<Progress> progress = Progress::Instance();
        EXPECT_EQ(progress->stars, 1);
        progress->SetStars(2);
        EXPECT_FALSE(Manager().Commit(10'000));
        Manager().NotifySave(Importance::None);
        EXPECT_FALSE(Manager().Commit(10'000));
        EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr(error)));

        Files::Delete(path);
        Files::Rename(away, path);
        Manager().NotifySave(Importance::None);
        EXPECT_EQ(progress->stars, 7);
        EXPECT_TRUE(Manager().Commit(10'000));
        Restart();
        EXPECT_EQ(Progress::Instance()->stars, 7);
    }
}

// It could be saved no more, and whoever changed it got the error.
TEST_F(SavedRecordTest, ADamagedVersionUnderAnOlderNameStaysBehind) {
    const std::string older = "Stars";
    for (int stars : {3, 4}) {
        Store({"Town", older}, R"({"stars":)" + std::to_string(stars) + std::string(200, ' ') + "}");
        clock.Advance(3600);
    }
    Restart();
    auto box =
        std::make_shared<FileBox>(FileBox::GetPath(device.PersistentFolder(), "Town"), true, 0x20000, 128);
    std::string packed = Read(*box, "Stars@2401010100");
    ASSERT_EQ(packed[0], 1);
    box->Write("Stars@2401010100", Bytes(packed.substr(0, packed.size() / 2)));
    box->Dispose();

    Progress::formerly = {{"Town", older}};
    Progress::importance = Importance::High;
    EXPECT_EQ(Progress::Instance()->stars, 3);
    Progress::Instance()->SetStars(5);
    EXPECT_THAT(TakeErrors(), testing::Each(HasSubstr("damaged")));
    Restart();
    EXPECT_EQ(Progress::Instance()->stars, 5);
    EXPECT_EQ(Progress::Instance()->GetPastItems().size(), 2u);
}

TEST_F(SavedRecordTest, FindsItsDataUnderOlderNames) {
    Store({"Village", "Stars.second"}, R"({"stars":3})");
    clock.Advance(3600);
    Store({"Village", "Stars.second"}, R"({"stars":4})");
    Progress::formerly = {{"Village", "Points"}, {"Village", "Stars"}};
    EXPECT_EQ(Progress::Instance()->stars, 1);
    Ref<Progress> second = Progress::GetInstance("second");
    EXPECT_EQ(second->stars, 4);
    clock.Advance(3600);
    second->SetStars(5);
    Manager().NotifySave(Importance::Medium);
    Restart();
    EXPECT_EQ(Progress::GetInstance("second")->stars, 5);
    EXPECT_EQ(Progress::GetInstance("second")->GetPastItems().size(), 3u) << "its history came with it";
    EXPECT_FALSE(Manager().HasData({"Village", "Stars.second"}));
}

TEST_F(SavedRecordTest, EachSlotHasItsOwn) {
    Ref<Progress> progress = Progress::Instance();
    Ref<Progress> keyed = Progress::GetInstance("second");
    progress->SetStars(5);
    Manager().ChangeSlot("Town", "B");
    EXPECT_EQ(progress, nullptr);
    EXPECT_EQ(keyed, nullptr);
    EXPECT_EQ(Progress::Instance()->stars, 1);
    Progress::Instance()->SetStars(6);
    progress = Progress::Instance();
    steps.clear();
    Manager().ChangeSlot("Town", "");
    EXPECT_EQ(progress->stars, 5);
    EXPECT_THAT(steps, testing::Contains("restart"));
    EXPECT_THAT(Manager().GetSlots("Town"), ElementsAre("", "B"));
    Restart();

    Manager().ChangeSlot("Town", "B");
    EXPECT_EQ(Progress::Instance()->stars, 6);
    Manager().DeleteSlot("Town", "B");
    EXPECT_EQ(Progress::Instance()->stars, 1);
    EXPECT_EQ(Manager().GetCurrentSlot("Town"), "B");
    Restart();
    EXPECT_EQ(Manager().GetCurrentSlot("Town"), "B");
    EXPECT_EQ(
        Stored({"Zelk.Core", "SaveDataSlotSaveData"}),
        R"({"dict":{"keys":[],"values":[],"data":[{"k":"Town","v":{"slots":["","B"],"currentSlot":"B"}}]}})");
    EXPECT_EQ(Manager().GetFileboxInfoList().size(), 1u);

    Manager().ChangeSlot("Zelk.Core", "B");
    Manager().DeleteSlot("Zelk.Core", "");
    EXPECT_THAT(TakeErrors(), ElementsAre("Bad ChangeSlot: Zelk.Core", "Bad DeleteSlot: Zelk.Core"));
}

TEST_F(SavedRecordTest, EndingAKeyedOneKeepsTheOthers) {
    Ref<Progress> plain = Progress::Instance();
    Ref<Progress> second = Progress::GetInstance("second");
    second->Dispose();
    EXPECT_EQ(second, nullptr);
    EXPECT_NE(plain, nullptr);
    EXPECT_NE(Progress::GetInstance("second"), nullptr);
}

TEST_F(SavedRecordTest, SomebodyElsesMayTakeItsPlace) {
    Ref<Progress> own = Progress::Instance(), guest = New<Progress>();
    SingletonUtil::Set<Progress>(guest);
    EXPECT_EQ(Progress::Instance(), guest);
    SingletonUtil::Set<Progress>(nullptr);
    EXPECT_EQ(Progress::Instance(), own);
    DestroyNow(guest);
}

TEST_F(SavedRecordTest, KnowsItsPast) {
    std::int64_t start = clock.UtcTicks();
    constexpr std::int64_t hour = 36'000'000'000;
    FirstPlayingTimeSaveData::Instance();
    for (int stars : {10, 20}) {
        clock.Advance(2 * 3600);
        Progress::Instance()->SetStars(stars);
        Manager().NotifySave(Importance::Medium);
    }
    clock.Advance(2 * 3600);
    Ref<Progress> progress = Progress::Instance();
    progress->SetStars(40);
    auto stars = [&](double hours) {
        return progress->FindPastSaveDataToDouble(
            start + std::int64_t(hours * double(hour)),
            [](const Progress& record) { return double(record.stars); });
    };
    EXPECT_EQ(stars(0), 1);
    EXPECT_EQ(stars(1), 5.5);
    EXPECT_EQ(stars(2), 10);
    EXPECT_EQ(stars(3), 15);
    EXPECT_EQ(stars(5), 30);
    EXPECT_EQ(stars(9), 40);
    auto large = [](const Progress& record) { return (std::int64_t(1) << 40) + record.stars; };
    EXPECT_EQ(progress->FindPastSaveDataToLong(start + 2 * hour, large), (std::int64_t(1) << 40) + 10);
    progress->ViewHistory();
    Ref<Progress> past = progress->FindPastSaveData(start + 3 * hour)->after;
    EXPECT_TRUE(past->IsPastSaveData());
    EXPECT_EQ(progress->CreateZeroInstance()->stars, 1);
    EXPECT_EQ(past->DateTimeLabel(), "2024-01-01 04:00");
    EXPECT_FALSE(past->FindPastSaveData(start));
    past->SetStars(1000);
    past->Save();
    EXPECT_EQ(Progress::Instance()->stars, 40);
}

TEST_F(SavedRecordTest, TheDateDoesNotGoBack) {
    constexpr std::int64_t hour = 36'000'000'000;
    std::int64_t start = DateTimeUtil::UtcNow();
    EXPECT_EQ(start, clock.UtcTicks());
    clock.startTicks -= 7 * hour;
    EXPECT_EQ(DateTimeUtil::UtcNow(), start);
    clock.startTicks -= 3 * hour;
    EXPECT_EQ(DateTimeUtil::UtcNow(), start - 2 * hour) << "8 hours later than the device says";
    clock.startTicks -= 1 * hour;
    EXPECT_EQ(DateTimeUtil::UtcNow(), start - 2 * hour);
    clock.startTicks = 0;
    DateTimeUtil::Reset();
    EXPECT_EQ(CalendarTime::FromTicks(DateTimeUtil::UtcNow()).ToText(), "2021-04-01 00:00");
}

TEST_F(SavedRecordTest, SingleValues) {
    Ref<AfterSunsetCountSaveData> sunsets = AfterSunsetCountSaveData::Instance();
    std::vector<int> heard;
    Subscription changes = sunsets->OnValue().Subscribe([&](int value) { heard.push_back(value); });
    Manager().NotifySave(Importance::None);
    EXPECT_FALSE(Manager().HasData({"Zelk", "AfterSunsetCountSaveData"})) << "never set";
    for (int value : {0, 0, 2}) sunsets->SetValue(value);
    EXPECT_THAT(heard, ElementsAre(0, 0, 2));
    Manager().NotifySave(Importance::Medium);
    std::int64_t first = FirstPlayingTimeSaveData::Value();
    Manager().NotifySave(Importance::Medium);
    Restart();
    EXPECT_EQ(AfterSunsetCountSaveData::Value(), 2);
    clock.Advance(3600);
    EXPECT_EQ(std::int64_t(FirstPlayingTimeSaveData::Value()), first);
}

TEST_F(SavedRecordTest, ValuesWithStatistics) {
    const std::pair<int, const char*> writes[] = {
        {5, R"({"_value":5,"_max":5,"_min":0,"_plusSum":5,"_minusSum":0,"_plusMax":5,"_minusMax":0})"},
        {2, R"({"_value":2,"_max":5,"_min":0,"_plusSum":5,"_minusSum":3,"_plusMax":5,"_minusMax":-3})"},
        {9, R"({"_value":9,"_max":9,"_min":0,"_plusSum":12,"_minusSum":3,"_plusMax":7,"_minusMax":-3})"},
        {-4,
         R"({"_value":-4,"_max":9,"_min":-4,"_plusSum":12,"_minusSum":16,"_plusMax":7,"_minusMax":-13})"}};
    for (auto [value, text] : writes) {
        Points::Instance()->SetValue(value);
        Points::Instance()->Save();
        EXPECT_EQ(Stored({"Town", "Points"}), text);
    }
}

struct StartParameters {
    static const Type<StartParameters> type;
    int layout = 0;
};
const Type<StartParameters> StartParameters::type{"Town::StartParameters",
                                                  {{"layout", &StartParameters::layout}}};

TEST_F(SavedRecordTest, GlobalParameters) {
    Ref<GlobalParameterManager> global = GlobalParameterManager::Instance();
    auto parameters = std::make_shared<StartParameters>();
    parameters->layout = 12;
    global->StoreInt("a", 42, true);
    global->StoreObject("x", parameters, true);
    global->StoreFloat("speed", 1.5f, true);
    std::int64_t count = global->ChangedCounter().Counter();
    global->StoreBool("short", true);
    global->Remove("short");
    ParameterDictionary scene;
    global->CopyFrom(&scene);
    EXPECT_EQ(global->ChangedCounter().Counter(), count) << "nothing of this is saved";
    scene.StoreInt("a", 1);
    global->CopyFrom(&scene);
    EXPECT_EQ(global->FetchInt("a"), 1);
    global->RemoveFrom(&scene);
    EXPECT_EQ(global->FetchInt("a"), 42);
    Manager().NotifySave(Importance::Medium);
    EXPECT_EQ(
        Stored({"Zelk", "GlobalParameterManager"}),
        R"({"values":{"values":{"keys":[],"values":[],"data":[{"k":"a","v":{"type":2,"value":"42"}},)"
        R"({"k":"x","v":{"type":8,"value":"{\"layout\":12}"}},{"k":"speed","v":{"type":4,"value":"1.5"}}]}}})");
    Restart();
    global = GlobalParameterManager::Instance();
    EXPECT_EQ(global->FetchObject<StartParameters>("x")->layout, 12);
    EXPECT_EQ(global->FetchFloat("speed"), 1.5f);
}

}  // namespace
}  // namespace Zelk
