/*
 * Checks which bytes and which mistakes come out of a plan, with a small content folder in the
 * temporary directory. Make writes the plan to one and the same file and builds the layout from it
 * anew. A test can therefore try several plans in a row, and change other files of the folder
 * between them.
 */
#include "FirstLayout.h"

#include <gmock/gmock.h>

#include "engine/graphics/Image.h"

namespace {

using Engine::Files;
using testing::ElementsAre;
using testing::HasSubstr;

class FirstLayoutTest : public testing::Test {
protected:
    FirstLayoutTest() {
        for (const char* each : {"/master", "/layouts", "/pictures"}) Files::CreateFolder(folder + each);
        Files::Write(folder + "/master/MStructure.yaml", "101: {ModelName: house}");
        // Car 7 is a head car, 8 follows it in the same series, and 9 belongs to another one. Row
        // 0 is there but may not be used as a car.
        Files::Write(folder + "/master/MTrain.yaml",
                     "0: {}\n7: {IsHead: 1, TrainSeriesId: 1}\n8: {TrainSeriesId: 1}\n9: {TrainSeriesId: 2}");
        Engine::Image(2, 2).SavePng(folder + "/pictures/Valley.jpg");
    }
    ~FirstLayoutTest() override { Files::Delete(folder); }
    Sheet Make(const std::string& plan) {
        Files::Write(folder + "/layouts/Valley.yaml", plan);
        return MakeFirstLayout(folder, "Valley");
    }

    // The process id keeps test programs that run side by side out of each other's files.
    std::string folder = testing::TempDir() + "layouts" + std::to_string(getpid());
};

TEST_F(FirstLayoutTest, EachMistakeHasItsPlace) {
    // A place may have three numbers or four, and both kinds are accepted here.
    Sheet layout = Make("trains: {10: [7]}\nstructures:\n  house: [[1, 2, 90], [1, .2, 3, 90]]");
    EXPECT_THAT(layout.mistakes, ElementsAre());
    EXPECT_THAT(layout.bytes, HasSubstr("\"coachs\":[7]"));
    layout = Make("trains: {left: [7]}\nstructures:\n  castle: [[1, 2, 90]]\n  house: [[1, 2]]");
    // Structures are told before trains, although the trains stand first in the plan.
    EXPECT_THAT(layout.mistakes, ElementsAre("layouts/Valley.yaml:3: there is no structure 'castle'",
                                             HasSubstr("layouts/Valley.yaml:4: a place is"),
                                             "layouts/Valley.yaml:1: 'left' is no track's number"));
    EXPECT_EQ(layout.bytes, "");
    Files::Delete(folder + "/pictures/Valley.jpg");
    layout = Make("trains: {10: [7, 5]}\nstructures: {}");
    EXPECT_THAT(layout.mistakes, ElementsAre("layouts/Valley.yaml:1: there is no car 5 in MTrain",
                                             HasSubstr("content/pictures/Valley.jpg")));
}

/// The game would ask the player what to do about it.
TEST_F(FirstLayoutTest, ATrainThatCannotRunIsRefused) {
    // Train 10 is in order and yields no mistake. Train 30 has seven cars, one more than allowed.
    Sheet layout = Make(
        "trains:\n  10: [7, 8]\n  11: [8, 7]\n  20: [7, 9]\n  21: [0]\n  30: [7, 8, 8, 8, 8, 8, 8]\nstructures: {}");
    EXPECT_THAT(layout.mistakes,
                ElementsAre("layouts/Valley.yaml:3: a train begins with a head car, and 8 is none",
                            "layouts/Valley.yaml:4: car 9 is of another series than the first",
                            "layouts/Valley.yaml:5: there is no car 0 in MTrain",
                            "layouts/Valley.yaml:6: a train has 6 cars at most"));
}

}  // namespace
