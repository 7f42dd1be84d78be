/*
 * Covers a set, a list and a dictionary that hold references to engine objects which may be
 * destroyed at any time. Looping over a collection drops destroyed entries and fills a gap with
 * the last entry, so order can change just by looking. The tests press on what this makes
 * difficult: additions and destruction during a loop, nested loops, and indexes that must follow
 * moved entries. The final test reads the collections from data and copies them with replaced
 * references.
 */
#include <gmock/gmock.h>

#include <random>

#include "engine/base/Data.h"
#include "zelk/core/collections/VantorObjectDictionary.h"
#include "zelk/core/collections/VantorObjectHashSet.h"
#include "zelk/core/collections/VantorObjectList.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

// The number tells pebbles apart in the expected orders.
class Pebble : public Object {
public:
    static const Type<Pebble> type;
    explicit Pebble(int number) : number(number) {}
    int number;
};
const Type<Pebble> Pebble::type{"Pebble", Object::type};

// Loops over a collection and notes the numbers in the order met. For the collections here this is
// more than reading, because the loop also drops destroyed entries.
std::vector<int> Visit(const auto& pebbles) {
    std::vector<int> numbers;
    for (const Ref<Pebble>& pebble : pebbles) numbers.push_back(pebble->number);
    return numbers;
}

TEST(VantorObjectHashSet, ALoopDropsWhatIsDestroyed) {
    std::vector<Ref<Pebble>> pebbles;
    VantorObjectHashSet<Pebble> set;
    for (int i = 0; i < 5; i++) set.Add(pebbles.emplace_back(New<Pebble>(i)));
    EXPECT_FALSE(set.Add(pebbles[2]));
    EXPECT_TRUE(set.RemoveStable(pebbles[0]));
    // The stable removal keeps the order of the rest.
    EXPECT_THAT(Visit(set), ElementsAre(1, 2, 3, 4));
    DestroyNow(pebbles[2]);
    // The last pebble, 4, has moved into the place of the destroyed 2.
    EXPECT_THAT(Visit(set), ElementsAre(1, 4, 3));
    EXPECT_EQ(set.Count(), 3);
    EXPECT_FALSE(set.Contains(pebbles[2]));

    // What comes during a loop waits for the next one.
    for (const Ref<Pebble>& pebble : set)
        if (pebble->number < 10) set.Add(pebbles.emplace_back(New<Pebble>(pebble->number + 10)));
    EXPECT_EQ(set.Count(), 6);
    for (const Ref<Pebble>& pebble : pebbles) DestroyNow(pebble);
    EXPECT_THAT(Visit(set), ElementsAre());
    EXPECT_EQ(set.Count(), 0);
}

// The loop variables are references into the collections' own storage. A hundred additions would
// make a plain vector reallocate, and the checks after add() read through those references.
TEST(VantorObjectHashSet, WhatComesDuringALoopMovesNothingThatTheLoopHolds) {
    std::vector<Ref<Pebble>> pebbles{New<Pebble>(1)};
    VantorObjectHashSet<Pebble> set;
    VantorObjectDictionary<Pebble, std::string> names;
    set.Add(pebbles[0]);
    names.Add(pebbles[0], "first");
    auto add = [&] {
        for (int i = 0; i < 100; i++) {
            set.Add(pebbles.emplace_back(New<Pebble>(2)));
            names.Add(pebbles.back(), "later");
        }
    };
    for (const Ref<Pebble>& pebble : set) {
        add();
        EXPECT_EQ(pebble->number, 1);
    }
    for (const auto& [pebble, name] : names) {
        // The loop over the set has already put later pebbles into the dictionary, so this loop
        // would meet them after the first. They are of no interest here.
        if (pebble->number == 2) break;
        add();
        EXPECT_EQ(name, "first");
    }
}

// The inner loop in Visit must not close gaps while the outer one is under way. Otherwise pebble 2
// would move to the front and the outer loop would lose its place.
TEST(VantorObjectHashSet, ALoopWithinALoopMayDropWhatIsDestroyed) {
    std::vector<Ref<Pebble>> pebbles;
    VantorObjectHashSet<Pebble> set;
    for (int i = 0; i < 3; i++) set.Add(pebbles.emplace_back(New<Pebble>(i)));
    std::vector<int> met;
    for (const Ref<Pebble>& pebble : set) {
        // Destroys pebbles that the outer loop has already passed, just before the inner loop runs
        // over them.
        if (pebble->number == 2)
            for (int i = 0; i < 2; i++) DestroyNow(pebbles[std::size_t(i)]);
        Visit(set);
        met.push_back(pebble->number);
    }
    EXPECT_THAT(met, ElementsAre(0, 1, 2));
    // With no outer loop left, the two destroyed pebbles are dropped.
    EXPECT_THAT(Visit(set), ElementsAre(2));
}

