#include <gmock/gmock.h>

#include "Sheet.h"
#include "engine/base/Files.h"
#include "game/master_data/tests/Samples.h"

namespace {

using namespace MasterData;
using testing::ElementsAre;
using testing::IsEmpty;

/// A content folder with a few tables.
class MasterToolTest : public testing::Test {
protected:
    MasterToolTest() {
        for (const char* file : {"models/train_a.yaml", "templates/train_a.yaml", "scenes/Valley.yaml",
                                 "pictures/Valley.jpg", "pictures/Touch.svg", "models/red_a.yaml"})
            AddFile(file);
        AddFile("templates/car.yaml", "car: {+TrainCoach: }");
        AddFile("templates/train_a.yaml", "train_a: {use: car}");
        AddFile("templates/red_a.yaml", "red_a: {use: car}");
        Write("MTrainCompany", "1: {}");
        Write("MTrainSeries", "0: {}\n1: {TrainCompanyId: 1, MaxSpeed: 95, Thumbnail: Valley}");
        Write("MTrain", "7: {TrainSeriesId: 1, ModelName: train_a, Name_ja: あ, Name_en: \"\"}");
    }
    ~MasterToolTest() override { Engine::Files::Delete(folder); }

    void AddFile(const std::string& file, std::string_view text = "") {
        Engine::Files::CreateFolder(folder + "/" + file.substr(0, file.find('/')));
        Engine::Files::Write(folder + "/" + file, text);
    }
    void Write(const std::string& table, const std::string& rows) {
        Engine::Files::CreateFolder(folder + "/master");
        Engine::Files::Write(folder + "/master/" + table + ".yaml", rows);
    }
    std::vector<std::string> Mistakes() { return MakeSheet(folder).mistakes; }

