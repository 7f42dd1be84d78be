#include "engine/ui/controls/Button.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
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

TEST_F(BackButtonTest, ADoubleTapLeadsBackOnce) {
    Read(R"(
UI:
  +Canvas:
  Behind: {rect: bottom-left 0 0 60 60, +Picture: , +Button: , +BackButton: }
  Here: {rect: bottom-left 0 0 60 60, +Picture: , +Button: , +BackButton: }
)");
    std::vector<std::string> left;
    Ref<SceneObject> here = Find("Here"), behind = Find("Behind");
    UISimpleButtonExt::OnClick(here).Subscribe(here, [&] {
        left.emplace_back("here");
        here->SetActive(false);
    });
    UISimpleButtonExt::OnClick(behind).Subscribe(behind, [&] { left.emplace_back("behind"); });
    for (int i = 0; i < 2; i++) {
        Tap({30, 30});
        Step(6);
    }
    EXPECT_THAT(left, ElementsAre("here"));
    StepSeconds(Input::doubleClick);
    Tap({30, 30});
    EXPECT_THAT(left, ElementsAre("here", "behind"));
}

}  // namespace
}  // namespace Zelk