TEST(VantorObjectHashSet, WhatComesDuringALoopIsNotMetInPlaceOfWhatIsDestroyed) {
    std::vector<Ref<Pebble>> pebbles;
    VantorObjectHashSet<Pebble> set;
    for (int i = 0; i < 4; i++) set.Add(pebbles.emplace_back(New<Pebble>(i)));
    // Leaves a gap at index 1 before the loop begins.
    DestroyNow(pebbles[1]);
    std::vector<int> met;
    for (const Ref<Pebble>& pebble : set) {
        met.push_back(pebble->number);
        // The first addition, 10, comes before the loop reaches the gap. By then 10 stands last,
        // yet the gap must be filled with 3, the last of those present at the start.
        set.Add(pebbles.emplace_back(New<Pebble>(pebble->number + 10)));
    }
    EXPECT_THAT(met, ElementsAre(0, 3, 2));
    // Where the new pebbles end up is left open, so the order is not compared.
    EXPECT_THAT(Visit(set), testing::UnorderedElementsAre(0, 3, 2, 10, 13, 12));
}

// Each way of moving entries is followed by FindIndex or Visit, since the index kept for an object
// must change along with its place.
TEST(VantorObjectHashSet, FindsItsObjectsWhereverTheyWereMoved) {
    std::vector<Ref<Pebble>> pebbles;
    VantorObjectHashSet<Pebble> set;
    for (int number : {3, 1, 4, 0, 2}) set.Add(pebbles.emplace_back(New<Pebble>(number)));
    // Destroys number 4, which is missing after the sort.
    DestroyNow(pebbles[2]);
    set.Sort([](const Ref<Pebble>& a, const Ref<Pebble>& b) { return a->number < b->number; });
    EXPECT_THAT(Visit(set), ElementsAre(0, 1, 2, 3));
    // Number 3 stands last after the sort and changes places with 0.
    set.Swap(set.FindIndex(pebbles[0]), 0);
    EXPECT_THAT(Visit(set), ElementsAre(3, 1, 2, 0));
    EXPECT_EQ(set.FindIndex(pebbles[0]), 0);
    EXPECT_EQ(set.FindIndex(pebbles[3]), 3);
    // Keeps the order: 3, 2, 0 remain, so number 2, which is pebbles[4], is now at index 1.
    set.RemoveAt(1);
    EXPECT_EQ(set.FindIndex(pebbles[4]), 1);
    // Number 0 comes from the end to the front, and 2 is the count left.
    EXPECT_EQ(set.RemoveAtFast(0), 2);
    EXPECT_THAT(Visit(set), ElementsAre(0, 2));
    EXPECT_THROW(set.Swap(0, 2), IndexOutOfRangeError);
}

TEST(VantorObjectList, MayHoldAnObjectTwice) {
    Ref<Pebble> a = New<Pebble>(1), b = New<Pebble>(2), c = New<Pebble>(3);
    VantorObjectList<Pebble> list;
    for (const Ref<Pebble>& pebble : {a, b, a, c}) list.Add(pebble);
    EXPECT_TRUE(list.Remove(a));
    // One call removes one occurrence. The first a goes and c takes its place from the end, which
    // leaves c, b, a.
    EXPECT_THAT(Visit(list), ElementsAre(3, 2, 1));
    EXPECT_TRUE(list.Remove(a));
    EXPECT_FALSE(list.Remove(a));
    // Assigning by index may create a duplicate too: the list is now b, b, and RemoveAll takes
    // both.
    list[0] = b;
    EXPECT_EQ(list.RemoveAll([&](const Ref<Pebble>& pebble) { return pebble == b; }), 2);
    list.Add(c);
    DestroyNow(c);
    EXPECT_THAT(Visit(list), ElementsAre());
}

