/*
 * Checks helpers for vectors and maps and a set of numbered slots. The vector helpers trade order
 * for speed on removal and keep capacity tight on growth. The slot list keeps its slots in blocks
 * of 64, so sizes are rounded up, and it hands out free slots by search or at random, with -1 when
 * none is left.
 */
#include <gmock/gmock.h>

#include <map>

#include "zelk/core/collections/ArrayExt.h"
#include "zelk/core/collections/DictionaryExt.h"
#include "zelk/core/collections/FindIndexList.h"
#include "zelk/core/collections/ListExt.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

TEST(ArrayExt, TheLastElementTakesTheFreePlace) {
    std::vector<std::string> list{"a", "b", "c", "d"};
    // The result equals the number of elements left.
    EXPECT_EQ(ArrayExt::RemoveAtFast(list, 1), 3);
    EXPECT_THAT(list, ElementsAre("a", "d", "c"));
    EXPECT_EQ(ArrayExt::RemoveAtFast(list, 2), 2);
    EXPECT_THAT(list, ElementsAre("a", "d"));
    EXPECT_THROW(ArrayExt::RemoveAtFast(list, 2), IndexOutOfRangeError);
    EXPECT_FALSE(ArrayExt::Remove(list, "b"));
    EXPECT_TRUE(ArrayExt::Remove(list, "a"));
    EXPECT_THAT(list, ElementsAre("d"));

    std::vector<int> numbers{1, 2, 3, 5, 7};
    // Several matches follow one another, so an element that moves into a gap has to be tested
    // too.
    EXPECT_EQ(ArrayExt::RemoveAll(numbers, [](int number) { return number != 2; }), 4);
    EXPECT_THAT(numbers, ElementsAre(2));
}

TEST(ArrayExt, TheFirstElementStandsInForMissingOnes) {
    std::vector<int> list{4, 5};
    EXPECT_EQ(ArrayExt::GetAtSafe0(list, 1), 5);
    EXPECT_EQ(ArrayExt::GetAtSafe0(list, 2), 4);
    // Without a first element nothing can stand in.
    EXPECT_THROW(ArrayExt::GetAtSafe0(std::vector<int>{}, 0), IndexOutOfRangeError);
}

TEST(ListExt, TakesNoMoreMemoryThanItNeeds) {
    std::vector<int> list{1, 2};
    ListExt::Resize(list, 5, 7);
    EXPECT_THAT(list, ElementsAre(1, 2, 7, 7, 7));
    // Exactly 5: the usual growth of a vector might reserve more.
    EXPECT_EQ(list.capacity(), 5);
    ListExt::Expand(list, 1);
    EXPECT_EQ(list.capacity(), 6);
    ListExt::Resize(list, 1);
    EXPECT_THAT(list, ElementsAre(1));

    std::vector<std::string> names{"a name that needs memory of its own"};
    // The fill value is a reference into the vector that has to move its elements, so it must
    // survive the reallocation. The text is long enough to lie on the heap, where a stale
    // reference would show.
    ListExt::Resize(names, 3, names[0]);
    EXPECT_EQ(names[2], names[0]);
}

TEST(DictionaryExt, ReadsWithADefaultAndMakesWhatIsMissing) {
    std::map<std::string, int> map{{"a", 1}};
    EXPECT_EQ(DictionaryExt::Get(map, "a", 5), 1);
    EXPECT_EQ(DictionaryExt::Get(map, "b", 5), 5);
    // Reading with a default adds no entry.
    EXPECT_EQ(map.size(), 1);
    EXPECT_EQ(DictionaryExt::Access(map, "a", [] { return 7; }), 1);
    // Access returns a reference into the map: 7 is made and stored, then raised to 8.
    DictionaryExt::Access(map, "b", [] { return 7; })++;
    EXPECT_EQ(map["b"], 8);
}

TEST(FindIndexList, HandsOutTheLowestFreeSlotNearTheLastOne) {
    FindIndexList slots(130, true);
    // 130 is rounded up to three blocks of 64. Slot 0 is taken from the start, so the first one
    // handed out is 1.
    EXPECT_EQ(slots.Number(), 192);
    for (int i = 1; i < 130; i++) EXPECT_EQ(slots.FindEmptyIndexAndSet(), i);
    slots.ResetIndex(2);
    // The search goes on in the block used last, 128 to 191, although 2 is free and lower. Once
    // that block is full, 2 is found.
    EXPECT_EQ(slots.FindEmptyIndex(), 130);
    for (int i = 130; i < 192; i++) slots.SetIndex(i);
    EXPECT_EQ(slots.FindEmptyIndexAndSet(), 2);
    EXPECT_EQ(slots.FindEmptyIndex(), -1);
    EXPECT_EQ(slots.FindRandomEmptyIndexAndSet(), -1);

    // The argument is the total wanted, not an addition: 193 becomes 256, the slots already set
    // stay set, and a smaller number later does not shrink the list.
    slots.Expand(193);
    EXPECT_TRUE(slots.IsSet(191));
    EXPECT_EQ(slots.FindEmptyIndex(), 192);
    slots.Expand(1);
    EXPECT_EQ(slots.Number(), 256);
}

TEST(FindIndexList, RandomSlotsAreAllFoundInTheEnd) {
    FindIndexList slots(64);
    EXPECT_TRUE(slots.IsAllZero());
    std::vector<int> found;
    for (int i = 0; i < 64; i++) found.push_back(slots.FindRandomEmptyIndexAndSet());
    // 64 random draws that come out sorted are as good as impossible.
    EXPECT_FALSE(std::ranges::is_sorted(found));
    std::ranges::sort(found);
    for (int i = 0; i < 64; i++) EXPECT_EQ(found[std::size_t(i)], i);
    EXPECT_EQ(slots.FindEmptyIndex(), -1);
}

TEST(FindIndexList, HasNoSlotsBeyondItsEnd) {
    FindIndexList slots;
    EXPECT_EQ(slots.FindEmptyIndex(), -1);
    EXPECT_EQ(slots.FindRandomEmptyIndex(), -1);
    EXPECT_THROW(slots.SetIndex(0), IndexOutOfRangeError);
    slots.Create(1);
    EXPECT_THROW(slots.IsSet(-1), IndexOutOfRangeError);
    // Create(1) makes a whole block, so 64 is the first index beyond it.
    EXPECT_THROW(slots.ResetIndex(64), IndexOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
