/*
 * Checks in which order marked layouts are measured and arranged, and how the wishes of an
 * object's components become one. Each Group adds a letter and its object's name to a shared
 * record: m for measuring and a for arranging, small for the horizontal axis and capital for the
 * vertical one. Tests mark transforms, step a frame and compare what Take returns with the order
 * they expect.
 */
#include "engine/ui/Layout.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/ui/UiComponent.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {
namespace {

// Outlives the single test, so whatever nobody takes would turn up in the next record.
std::string calls;

/// Writes down what it is asked for.
class Group : public UiComponent, public LayoutItem, public LayoutController {
public:
    static const Type<Group> type;
    void Measure(Axis axis) override { Note(axis == Axis::Horizontal ? "m" : "M"); }
    void Arrange(Axis axis) override {
        // Written down before anything can throw, so a failing call is on record too.
        Note(axis == Axis::Horizontal ? "a" : "A");
        if (marksItself) Layout::Mark(GetTransform());
        if (fails) throw InvalidOperationError("broken");
    }
    // The same for both axes; a negative number means that there is no wish.
    SizeWish Wish(Axis) const override { return {minimum, preferred, -1}; }
    int LayoutPriority() const override { return priority; }
    void Note(const char* what) { calls += what + GetSceneObject()->Name() + " "; }

    float minimum = -1, preferred = -1;
    int priority = 0;
    bool marksItself = false;
    bool fails = false;
};
const Type<Group> Group::type{
    "TestGroup",
    UiComponent::type,
    {{"minimum", &Group::minimum}, {"preferred", &Group::preferred}, {"priority", &Group::priority}}};

class LayoutTest : public UiTest {
protected:
    static std::string Take() { return std::exchange(calls, {}); }
};

TEST_F(LayoutTest, MeasuresFromBelowAndArrangesFromAboveHorizontallyFirst) {
    Read("UI: {+Canvas: , Free: {rect: fill, A: {+TestGroup: , B: {+TestGroup: }, C: {+TestGroup: }}}}");
    Step();
    // Without a mark nobody is asked.
    EXPECT_EQ(Take(), "");
    Layout::Mark(Find("Free/A/B")->GetTransform());
    Layout::Mark(Find("Free/A/C")->GetTransform());
    Layout::Mark(Find("Free")->GetTransform());
    Step();
    // Three marks lead to one round: B and C are served together with A above them, and Free has
    // no group that could be called.
    EXPECT_EQ(Take(), "mB mC mA aA aB aC MB MC MA AA AB AC ");
    Step();
    EXPECT_EQ(Take(), "");
}

TEST_F(LayoutTest, WhatIsSwitchedOffLeavesItsPlaceToOthers) {
    Read("UI: {+Canvas: , Row: {+RowLayout: , each: {rect: centre 0 0 10 10}, A: , B: }}");
    auto place = [this] {
        Step();
        return Find("Row/B")->GetTransform()->LocalPosition().x;
    };
    float second = place();
    Find("Row/A")->SetActive(false);
    // B moves up by the width of A, which is 10.
    EXPECT_EQ(place(), second - 10);
    Find("Row/A")->SetActive(true);
    EXPECT_EQ(place(), second);
}

TEST_F(LayoutTest, AMarkDuringTheWorkWaitsForTheNextFrame) {
    Read("UI: {+Canvas: , A: {+TestGroup: }}");
    Get<Group>("A").marksItself = true;
    Layout::Mark(Find("A")->GetTransform());
    Step();
    // A marks itself on both axes and is still called once for each in this frame; the next step
    // repeats the round without a mark from outside.
    EXPECT_EQ(Take(), "mA aA MA AA ");
    Step();
    EXPECT_EQ(Take(), "mA aA MA AA ");
}

TEST_F(LayoutTest, WhoFailsKeepsNobodyFromTheirTurn) {
    Read("UI: {+Canvas: , A: {+TestGroup: , B: {+TestGroup: }}, C: {+TestGroup: }}");
    Get<Group>("A").fails = true;
    Layout::Mark(Find("A")->GetTransform());
    Layout::Mark(Find("C")->GetTransform());
    std::string problem;
    Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
    Step();
    // B is arranged although A above it has just thrown, and A's tree is done with both axes
    // before C begins.
    EXPECT_EQ(Take(), "mB mA aA aB MB MA AA AB mC aC MC AC ");
    EXPECT_EQ(problem, "TestGroup.Arrange of 'A': broken");
}

TEST_F(LayoutTest, TheHighestPriorityIsHeard) {
    Read("UI: {+Canvas: , A: {+TestGroup: {minimum: 5, preferred: 3}}}");
    Ref<SceneObject> object = Find("A");
    auto preferred = [&] { return Layout::WishOf(*object, Axis::Vertical).preferred; };
    EXPECT_EQ(preferred(), 5);  // Never below the minimum.
    Ref<Group> other = object->AddComponent<Group>();
    other->preferred = 8;
    // At equal priority the larger wish wins, 8 against 5.
    EXPECT_EQ(preferred(), 8);
    other->priority = 1;
    other->preferred = 6;
    EXPECT_EQ(preferred(), 6);
    // Having no wish, it is passed over despite its higher priority, and the first group's 3,
    // raised to its minimum of 5, counts again.
    other->preferred = -1;
    EXPECT_EQ(preferred(), 5);
    // Both groups answer -1 here, which comes out as 0.
    EXPECT_EQ(Layout::WishOf(*object, Axis::Vertical).flexible, 0);
}

}  // namespace
}  // namespace Engine
