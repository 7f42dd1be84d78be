/*
 * Checks the history of placed parts in PuzzleModeSaveData: undo and redo, a separate history for
 * each tab, and parts that cannot be seen. SetUp opens a small kit, subscribes canUndo and canRedo
 * to the history and then selects a tab, so the two flags follow each change that a test makes.
 */
#include "game/puzzle/PuzzleModeSaveData.h"
#include "game/puzzle/tests/KitTest.h"

using namespace Engine;
using testing::ElementsAre;

namespace {

class PuzzleHistoryTest : public KitTest {
protected:
    void SetUp() override {
        Open(R"(
Kit:
  +ModelPartsBase:
  A: {model: bench, +ModelParts: {id: a}}
  B: {model: bench, +ModelParts: {id: b}}
  C: {model: bench, +ModelParts: {id: c}}
  Empty: {+ModelParts: {id: empty}}
)");
        history.OnHasUndo().Subscribe(kit.root, [this](bool has) { canUndo = has; });
        history.OnHasRedo().Subscribe(kit.root, [this](bool has) { canRedo = has; });
        history.SetCurrentTab("roof");
    }

    PuzzleModeSaveData history;
    // Both flags start as true, so that the first expectation of false proves that a value has
    // arrived.
    bool canUndo = true;
    bool canRedo = true;
};

TEST_F(PuzzleHistoryTest, StepsGoBackAndForth) {
    EXPECT_FALSE(canUndo || canRedo);
    for (const char* part : {"a", "b", "c"}) history.Add(part);
    EXPECT_TRUE(canUndo && !canRedo);
    EXPECT_EQ(history.Undo(), "c");
    EXPECT_EQ(history.Undo(), "b");
    EXPECT_TRUE(canUndo && canRedo);
    EXPECT_EQ(history.Redo(), "b");
    EXPECT_EQ(history.Undo(), "b");
    // The cursor stands behind "a" here, with "b" and "c" still to redo. Adding drops both, which
    // leaves "a" and the new "c" with the cursor at 2.
    history.Add("c");
    EXPECT_TRUE(canUndo && !canRedo);
    EXPECT_THAT(history.GetTab("roof").placedParts, ElementsAre("a", "c"));
    EXPECT_EQ(history.GetTab("roof").placedCursor, 2);
}

TEST_F(PuzzleHistoryTest, EachTabHasItsOwn) {
    history.Add("a");
    history.Undo();
    history.SetCurrentTab("garden");
    EXPECT_FALSE(canUndo || canRedo);
    history.Add("b");
    history.SetCurrentTab("roof");
    EXPECT_TRUE(!canUndo && canRedo);
}

TEST_F(PuzzleHistoryTest, WhatNobodySeesIsNoStep) {
    Part("A")->GetSceneObject()->SetActive(false);  // In the tray of another tab.
    history.Add("a");
    EXPECT_TRUE(canUndo);
    for (const char* part : {"empty", "unknown"}) {
        history.Add(part);
        EXPECT_FALSE(canUndo) << part;
        // Takes the unseen part off again, so "a" is once more the step to undo and the next round
        // starts from the same state.
        history.Undo();
        EXPECT_TRUE(canUndo && !canRedo) << part;
    }
}

}  // namespace
