#include "engine/ui/Canvas.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

constexpr Color32 red{255, 0, 0}, green{0, 255, 0}, blue{0, 0, 255}, black{0, 0, 0, 0};

TEST_F(UiTest, WhatComesLaterInTheHierarchyLiesAbove) {
    Read(R"(
UI:
  +Canvas:
  A: {rect: bottom-left 0 0 30 20, +Picture: {color: "#FF0000"}, Inner: {rect: fill 5, +Picture: {color: "#0000FF"}}}
  B: {rect: bottom-left 20 0 20 20, +Picture: {color: "#00FF00"}}
)");
    Step();
    EXPECT_EQ(Shown(2, 2), red);
    EXPECT_EQ(Shown(10, 10), blue);
    EXPECT_EQ(Shown(22, 10), green);
    EXPECT_EQ(Shown(50, 10), black);

    Find("A")->GetTransform()->SetAsLastSibling();
    Step();
    EXPECT_EQ(Shown(22, 10), blue);
}

TEST_F(UiTest, MasksCutWhatLiesBelowThem) {
    Read(R"(
UI:
  +Canvas:
  Outer:
    rect: bottom-left 10 0 20 32
    +RectMask:
    Inner:
      rect: bottom-left 0 10 40 10
      +Picture: {color: "#FF0000"}
      +Mask: {showsGraphic: false}
      Content: {rect: bottom-left -100 -100 300 300, +Picture: {color: "#0000FF"}}
    After: {rect: bottom-left 0 25 60 7, +Picture: {color: "#00FF00"}}
  Free: {rect: bottom-left 0 0 64 5, +Picture: {color: "#FF0000"}}
)");
    Step();
    EXPECT_EQ(Shown(15, 15), blue);
    EXPECT_EQ(Shown(15, 22), black);  // Beyond the inner mask.
    EXPECT_EQ(Shown(5, 15), black);   // Beyond the outer one.
    EXPECT_EQ(Shown(35, 15), black);
    EXPECT_EQ(Shown(15, 28), green);
    EXPECT_EQ(Shown(35, 28), black);
    EXPECT_EQ(Shown(60, 2), red);
}

}  // namespace
}  // namespace Engine
