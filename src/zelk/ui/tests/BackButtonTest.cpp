#include "engine/ui/controls/Button.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class BackButtonTest : public LibraryUiTest {};

TEST_F(BackButtonTest, BackPressesTheFirstWayThatCanBePressed) {
    Read(R"(
UI:
  +Canvas:
  Covered: {rect: bottom-left 0 0 60 60, +Picture: , +Button: , +BackButton: }
  Cover: {rect: bottom-left 0 0 60 60, +Picture: }
  Free: {rect: bottom-left 100 0 60 60, +Picture: , +Button: , +BackButton: }
)");
    const Ref<BackButtonManager>& manager = BackButtonManager::Instance();
    std::vector<std::string> heard;
    Log::Listener listener([&](const Log::Entry& entry) { heard.push_back(entry.text); });
    auto take = [&] { return std::exchange(heard, {}); };
    manager->Exectute();
    EXPECT_THAT(take(), ElementsAre("Nothing BackButton"));

    Step(2);
    for (const char* name : {"Covered", "Free"})
        Get<Button>(name).OnClick().Subscribe(manager, [&heard, name] { heard.emplace_back(name); });
    manager->Exectute();
    EXPECT_THAT(take(), ElementsAre("Can't Press BackButton Covered", "Free"));
    manager->Exectute(true);
    EXPECT_THAT(take(), ElementsAre("Covered"));
    EXPECT_EQ(LastTouchPoint::point, Vector2(30, 30));

    // What stands in the world cannot be pressed on the screen.
    auto thing = manager->Register([&] { heard.emplace_back("Thing"); }, SceneObject::Create("Thing"), 1);
    manager->Exectute();
    EXPECT_THAT(take(), ElementsAre("Can't Press BackButton", "Can't Press BackButton Covered", "Free"));
    manager->Exectute(true);
    EXPECT_THAT(take(), ElementsAre("Thing"));
    auto other = manager->Register([&] { heard.emplace_back("Other"); }, nullptr, 2);
    manager->Exectute();
    EXPECT_THAT(take(), ElementsAre("Other"));
}

}  // namespace
}  // namespace Zelk