TEST(VantorObjectDictionary, KeepsAValueForEachObject) {
    VantorObjectDictionary<Pebble, std::string> names;
    Ref<Pebble> a = New<Pebble>(1), b = New<Pebble>(2);
    names.Add(a, "a");
    // Adding a known key replaces its value.
    names.Add(a, "A");
    EXPECT_EQ(names.Count(), 1);
    EXPECT_EQ(names.Get(a), "A");
    EXPECT_EQ(names.Get(b, "none"), "none");
    EXPECT_EQ(names.TryGetValue(b), nullptr);
    // Get2 tries the first key and falls back to the second, so this changes to "b!" once b has a
    // value.
    EXPECT_EQ(names.Get2(b, a), "A");
    // Creates the entry with "b" and returns a reference to it, so the text is changed in place.
    names.Access(b, "b") += "!";
    EXPECT_EQ(names.Get2(b, a), "b!");
    EXPECT_EQ(names.Access(b), "b!");
    DestroyNow(a);
    for (auto& [key, name] : names) EXPECT_EQ(key, b);
    EXPECT_THROW(names.Add(nullptr, ""), ArgumentNullError);
}

// Plays the same random steps on the dictionary and on a std::map and compares them after every
// step. Removing an entry moves others, so a wrong index may show up at a key that was not
// touched.
TEST(VantorObjectDictionary, FindsEachKeyWhateverWasRemoved) {
    // A fixed seed makes a failure repeat.
    std::mt19937 random(1);
    std::vector<Ref<Pebble>> pebbles;
    for (int i = 0; i < 30; i++) pebbles.push_back(New<Pebble>(i));
    VantorObjectDictionary<Pebble, int> dictionary;
    std::map<int, int> expected;
    for (int step = 0; step < 5000; step++) {
        int number = int(random() % pebbles.size());
        const Ref<Pebble>& pebble = pebbles[std::size_t(number)];
        switch (random() % 4) {
            case 0:
                EXPECT_EQ(dictionary.Remove(pebble), expected.erase(number));
                break;
            case 1:
                EXPECT_EQ(dictionary.RemoveStable(pebble), expected.erase(number));
                break;
            // Half of the steps add or replace; the two kinds of removal get a quarter each.
            default:
                dictionary.Add(pebble, step);
                expected[number] = step;
        }
        ASSERT_EQ(dictionary.Count(), int(expected.size()));
        // Values are step numbers from 0 up, so -1 can only mean a missing key.
        for (const auto& [key, value] : expected)
            ASSERT_EQ(dictionary.Get(pebbles[std::size_t(key)], -1), value);
    }
}

struct Beach {
    static const Type<Beach> type;
    VantorObjectHashSet<Pebble> wet;
    VantorObjectList<Pebble> path;
    VantorObjectDictionary<Pebble, float> weights;
};
const Type<Beach> Beach::type{"Beach",
                              {{"wet", &Beach::wet}, {"path", &Beach::path}, {"weights", &Beach::weights}}};

TEST(VantorObjectCollections, AreSavedAndCopied) {
    // Resolves a reference written as text: "none" is an empty reference, other texts are an index
    // into the pebbles. The at() call throws for a number that does not exist.
    struct Pebbles : ReadContext {
        Ref<Object> FindReference(const Data& data, const TypeInfo&) override {
            return data.AsText() == "none" ? nullptr : all.at(std::size_t(std::stoi(data.AsText())));
        }
        std::vector<Ref<Pebble>> all{New<Pebble>(0), New<Pebble>(1), New<Pebble>(2)};
    } pebbles;
    Beach beach;
    // Must be gone after reading, which replaces the content instead of adding to it.
    beach.wet.Add(pebbles.all[0]);
    ReadMembers(
        Beach::type, &beach,
        ReadYaml(
            "{wet: ['2', none, '1', '2'], path: ['0', '0'], weights: [{k: '1', v: 9}, {k: '1', v: 2.5}]}",
            "test"),
        pebbles);
    // The empty reference and the second '2' are left out.
    EXPECT_THAT(Visit(beach.wet), ElementsAre(2, 1));
    EXPECT_THAT(Visit(beach.path), ElementsAre(0, 0));
    // Of two entries with the same key the later one wins.
    EXPECT_EQ(beach.weights.Get(pebbles.all[1]), 2.5f);

    // As when the whole is cloned: copies refer to the copied pebbles.
    Ref<Pebble> twin = New<Pebble>(10);
    Beach copy;
    // The function is asked for the counterpart of each reference. Pebble 1 becomes its twin, and
    // the others stay as they are.
    CopyMembers(Beach::type, &copy, &beach, [&](const Ref<Object>& pebble) {
        return pebble == pebbles.all[1] ? Ref<Object>(twin) : pebble;
    });
    EXPECT_THAT(Visit(copy.wet), ElementsAre(2, 10));
    // Looking up the twin works only if the copy is indexed by the new objects, not by those it
    // was copied from.
    EXPECT_TRUE(copy.wet.Contains(twin));
    EXPECT_EQ(copy.weights.Get(twin), 2.5f);
}

}  // namespace
}  // namespace Zelk
