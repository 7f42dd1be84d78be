/*
 * Pins down how the dictionaries and the hash set of the save data behave: order after removals,
 * lookups of absent keys, changes during a walk, and the JSON form. Entries stay in the order in
 * which they were added until a removal or a sort changes it, and lookups must agree with the list
 * after each such step. The round trips go through ToJson and FromJson and then search the loaded
 * collection, which shows that keys are found again after loading.
 */
#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Saved.h"
#include "zelk/save_data/values/SerializableDictionary.h"
#include "zelk/save_data/values/SerializableHashSet.h"
#include "zelk/save_data/values/SerializableMultiDictionary.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::Pair;

template <class List>
auto Pairs(const List& list) {
    std::vector<std::pair<std::string, int>> pairs;
    for (const auto& [key, value] : list) pairs.emplace_back(key, value);
    return pairs;
}

using Dictionary = SerializableDictionary<std::string, int>;

TEST(SerializableDictionaryTest, FindsAndKeepsOrder) {
    const std::pair<const char*, int> source[] = {{"a", 1}, {"b", 2}, {"c", 3}, {"d", 4}};
    Dictionary dictionary(source);
    Dictionary stable = dictionary;
    // Adding a key that is present overwrites its value in place, so the count stays 4.
    dictionary.Add("b", 20);
    // Reading an absent key gives 0 and adds no entry. Get2 tries its two keys in turn before it
    // falls back to the default.
    EXPECT_EQ(dictionary["none"], 0);
    EXPECT_EQ(dictionary.Get2("none", "b", 9), 20);
    EXPECT_EQ(dictionary.Get2("none", "nor this", 9), 9);
    EXPECT_EQ(dictionary.Count(), 4);
    EXPECT_EQ(stable["b"], 2) << "a copy goes its own way";

    // The last entry moves into the gap, so a b c d becomes a d c. The second call finds nothing
    // and changes nothing.
    dictionary.Remove("b");
    dictionary.Remove("b");
    EXPECT_THAT(Pairs(dictionary), ElementsAre(Pair("a", 1), Pair("d", 4), Pair("c", 3)));
    EXPECT_EQ(dictionary.FindIndex("d"), 1);
    // Here the later entries move up instead, and their indices with them: c goes from 2 to 1 and
    // d from 3 to 2.
    stable.RemoveStable("b");
    EXPECT_THAT(Pairs(stable), ElementsAre(Pair("a", 1), Pair("c", 3), Pair("d", 4)));
    EXPECT_EQ(stable.FindIndex("c"), 1);
    EXPECT_EQ(stable.FindIndex("d"), 2);
    int value = 7;
    // A failed search still writes to its argument, here 0 over the 7.
    EXPECT_FALSE(stable.TryGetValue("b", value));
    EXPECT_EQ(value, 0);
    EXPECT_EQ(stable.RemoveAtFast(2), 2);
    EXPECT_THROW(stable.RemoveAt(2), IndexOutOfRangeError);
    stable.Clear();
    EXPECT_FALSE(stable.ContainsKey("a"));
}

// What would only change a copy does not compile.
template <class Dictionary>
concept CanAppendToEntry = requires(Dictionary signs) { signs["exit"] += "!"; };
// The map proves that the concept can hold; otherwise a slip in it would let the next assertion
// pass for nothing.
static_assert(CanAppendToEntry<std::map<std::string, std::string>>);
static_assert(!CanAppendToEntry<StringDictionary>);

TEST(SerializableDictionaryTest, TakesValuesByAssignment) {
    StringDictionary signs;
    signs["exit"] = "left";
    signs["platform"] = "2";
    // Both sides are results of operator[], and the assignment must copy the text from one entry
    // to the other.
    signs["exit"] = signs["platform"];
    EXPECT_EQ(signs["exit"], "2");
    EXPECT_EQ(signs["exit"].size(), 1u);
    EXPECT_EQ(signs["nowhere"], "");
    // The right side is evaluated first, so "way" is inserted before "entrance". The read of
    // "nowhere" above has added no key.
    signs["entrance"] = signs["way"] = "right";
    EXPECT_EQ(signs["entrance"], "right");
    EXPECT_THAT(signs.Keys(), ElementsAre("exit", "platform", "way", "entrance"));
    Dictionary counts;
    counts["tram"] = counts["tram"] + 1;
    EXPECT_EQ(std::as_const(counts)["tram"], 1);
}

TEST(SerializableDictionaryTest, MayChangeWhileSomebodyWalks) {
    Dictionary dictionary;
    dictionary.Add("a", 1);
    dictionary.Add("b", 2);
    std::vector<int> seen;
    // The walk covers just the two entries present at its start, but it sees new values: b is set
    // to 3 while the walk is still at a.
    for (const auto& [key, value] : dictionary) {
        dictionary.Add("more" + key, 5);
        dictionary.Add("b", 3);
        seen.push_back(value);
    }
    EXPECT_THAT(seen, ElementsAre(1, 3));

    Dictionary::Enumerator walk = dictionary.GetEnumerator();
    EXPECT_THROW(walk.Current(), IndexOutOfRangeError);
    walk.MoveNext();
    // Assign gives the dictionary another list while the walker keeps the old one. Clear, further
    // down, empties the list being walked, so Current has nothing left to return.
    dictionary.Assign(std::map<std::string, int>{{"z", 26}});
    EXPECT_EQ(walk.Current().key, "a") << "the list that it walks over";
    EXPECT_EQ(dictionary["z"], 26);
    walk = dictionary.GetEnumerator();
    walk.MoveNext();
    dictionary.Clear();
    EXPECT_THROW(walk.Current(), IndexOutOfRangeError);
    EXPECT_FALSE(walk.MoveNext());
    EXPECT_FALSE(walk.MoveNext());
}

