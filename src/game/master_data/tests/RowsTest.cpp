/*
 * Checks the rows as the game uses them: through their static lists and searches, with the data
 * coming from a sheet on disk. Most tests build a sheet, write it with Play into a folder of their
 * own and then ask the row types or TabuloManager, which loads it. Play therefore has to come
 * before the first such question. The last test reads the sheet that comes with the program
 * instead.
 */
#include <gmock/gmock.h>

#include "Samples.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/scene/FrameLoop.h"
#include "game/master_data/MiniVersion.h"
#include "game/master_data/TabuloManager.h"
#include "zelk/ui/texts/TextManager.h"

namespace MasterData {
namespace {

using testing::ElementsAre;
using Zelk::TabuloManager;

/// A game whose content is one sheet.
class RowsTest : public testing::Test {
protected:
    // Takes the folder out of use before it is deleted, so the next test doesn't look for its
    // content there.
    ~RowsTest() override {
        Engine::Assets::SetFolders({});
        Engine::Files::Delete(folder);
    }

    void Play(const std::string& sheet) {
        Engine::Files::CreateFolder(folder + "/master");
        Engine::Files::Write(folder + "/master/DataSheet.bytes", sheet);
        Engine::Assets::SetFolders({folder});
    }

    template <class Row>
    static std::vector<std::int32_t> Ids(const std::vector<const Row*>& rows) {
        std::vector<std::int32_t> ids;
        for (const Row* row : rows) ids.push_back(row->*Row::primaryKey);
        return ids;
    }

