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
        Files::Write(folder + "/master/MTrain.yaml", "7: {}");
        Engine::Image(2, 2).SavePng(folder + "/pictures/Valley.jpg");
    }
    ~FirstLayoutTest() override { Files::Delete(folder); }
    Sheet Make(const std::string& plan) {
        Files::Write(folder + "/layouts/Valley.yaml", plan);
        return MakeFirstLayout(folder, "Valley");
    }

    std::string folder = testing::TempDir() + "layouts" + std::to_string(getpid());
};

TEST_F(FirstLayoutTest, EachMistakeHasItsPlace) {
    Sheet layout = Make("trains: {10: [7]}\nstructures:\n  house: [[1, 2, 90], [1, .2, 3, 90]]");
    EXPECT_THAT(layout.mistakes, ElementsAre());
    EXPECT_THAT(layout.bytes, HasSubstr("\"coachs\":[7]"));
    layout = Make("trains: {left: [7]}\nstructures:\n  castle: [[1, 2, 90]]\n  house: [[1, 2]]");
    EXPECT_THAT(layout.mistakes, ElementsAre("layouts/Valley.yaml:3: there is no structure 'castle'",
                                             HasSubstr("layouts/Valley.yaml:4: a place is"),
                                             "layouts/Valley.yaml:1: 'left' is no track's number"));
    EXPECT_EQ(layout.bytes, "");
    Files::Delete(folder + "/pictures/Valley.jpg");
    layout = Make("trains: {10: [7, 8]}\nstructures: {}");
    EXPECT_THAT(layout.mistakes, ElementsAre("layouts/Valley.yaml:1: there is no car 8 in MTrain",
                                             HasSubstr("content/pictures/Valley.jpg")));
}

}  // namespace
