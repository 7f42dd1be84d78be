/*
 * Checks the rules for when two values are the same, and the counters built on them. The comparer
 * decides equality and hashes, a counter moves on when a value really changes, and a checker
 * remembers the last count it saw. Further tests cover the counters' starting numbers, their
 * overflow, and keys that refer to objects without keeping them alive.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "zelk/core/changes/ChangeCounter.h"
#include "zelk/core/collections/ObjectEqualityWeakReference.h"
#include "zelk/core/numbers/Xor128.h"

namespace Zelk {
namespace {

const float nan = std::nanf("");

// Hashes are compared only for equal values, since different values may share one.
template <class T>
void ExpectEqual(const T& a, const T& b, bool areEqual) {
    auto comparer = EqualityComparer::GetDefault<T>();
    EXPECT_EQ(comparer.Equals(a, b), areEqual);
    if (areEqual) EXPECT_EQ(comparer.GetHashCode(a), comparer.GetHashCode(b));
}

TEST(EqualityComparer, IsExactButForNaN) {
    // NaNs of either sign are equal, as are 0 and -0, and their hashes must agree although their
    // bits differ.
    ExpectEqual(Vector3{1, nan, -0.f}, Vector3{1, -nan, 0}, true);
    // The neighbouring float is already a difference: there is no tolerance.
    ExpectEqual(Vector3{1, 2, 3}, Vector3{1, 2, std::nextafter(3.f, 4.f)}, false);
    ExpectEqual(nan, nan, true);
    ExpectEqual(std::nan(""), std::nan(""), true);
    ExpectEqual(Rect{0, 0, 1, 2}, Rect{0, 0, 2, 1}, false);
    ExpectEqual(Color32(1, 2, 3, 4), Color32(1, 2, 3, 4), true);
    ExpectEqual(Bounds{{1, 2, 3}, {4, 5, 6}}, Bounds{{1, 2, 3}, {4, 5, 6}}, true);
    // Unlike a vector, bounds that contain NaN do not equal themselves.
    ExpectEqual(Bounds{{nan, 0, 0}, {}}, Bounds{{nan, 0, 0}, {}}, false);
    ExpectEqual(RangeInt{1, 2}, RangeInt{1, 3}, false);
    ExpectEqual(std::string("a"), std::string("a"), true);
    ExpectEqual(1, 2, false);

    // The second part is shifted left by 2. As a float, 2 is 0x40000000, whose only bit drops out,
    // so just the 0x3F800000 of the 1 is left.
    EXPECT_EQ(EqualityComparer::GetDefault<Vector2>().GetHashCode({1, 2}), 0x3F800000);
    // The shifts are 0, left 2, right 2 and right 1. The right shifts keep the sign: -1 is
    // 0xBF800000 and becomes 0xEFE00000. With 0x3F800000 and 0x20000000 that makes 0xF0600000.
    EXPECT_EQ(EqualityComparer::GetDefault<Vector4>().GetHashCode({1, 0, -1, 2}), std::int32_t(0xF0600000));
    EXPECT_EQ(EqualityComparer::GetDefault<Color32>().GetHashCode({1, 2, 4, 8}), 8 ^ 4 ^ 0 ^ 2);
    EXPECT_EQ(EqualityComparer::GetDefault<Vector2Int>().GetHashCode({5, -1}), 5 ^ -4);
    // The width is taken before y: 16 << 2 is 64, 8 >> 2 is 2, and -6 >> 1 is -3.
    EXPECT_EQ(EqualityComparer::GetDefault<RectInt>().GetHashCode({1, 8, 16, -6}), 1 ^ 64 ^ 2 ^ -3);
    // The position gives 1 ^ 8 ^ 1. The size hashes to 8 >> 2 = 2, which is shifted left by 2 and
    // gives the last 8.
    EXPECT_EQ(EqualityComparer::GetDefault<BoundsInt>().GetHashCode({{1, 2, 4}, {0, 0, 8}}), 1 ^ 8 ^ 1 ^ 8);
}

TEST(ChangeCounter, CheckersHearOfRealChangesOnce) {
    ChangeCounter counter;
    // With true, the checker reports a change before anything has happened; the first update uses
    // that up.
    ChangeChecker checker = counter.CreateChecker(true);
    EXPECT_TRUE(checker.IsChangedAndUpdate());
    EXPECT_FALSE(checker.IsChanged());

    std::string name = "Ann";
    // Setting an equal value does not count, so the checker stays quiet.
    EXPECT_FALSE(counter.SetValue(name, "Ann"));
    EXPECT_FALSE(checker.IsChanged());
    EXPECT_TRUE(counter.SetValue(name, "Bob"));
    EXPECT_EQ(name, "Bob");
    EXPECT_TRUE(checker.IsChangedAndUpdate());
    EXPECT_FALSE(checker.IsChangedAndUpdate());
    checker.Invalidate();
    EXPECT_TRUE(checker.IsChanged());
    checker.Update();
    EXPECT_FALSE(checker.IsChanged());
}

TEST(ChangeCounter, TakesNoNumberFromWhoeverHasSeededThem) {
    Xor128& random = Xor128::Instance();
    random.SetSeed(7);
    std::uint32_t first = random.NextUInt();
    random.SetSeed(7);
    // Two new counters begin at different numbers. Had they drawn these from the shared generator,
    // its next number would no longer be the first one after the seed.
    EXPECT_NE(ChangeCounter().Counter(), ChangeCounter().Counter());
    EXPECT_EQ(random.NextUInt(), first);
}

TEST(ChangeCounter, AnotherCounterIsAChange) {
    ChangeCounter first, second;
    ChangeChecker checker = first.CreateChecker(false);
    EXPECT_FALSE(checker.IsChangedAndUpdate(first));
    // From this update on the checker follows the second counter, so counting on the first one no
    // longer concerns it.
    EXPECT_TRUE(checker.IsChangedAndUpdate(second));
    first.Inc();
    EXPECT_FALSE(checker.IsChanged());
    second.Inc();
    EXPECT_TRUE(checker.IsChanged());
}

TEST(StructChangeCounter, CopiesCountByThemselves) {
    // Starts at the largest int, so that the next count has to wrap round.
    StructChangeCounter counter(0x7FFFFFFF);
    StructChangeChecker checker(counter);
    StructChangeCounter copy = counter;
    copy.Inc();
    EXPECT_FALSE(checker.IsChanged(counter));
    EXPECT_TRUE(checker.IsChangedAndUpdate(copy));
    EXPECT_FALSE(checker.IsChangedAndUpdate(copy));
    checker.Invalidate();
    EXPECT_TRUE(checker.IsChanged(copy));

    Color color = Color::White();
    EXPECT_FALSE(counter.SetValue(color, Color::White()));
    EXPECT_TRUE(counter.SetValue(color, Color::Black()));
    // Of the two calls only the one to black counted, and it took the counter from 2147483647 to
    // -2147483648. The copy's count above did not touch it.
    EXPECT_EQ(counter.Counter(), -0x7FFFFFFF - 1);
}

TEST(ObjectEqualityWeakReference, FindsAnObjectWithoutKeepingIt) {
    class Picture : public Object {};
    using Key = ObjectEqualityWeakReference;
    Ref<Picture> picture = New<Picture>(), other = New<Picture>();
    auto record = std::make_shared<int>(5);
    std::unordered_map<Key, std::string> names;
    names.emplace(picture, "picture");
    names.emplace(record, "record");
    EXPECT_EQ(names.at(Key::Temp(picture)), "picture");
    EXPECT_EQ(names.at(Key::Temp(record)), "record");
    EXPECT_FALSE(names.contains(Key::Temp(other)));

    Key pictureKey(picture), recordKey(record);
    // Taken while the target lives, to compare with the hash after it is gone.
    std::size_t hash = pictureKey.GetHashCode();
    EXPECT_NE(pictureKey, recordKey);
    picture = nullptr;
    record = nullptr;
    SweepObjects();
    EXPECT_EQ(pictureKey.Target(), nullptr);
    // Keys whose targets are gone equal each other, even though they once stood for different
    // things.
    EXPECT_EQ(pictureKey, recordKey);
    // The hash outlives the target, as a key in a hash map must not change its hash.
    EXPECT_EQ(pictureKey.GetHashCode(), hash);
}

}  // namespace
}  // namespace Zelk