    // The process number keeps test programs that run at the same time out of each other's
    // folders.
    std::string folder = testing::TempDir() + "rows" + std::to_string(getpid());
};

MTrainSeries& Fill(MTrainSeries& series, int mini) {
    series.Mini = mini;
    return series;
}

// Series 1, 2 and 3 get Mini 0, 1 and 2, and the trains are spread over them so that each rule of
// the lists leaves its own trace.
TEST_F(RowsTest, ListsHoldTheEditionInOrderOfPriority) {
    RowArray<MTrainSeries> series;
    for (int mini : {0, 1, 2})
        series.push_back(MakeRow<MTrainSeries>(mini + 1, [&](MTrainSeries& row) { Fill(row, mini); }));
    RowArray<MTrain> trains;
    auto add = [&](int id, int ofSeries, int priority) {
        trains.push_back(MakeRow<MTrain>(id, [&](MTrain& train) {
            train.TrainSeriesId = ofSeries;
            train.Priority = priority;
        }));
    };
    add(0, 1, 0);
    add(1, 3, 0);
    add(2, 1, 9);
    add(3, 2, 5);
    add(4, 1, 5);
    RowArray<MPlamoMode> puzzles = MakeRows<MPlamoMode>({0, 1, 2});
    RowArray<MTutorial> tutorials = MakeRows<MTutorial>({"a", "B", "0"});
    Play(DatabaseBuilder(RowResolver())
             .Append(series)
             .Append(trains)
             .Append(puzzles)
             .Append(tutorials)
             .Build());

    // Train 1 is left out with its series 3, and train 0 although its series is listed. The others
    // come by priority 5, 5 and 9, and the equal ones here by id.
    EXPECT_THAT(Ids(MTrain::All()), ElementsAre(3, 4, 2));
    EXPECT_THAT(Ids(MTrainSeries::All()), ElementsAre(1, 2));
    EXPECT_THAT(Ids(MPlamoMode::All()), ElementsAre(1, 2));
    EXPECT_EQ(MTutorial::All().size(), 3u);
    // Keys are ordered by their character codes, "0", "B", "a". Without regard to case, "a" would
    // stand here.
    EXPECT_EQ(MTutorial::All()[1]->Key, "B");
    // A search by id also finds rows that the list leaves out.
    EXPECT_EQ(MTrain::FromId(0).TrainSeriesId, 1);
    EXPECT_THROW(MTrainCompany::FromId(5), Engine::KeyNotFoundError);
    EXPECT_THROW(MTutorial::FromId("A"), Engine::KeyNotFoundError);
}

// The train names a series that the sheet doesn't have. The whole list fails then, rather than
// leaving out the one train.
TEST_F(RowsTest, CarWithoutItsSeriesSpoilsTheList) {
    Play(DatabaseBuilder(RowResolver()).Append(MakeRows<MTrain>({1})).Build());
    EXPECT_THROW(MTrain::All(), Engine::KeyNotFoundError);
}

// An empty Japanese name counts as a name and is shown as it is. French gets the English one, and
// a symbol that was never set stays absent.
TEST_F(RowsTest, TextsFollowTheLanguage) {
    MTrain train;
    train.Name_ja = "";
    train.Name_en = "Scarlet";
    EXPECT_EQ(train.GetName(), "Scarlet");
    Zelk::TextManager::Instance()->ChangeLanguage("ja", "JP");
    EXPECT_EQ(train.GetName(), "");
    EXPECT_TRUE(train.GetSymbol().IsAbsent());
    Zelk::TextManager::Instance()->ChangeLanguage("fr", "FR");
    EXPECT_EQ(train.GetName(), "Scarlet");
}

TEST_F(RowsTest, ATextWithoutLettersIsNotAbsent) {
    for (const RowText& text : {RowText(std::string_view()), RowText::Interned({}), RowText("")})
        EXPECT_TRUE(text.IsEmpty() && !text.IsAbsent());
}

// One sign and blanks around the number are accepted. Anything else gives 60, as do an empty or
// absent text and 2147483648, which is one more than a std::int32_t holds.
TEST_F(RowsTest, SpeedIsReadFromItsText) {
    MTrainSeries series;
    for (auto [text, speed] : {std::pair("120", 120),
                               {" 95\t", 95},
                               {"+95", 95},
                               {"-5", -5},
                               {"", 60},
                               {"fast", 60},
                               {"95km/h", 60},
                               {"+-5", 60},
                               {"++5", 60},
                               {"2147483648", 60}}) {
        series.MaxSpeed = text;
        EXPECT_EQ(series.IntMaxSpeed(), speed) << text;
    }
    series.MaxSpeed = {};
    EXPECT_EQ(series.IntMaxSpeed(), 60);
}

// Sets the flag once the wait is over. The flag must outlive the task, which keeps a pointer to
// it.
Engine::Task<> WaitForData(bool* isThere) {
    co_await TabuloManager::Instance()->Wait();
    *isThere = true;
}

TEST_F(RowsTest, ManagerLoadsWhenItIsFirstAskedFor) {
    Play(DatabaseBuilder(RowResolver()).Build());
    auto database = TabuloManager::Instance()->Database();
    ASSERT_TRUE(database);
    // Initializing again must keep the database that is already loaded, not read the sheet anew.
    TabuloManager::Instance()->InitializeInstance();
    EXPECT_EQ(TabuloManager::Instance()->Database(), database);

    Engine::CancellationSource cancelled;
    cancelled.Cancel();
    // A cancelled wait is over at once, without a frame.
    EXPECT_TRUE(TabuloManager::Instance()->Wait(cancelled.Token()).IsDone());
    bool isThere = false;
    auto wait = WaitForData(&isThere);
    // Even with the data there, the wait goes on until the next frame.
    EXPECT_FALSE(isThere);
    Engine::FrameLoop::Step();
    EXPECT_TRUE(isThere);
    // Comes while the task and its flag still exist, as both are locals of the test.
    Engine::FrameLoop::Shutdown();
}

// Nothing is played here. Asking for a row is then an InvalidOperationError, unlike the
// KeyNotFoundError for an id that a loaded sheet lacks, and the wait outlasts several frames.
TEST_F(RowsTest, WithoutASheetThereIsNothingToWaitFor) {
    EXPECT_FALSE(TabuloManager::Instance()->Database());
    EXPECT_THROW(MTrain::FromId(1), Engine::InvalidOperationError);
    bool isThere = false;
    auto wait = WaitForData(&isThere);
    for (int i = 0; i < 3; i++) Engine::FrameLoop::Step();
    EXPECT_FALSE(isThere);
    Engine::FrameLoop::Shutdown();
}

TEST_F(RowsTest, DamagedSheetFailsTheFirstCall) {
    Play("damaged");
    EXPECT_THROW(TabuloManager::Instance(), Engine::FormatError);
    // The failure is reported once. Later calls get a manager without a database.
    EXPECT_FALSE(TabuloManager::Instance()->Database());
}

/// What the game ships.
TEST_F(RowsTest, GameHasWhatItsScreensAskFor) {
    Engine::Assets::SetFolders({Engine::Assets::FolderOfProgram()});
    ASSERT_TRUE(TabuloManager::Instance()->Database());
    // An empty text means that the validation found nothing to report.
    EXPECT_EQ(TabuloManager::Instance()->Database()->Validate().Text(), "");

    EXPECT_TRUE(MLayoutBase::FromId(3).PossibleHighSpeedRail);
    EXPECT_EQ(MPlamoMode::FromId(1).Difficulty, 1);
    for (const MTrain* train : MTrain::All()) EXPECT_TRUE(train->ModelName.View().starts_with("train_"));
    for (const MTrainSeries* series : MTrainSeries::All()) {
        // Each listed series needs a head among the listed trains; one that the list leaves out
        // wouldn't count.
        auto isHead = [&](const MTrain* train) {
            return train->TrainSeriesId == series->TrainSeriesId && train->IsHead;
        };
        EXPECT_TRUE(std::ranges::any_of(MTrain::All(), isHead)) << series->GetName().View();
    }
    int tips = 0;
    for (const MTutorial* tutorial : MTutorial::All()) {
        if (!tutorial->Tips) continue;
        tips++;
        // A tip would end there.
        EXPECT_THAT(std::string(tutorial->Text_ja) + std::string(tutorial->Text_en),
                    testing::Not(testing::HasSubstr("-")));
    }
    // Without any tips the loop above would check nothing and still pass.
    EXPECT_GT(tips, 0);
}

}  // namespace
}  // namespace MasterData