// The texts are those in players' files.
TEST(SerializableDictionaryTest, IsSaved) {
    // savedAgain is null where the text must come back unchanged; five is the value expected for
    // key 5.
    struct Case {
        const char* text;
        const char* savedAgain;
        std::int64_t five;
    };
    // Filled keys and values win over data: the second case drops 9 and saves 5 and 2 as data.
    // With values empty, data counts, as in the third. In the fourth the last of two equal keys is
    // found, yet both stay in the list. In the fifth the longer list is cut to the shorter, so the
    // value 2 is lost.
    const Case cases[] = {
        {R"({"keys":[],"values":[],"data":[{"k":3,"v":15},{"k":5,"v":20}]})", nullptr, 20},
        {R"({"keys":[5,2],"values":[10,20],"data":[{"k":9,"v":9}]})",
         R"({"keys":[],"values":[],"data":[{"k":5,"v":10},{"k":2,"v":20}]})", 10},
        {R"({"keys":[1],"values":[],"data":[{"k":5,"v":1}]})", nullptr, 1},
        {R"({"keys":[],"values":[],"data":[{"k":5,"v":1},{"k":6,"v":2},{"k":5,"v":3}]})", nullptr, 3},
        {R"({"keys":[5],"values":[1,2]})", R"({"keys":[],"values":[],"data":[{"k":5,"v":1}]})", 1},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.text);
        auto dictionary = FromJson<SerializableDictionary<int, std::int64_t>>(each.text);
        EXPECT_EQ((*dictionary)[5], each.five);
        EXPECT_EQ(ToJson(*dictionary), each.savedAgain ? each.savedAgain : each.text);
    }
    auto twice = FromJson<SerializableDictionary<int, std::int64_t>>(cases[3].text);
    // Count counts entries, not distinct keys: of three entries one goes and two stay, though 5 is
    // no longer found.
    twice->Remove(5);
    EXPECT_FALSE(twice->ContainsKey(5));
    EXPECT_EQ(twice->Count(), 2);
}

struct Shape {
    virtual ~Shape() = default;
    static const Type<Shape> type;
};
const Type<Shape> Shape::type{"CollectionsTestShape"};
struct Circle : Shape {
    float radius = 0;
    static const Type<Circle> type;
};
// Must stand after Shape::type, which it takes as an argument: statics of one file are initialised
// in the order of their definitions.
const Type<Circle> Circle::type{"CollectionsTestCircle", Shape::type, {{"radius", &Circle::radius}}};

TEST(SerializableDictionaryTest, KeepsTheClassesOfItsValues) {
    SerializableDictionary2<std::string, Shape> shapes;
    auto circle = std::make_shared<Circle>();
    circle->radius = 2.5f;
    shapes.Add("plain", std::make_shared<Shape>());
    shapes.Add("round", circle);
    auto back = FromJson<SerializableDictionary2<std::string, Shape>>(ToJson(shapes));
    // The cast to a reference throws if the text has lost the class of the value.
    EXPECT_EQ(dynamic_cast<Circle&>(*(*back)["round"]).radius, 2.5f);
    EXPECT_EQ(dynamic_cast<Circle*>((*back)["plain"].get()), nullptr);
}

TEST(SerializableMultiDictionaryTest, KeepsAllValuesOfAKey) {
    SerializableMultiDictionary<std::string, int> dictionary;
    // The type of the list comes from the first pair; the bare braces after it could not be
    // deduced alone.
    for (const auto& [key, value] : {std::pair("a", 1), {"b", 2}, {"a", 3}, {"a", 3}})
        dictionary.Add(key, value);
    auto back = FromJson<SerializableMultiDictionary<std::string, int>>(ToJson(dictionary));
    for (auto* each : {&dictionary, back.get()}) {
        EXPECT_EQ(each->Count(), 4);
        EXPECT_THAT(each->Find("a"), ElementsAre(1, 3, 3));
        EXPECT_THAT(each->Find("c"), ElementsAre());
        EXPECT_EQ(each->FindIndex("c"), nullptr);
        EXPECT_THAT(Pairs(*each), ElementsAre(Pair("a", 1), Pair("b", 2), Pair("a", 3), Pair("a", 3)));
    }
    dictionary.Clear();
    EXPECT_FALSE(dictionary.ContainsKey("a"));
}

TEST(SerializableHashSetTest, KeepsEachElementOnce) {
    SerializableHashSet<int> set;
    for (int i : {3, 7, 3, 5}) set.Add(i);
    EXPECT_EQ(ToJson(set), R"({"values":[3,7,5]})");
    auto fast = FromJson<SerializableHashSet<int>>(ToJson(set));
    // The last element fills the gap, so 3 7 5 becomes 5 7.
    fast->Remove(3);
    EXPECT_EQ(ToJson(*fast), R"({"values":[5,7]})");
    EXPECT_EQ(fast->FindIndex(5), 0);
    set.RemoveStable(3);
    // The vector gets FindIndex(7) elements, so it is empty only if 7 has moved to index 0.
    EXPECT_THAT(std::vector(set.FindIndex(7), 1), ElementsAre());
    set.Add(9);
    // 7 5 9 is sorted to 9 7 5, and the swap then makes it 5 7 9; the index of 9 must follow both.
    set.Sort(std::greater());
    EXPECT_EQ(set.FindIndex(9), 0);
    set.Swap(0, 2);
    EXPECT_EQ(set.FindIndex(9), 2);
    EXPECT_FALSE(set.Contains(3));
    EXPECT_THROW(SerializableHashSet2<Shape>().Add(nullptr), ArgumentNullError);
}

}  // namespace
}  // namespace Zelk
