#include <gmock/gmock.h>

#include "Player.h"
#include "engine/base/Log.h"
#include "engine/scene/Transform.h"
#include "engine/ui/Text.h"

using namespace Engine;

namespace {

TEST(ShapesPlayTest, NamesStandOverTheirObjects) {
    Player player("Shapes", {640, 360});
    player.Wait(20);
    player.Look("Shapes");
    std::vector<std::string> names;
    for (const Ref<Text>& label : player.Find("Labels")->GetComponentsInChildren<Text>()) {
        names.push_back(label->GetText());
        Vector2 object = player.PlaceOf("Bushes/" + std::string(names.back() == "Blue" ? "Blue" : "Red"));
        if (names.back() != "Blue" && names.back() != "Red") continue;
        Vector3 place = label->GetTransform()->Position();
        EXPECT_NEAR(place.x, object.x, 10);
        EXPECT_GT(place.y, object.y);
        EXPECT_LT(place.y, object.y + 40);
    }
    EXPECT_THAT(names, testing::UnorderedElementsAre("Red", "Yellow!", "Green!", "Blue", "Eye"));
    player.WaitSeconds(3);
    player.Look("ShapesLater");
}

TEST(ShapesPlayTest, TheLogTellsWhatTasksDoThatNobodyWaitsFor) {
    std::vector<std::string> told;
    Log::Listener listener([&](const Log::Entry& entry) { told.push_back(entry.text); });
    Player player("Shapes", {640, 360});
    player.WaitSeconds(1.1);
    std::erase_if(told, [](const std::string& text) {
        return text != "AAAA" && text != "End" && text != "BBBB" && !text.starts_with("Second") &&
               !text.starts_with("width");
    });
    EXPECT_THAT(told, testing::ElementsAre("AAAA", "End", "BBBB", "Second 0", "width 640", "Second 1"));
}

}  // namespace
