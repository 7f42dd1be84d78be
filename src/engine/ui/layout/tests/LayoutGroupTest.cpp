/*
 * Reads scenes from text, runs frames and compares where the children of a layout end up, in whole
 * units. Between frames the tests change sizes, order, parents or activity, so they also check
 * that such a change leads to a new layout. The shape fitter is checked without a frame, as it
 * works at once.
 */
#include "engine/ui/Layout.h"

#include "engine/ui/layout/GridLayout.h"
#include "engine/ui/layout/LayoutElement.h"
#include "engine/ui/layout/LineLayout.h"
#include "engine/ui/layout/SizeFitter.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;

class LayoutGroupTest : public UiTest {
protected:
    void SetUp() override { SetScreen(600, 400); }
    /// Of all children, from the left edge of the canvas.
    static std::vector<float> Of(std::string_view parent, int axis, bool sizes) {
        std::vector<float> numbers;
        for (const Transform* child : Find(parent)->GetTransform()->Children()) {
            Vector3 corners[4];
            // Corner 0 is the lower left and corner 2 the upper right, so their difference is the
            // size.
            dynamic_cast<const RectTransform&>(*child).WorldCorners(corners);
            numbers.push_back(std::round(sizes ? (corners[2] - corners[0])[axis] : corners[0][axis]));
        }
        return numbers;
    }
};

TEST_F(LayoutGroupTest, ARowSharesItsRoom) {
    Read(R"(
UI:
  +Canvas:
  Row:
    rect: bottom-left 0 0 400 100
    +RowLayout: {spacing: 10, padding: [20, 0, 20, 0], vertical: Middle}
    Own: {rect: centre 0 0 60 40}
    Wide: {rect: centre 0 0 1 20, +LayoutElement: {minimum: [50, -1], preferred: [100, -1], flexible: [1, -1]}}
    Ignored: {rect: bottom-left 5 5 5 5, +LayoutElement: {ignored: true}}
    Wider: {rect: centre 0 0 1 20, +LayoutElement: {flexible: [3, -1]}}
)");
    Step();
    // Padding leaves 360 and two gaps take 20. Own wants 60 and Wide 100, so 180 are left, shared
    // 1 to 3: Wide gets 100 + 45 and Wider 135.
    EXPECT_THAT(Of("Row", 0, true), ElementsAre(60, 145, 5, 135));
    EXPECT_THAT(Of("Row", 0, false), ElementsAre(20, 90, 5, 245));
    // Middle alignment: (100 - 40) / 2 = 30 for Own, (100 - 20) / 2 = 40 for the two that are 20
    // high.
    EXPECT_THAT(Of("Row", 1, false), ElementsAre(30, 40, 5, 40));
    // Too little room: those shrink that can.
    Get<RectTransform>("Row").SetSize({190, 100});
    Step();
    Step();
    // The room is now 150, less 20 for gaps. Own keeps 60, Wide gets the other 70 of its 50 to
    // 100, and Wider, which wants a share of leftovers alone, gets nothing.
    EXPECT_THAT(Of("Row", 0, true), ElementsAre(60, 70, 5, 0));
}

/// As when a pool takes them back, or lends them.
TEST_F(LayoutGroupTest, ChildrenComeGoAndChangePlaces) {
    Read(R"(
UI:
  +Canvas:
  Row: {rect: bottom-left 0 0 400 100, +RowLayout: , A: {rect: centre 0 0 10 10}, B: {rect: centre 0 0 20 10}}
  Other: {rect: bottom-left 0 0 400 100, +RowLayout: , C: {rect: centre 0 0 30 10}}
)");
    Step();
    Find("Row/B")->GetTransform()->SetSiblingIndex(0);
    Step();
    // Results follow the order of siblings, so B comes first and A starts after its 20.
    EXPECT_THAT(Of("Row", 0, false), ElementsAre(0, 20));
    Find("Row/B")->GetTransform()->SetParent(Find("Other")->GetTransform());
    Step();
    EXPECT_THAT(Of("Row", 0, false), ElementsAre(0));
    // B joins at the end, after C with its width of 30. Both rows have to notice the move.
    EXPECT_THAT(Of("Other", 0, false), ElementsAre(0, 30));
}

TEST_F(LayoutGroupTest, GroupsAreAsLargeAsTheirContents) {
    Read(R"(
UI:
  +Canvas:
  Column:
    rect: top-left 0 0 200 10
    +ColumnLayout: {spacing: 5}
    +SizeFitter:
    Grid:
      rect: centre 0 0 200 10
      +GridLayout: {cellSize: [50, 30], spacing: [10, 10], columns: 2}
      each: {rect: fill, +Picture: }
      A:
      B:
      C:
    Foot: {rect: centre 0 0 200 20, +Picture: }
)");
    Step();
    // Three cells in two columns make two rows: 30 + 10 + 30 = 70.
    EXPECT_EQ(Get<RectTransform>("Column").Size().y, 70 + 5 + 20);
    EXPECT_THAT(Of("Column/Grid", 0, false), ElementsAre(0, 60, 0));
    // Lower edges, counted from the bottom of a screen 400 high: 400 - 30 for the first row, 400 -
    // 70 for the second.
    EXPECT_THAT(Of("Column/Grid", 1, false), ElementsAre(370, 370, 330));
    Find("Column/Grid/C")->SetActive(false);
    Step();
    // Without C one row remains. The change has to pass from the grid through the column to its
    // fitter within a single frame.
    EXPECT_EQ(Get<RectTransform>("Column").Size().y, 30 + 5 + 20);
}

TEST_F(LayoutGroupTest, ThePictureKeepsItsShape) {
    Read(
        "UI: {+Canvas: , Frame: {rect: centre 0 0 300 100, Photo: {rect: fill, +AspectFitter: {ratio: 1.5}}}}");
    EXPECT_EQ(Get<RectTransform>("Frame/Photo").Size(), (Vector2{150, 100}));
    // Now the width is the limit: 60 / 1.5 = 40. No Step is needed, since the fitter hears of the
    // parent's new size directly.
    Get<RectTransform>("Frame").SetSize({60, 100});
    EXPECT_EQ(Get<RectTransform>("Frame/Photo").Size(), (Vector2{60, 40}));
}

}  // namespace
}  // namespace Engine
