/*
 * Tests the debug menu in a small user interface built from text. SetUp lays out a canvas and puts
 * the menu in it, with its patterns for panels, sliders and lines in an inactive branch, from
 * which the menu makes its rows. One test follows a value between a slider row and its source, the
 * other the pages as they are opened and left.
 */
#include "zelk/debug/SimpleMenuDialog.h"

#include "engine/scene/Instantiate.h"
#include "engine/ui/controls/Slider.h"
#include "zelk/ui/tests/LibraryUiTest.h"
#include "zelk/ui/texts/TextUtil.h"

namespace Zelk {
namespace {

class SimpleMenuDialogTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        Read("UI: {+Canvas: {}, Layer: {rect: fill}}");
        Instantiate(SceneFile::ReadTemplate(ReadYaml(R"(
Menu:
  rect: fill
  +Zelk::SimpleMenuDialog: {menuPanelPrototype: Rows/Panel, menuSliderPrototype: Rows/SliderRow, menuLinePrototype: Rows/Line}
  Tabs: {rect: fill, Title: {rect: fill, Text: {rect: fill, +Text: {}}}, Return: {rect: fill}, Close: {rect: fill}}
  Dialog: {rect: fill, Content: {rect: fill}}
  Rows:
    active: false
    rect: fill
    Panel: {rect: fill, Content: {rect: fill}}
    SliderRow: {rect: fill, Text: {rect: fill, +Text: {}}, Slider: {rect: fill, +TouchArea: {}, +Slider: {}}}
    Line: {rect: fill, active: false}
)",
                                                     "Menu.yaml")),
                    Find("Layer")->GetTransform())
            ->SetName("Menu");
        // Lets the new objects run for a frame before the menu is fetched and used.
        Step();
        menu = &Get<SimpleMenuDialog>("Layer/Menu");
    }

    Ref<SimpleMenuDialog> menu;
};

TEST_F(SimpleMenuDialogTest, ARowListensUntilItsEnd) {
    ObservableValue<int> speed(5);
    std::vector<int> asked;
    // Adds a slider from 0 to maximum that starts at 5, notes what the user asks for and follows
    // speed.
    auto add = [&](int maximum) {
        return menu->AddMenuSlider(
            "trains", [=] { return SimpleMenuDialog::SliderState{0, maximum, 5}; },
            [&](int value) { asked.push_back(value); },
            [](int value) { return std::to_string(value) + " km/h"; }, speed.Reader());
    };
    Ref<MenuRow> row = add(10);
    speed.Set(7);
    EXPECT_EQ(row->Slider->Value(), 7);
    EXPECT_EQ(TextUtil::GetText(row->Text), "7 km/h");
    EXPECT_TRUE(asked.empty()) << "the row only follows";
    // A change at the slider itself is passed on and shown at once, though speed still holds 7.
    row->Slider->SetValue(2);
    EXPECT_EQ(asked, std::vector{2});
    EXPECT_EQ(TextUtil::GetText(row->Text), "2 km/h");
    DestroyNow(row->GetSceneObject());
    // The row must have stopped listening when it was destroyed, or this would reach a slider that
    // is gone.
    EXPECT_NO_THROW(speed.Set(3));
    EXPECT_FALSE(add(1)->Slider->IsEnabled()) << "there is nothing to choose";
    // Where nothing tells the value, the row does.
    asked.clear();
    // With no value to follow, the starting value 4 is handed to the callback right away.
    menu->AddMenuSlider(
        "trains", [] { return SimpleMenuDialog::SliderState{0, 10, 4}; },
        [&](int value) { asked.push_back(value); }, [](int value) { return std::to_string(value); }, {});
    EXPECT_EQ(asked, std::vector{4});
}

TEST_F(SimpleMenuDialogTest, PagesAreStacked) {
    EXPECT_FALSE(menu->AddMenuLine("first")->GetSceneObject()->IsActive()) << "as its pattern";
    menu->AddCategoryPanel("first", {"", "First"});
    // A second panel under a name already taken does not replace the first: the title stays
    // "First".
    menu->AddCategoryPanel("first", {"", "Other"});
    menu->AddCategoryPanel("second", {"", "Second"});
    auto title = [this] { return TextUtil::GetText(Zelk::Find(menu, "%Title%Text")); };
    menu->ShowPanel("first");
    // An unknown name changes nothing, and adds no page either, as there is still nothing to
    // return to.
    menu->ShowPanel("none");
    EXPECT_EQ(title(), "First");
    EXPECT_FALSE(Zelk::Find(menu, "%Return")->IsActive());
    menu->ShowPanel("second");
    EXPECT_EQ(title(), "Second");
    EXPECT_TRUE(Zelk::Find(menu, "%Return")->IsActive());
    menu->Back();
    EXPECT_EQ(title(), "First");
    // Going back from the lowest page closes the menu. It is gone only after a while, hence the
    // second that passes.
    menu->Back();
    StepSeconds(1);
    EXPECT_FALSE(menu);
}

}  // namespace
}  // namespace Zelk