    std::string folder = testing::TempDir() + "master" + std::to_string(getpid());
};

TEST_F(MasterToolTest, PacksWhatStandsInTheTables) {
    Sheet sheet = MakeSheet(folder);
    ASSERT_THAT(sheet.mistakes, IsEmpty());
    auto database = Load(sheet.bytes);
    EXPECT_EQ(database->MTrainTable().FindByTrainId(7).Name_ja, "あ");
    EXPECT_EQ(database->MTrainTable().FindByTrainId(7).Name_en, "");
    EXPECT_TRUE(database->MTrainTable().FindByTrainId(7).Symbol_en.IsAbsent());
    EXPECT_EQ(database->MTrainSeriesTable().FindByTrainSeriesId(1).IntMaxSpeed(), 95);
}

TEST_F(MasterToolTest, EachMistakeHasItsPlace) {
    Write("MTrainSeries", "0: {}\n1: {Thumbnail: Valley}\n2:\n  TrainCompanyId: 5\n  IntMaxSpeed: 7");
    EXPECT_THAT(Mistakes(),
                ElementsAre("master/MTrainSeries.yaml:5: a MTrainSeries has no member 'IntMaxSpeed'",
                            "master/MTrainSeries.yaml:2: this row needs a TrainCompanyId",
                            "master/MTrainSeries.yaml:4: there is no row 5 in MTrainCompany",
                            "master/MTrainSeries.yaml:4: 'Thumbnail' is missing here"));
    Write("MTrainSeries", "1: {TrainCompanyId: 1, Thumbnail: Valley, MaxSpeed: [95]}");
    EXPECT_THAT(Mistakes(), ElementsAre("master/MTrainSeries.yaml:1: a text is wanted here"));
    Write("MTrainSeries", "1: {TrainCompanyId: 1, Thumbnail: Valley}");

    Write(
        "MTrain",
        "7:\n  TrainSeriesId: 1\n  ModelName: train_b\n  Name_en: B\n  AutoSetId: 8\n01: {}\n8: {TrainId: 8}");
    EXPECT_THAT(Mistakes(),
                ElementsAre("master/MTrain.yaml:6: '01' is no TrainId",
                            "master/MTrain.yaml:7: TrainId stands before the row",
                            "master/MTrain.yaml:6: this row needs a TrainSeriesId",
                            "master/MTrain.yaml:7: this row needs a TrainSeriesId",
                            "master/MTrain.yaml:3: there is no model 'train_b' in content/models",
                            "master/MTrain.yaml:6: 'ModelName' is missing here",
                            "master/MTrain.yaml:7: 'ModelName' is missing here",
                            "master/MTrain.yaml:3: there is no template 'train_b' in content/templates",
                            "master/MTrain.yaml:4: 'Name_ja' is missing beside this"));
    Write("MTrain", "7: {TrainSeriesId: 1, ModelName: train_a, Name_ja: あ, Name_en: }");
    Write("MTutorial", "");
    EXPECT_THAT(Mistakes(), ElementsAre("master/MTutorial.yaml:1: rows behind their keys are wanted here",
                                        "master/MTrain.yaml:1: 'Name_en' is missing beside this"));
    Write("MTutorial", "{}");

    Write("MTrain", "7: {}\n7: {}");
    Write("MTrains", "");
    EXPECT_THAT(Mistakes(), ElementsAre("master/MTrain.yaml:2: '7' stands here twice",
                                        "master/MTrains.yaml: there is no such table"));
}

TEST_F(MasterToolTest, WhatPlayersWouldMissIsRefused) {
    struct Case {
        const char* table;
        const char* row;
        const char* mistake;  // None when all is well.
    };
    for (const Case& each : {
             Case{"MLayoutBase", "{ModelName: Valley, Thumbnail: Valley}", nullptr},
             Case{"MLayoutBase", "{ModelName: Hill, Thumbnail: Valley}",
                  "there is no scene 'Hill' in content/scenes"},
             Case{"MLayoutBase", "{ModelName: Valley}", "'Thumbnail' is missing here"},
             Case{"MPlamoModeScene", "{Thumbnail: Valley}", nullptr},
             Case{"MLayoutBase", "{ModelName: Valley, Thumbnail: Hill}",
                  "there is no picture 'Hill' in content/pictures"},
             Case{"MTutorial",
                  "{Text_ja: あ -- い, Text_en: A -- B, Image_ja: Touch -- Touch, Image_en: Touch -- }",
                  nullptr},
             Case{"MTutorial", "{Text_ja: あ, Text_en: A}", nullptr},
             Case{"MTutorial", "{Text_ja: あ, Text_en: A -- B}", "Text_en has 2 pages, and Text_ja 1"},
             Case{"MTutorial", "{Text_ja: あ -- い, Text_en: A -- }", "page 2 has no text in this language"},
             Case{"MTutorial",
                  "{Text_ja: あ -- い, Text_en: A -- B, Image_ja: Touch, Image_en: Touch -- Touch}",
                  "Image_ja has 1 pages, and Text_ja 2"},
             Case{"MTutorial", "{Text_ja: あ, Text_en: A, Image_ja: Tuch, Image_en: Touch}",
                  "there is no picture 'Tuch' in content/pictures"},
             Case{"MTrain", "{TrainSeriesId: 1, ModelName: red_a}",
                  "names of cars begin with 'train_', and not as 'red_a'"},
         }) {
        Write(each.table, std::string("1: ") + each.row);
        if (each.mistake)
            EXPECT_THAT(Mistakes(),
                        ElementsAre("master/" + std::string(each.table) + ".yaml:1: " + each.mistake));
        else
            EXPECT_THAT(Mistakes(), IsEmpty()) << each.row;
        Write(each.table, "{}");
    }
    Write("MTrain", "1: {TrainSeriesId: 1, ModelName: train_a}");
    AddFile("templates/car.yaml", "car: {model: train_a}");
    EXPECT_THAT(Mistakes(),
                ElementsAre("templates/train_a.yaml:1: this needs a TrainCoach, as 'Train/HeadCar' has"));
    AddFile("templates/train_a.yaml", "train_a:");
    EXPECT_THAT(Mistakes(),
                ElementsAre("templates/train_a.yaml:1: this needs a TrainCoach, as 'Train/HeadCar' has"));
    Write("MTrain", "{}");
    Write("MPlamoModeScene", "1: {Thumbnail: Valley}");
    Write("MPlamoMode", "1: {PlamoModeSceneId: 1, Difficulty: 4, Thumbnail: Valley}");
    EXPECT_THAT(Mistakes(), ElementsAre("master/MPlamoMode.yaml:1: the Difficulty is 1, 2 or 3, and not 4"));
}

}  // namespace
