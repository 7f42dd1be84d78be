/*
 * Checks small value types and the helpers for numbers, texts, sizes and grids. Lamp is the object
 * whose value a TemporaryChange remembers at its construction and writes back at its destruction,
 * so the order in which scopes end matters there. The other tests call functions directly and
 * compare exact results, or close ones where floats are computed.
 */
#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/changes/ValidatableReactiveProperty.h"
#include "zelk/core/numbers/FloatCalculator.h"
#include "zelk/core/numbers/IntExt.h"
#include "zelk/core/numbers/NumberSlots.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/core/numbers/TypedInt.h"
#include "zelk/core/numbers/UtilFun.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::Pair;

class Lamp : public Object {
public:
    int Light() const { return light; }
    void SetLight(int newLight) { light = newLight; }

private:
    int light = 1;
};

TEST(TemporaryChange, GivesBackTheOldValueAlsoAfterAnError) {
    Ref<Lamp> lamp = New<Lamp>();
    std::string name = "day";
    try {
        TemporaryChange light(lamp, &Lamp::Light, &Lamp::SetLight);
        lamp->SetLight(2);
        // The changes end in reverse order: again writes back 2, then light writes back 1. The
        // other way round the lamp would be left at 2.
        TemporaryChange again(lamp, &Lamp::Light, &Lamp::SetLight);
        TemporaryChange named(name, [&](const std::string& value) { name = value; });
        lamp->SetLight(3);
        name = "night";
        throw InvalidOperationError("");
    } catch (const InvalidOperationError&) {
    }
    EXPECT_EQ(lamp->Light(), 1);
    EXPECT_EQ(name, "day");
}

TEST(TemporaryChange, LogsThatItsObjectIsGone) {
    std::vector<std::string> logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged.push_back(entry.text); });
    Ref<Lamp> lamp = New<Lamp>();
    {
        TemporaryChange light(lamp, &Lamp::Light, &Lamp::SetLight);
        // At the end of the block there is no lamp to write to, which gives one log entry and no
        // error.
        DestroyNow(lamp);
    }
    EXPECT_EQ(logged.size(), 1);
}

TEST(FloatCalculator, EqualUpToOneInAMillion) {
    static_assert(ICalculatable<FloatCalculator, float>);
    // The limit is relative to the values: a difference of 0.0000005 passes at 1, but next to 0
    // not even 1e-30 does.
    EXPECT_TRUE(FloatCalculator::Eq(1, 1.0000005f));
    EXPECT_FALSE(FloatCalculator::Eq(1, 1.00001f));
    EXPECT_FALSE(FloatCalculator::Eq(0, 1e-30f));
    EXPECT_TRUE(FloatCalculator::Eq(0, -0.f));
    EXPECT_EQ(FloatCalculator::Lerp(2, 4, 0.25), 2.5f);
}

TEST(NumberSlots, ShowTheSameBitsBothWays) {
    EXPECT_EQ(IntOrFloat(1.f).IntValue(), 0x3F800000);
    EXPECT_EQ(IntOrFloat(0x3F800000).FloatValue(), 1);
    EXPECT_EQ(LongOrDouble(1.0).LongValue(), 0x3FF0000000000000);
    EXPECT_EQ(LongOrDouble(std::int64_t(0x3FF0000000000000)).DoubleValue(), 1);
}

TEST(TypedInt, CountsAndWrapsAround) {
    using Row = TypedInt<struct RowTag>;
    Row row(5);
    EXPECT_EQ(++row - 2 + Row(3), Row(7));
    EXPECT_GT(row, Row(3));
    row = Row(0x7FFFFFFF);
    // Wraps to the lowest int, which cannot be written as a single int literal. With a plain int
    // this step would be undefined.
    EXPECT_EQ((++row).value, -0x7FFFFFFF - 1);
    EXPECT_EQ((--row).value, 0x7FFFFFFF);
}

TEST(ValidatableReactiveProperty, SubscribersHearWhatIsStored) {
    ValidatableReactiveProperty<int> volume([](int, int wanted) { return std::clamp(wanted, 0, 10); });
    std::vector<int> heard;
    Subscription subscription = volume.Subscribe([&](int value) { heard.push_back(value); });
    for (int wanted : {15, 20, -1, 3}) volume.Set(wanted);
    // The present 0 is heard at once. 15 becomes 10, 20 becomes 10 as well and is no change, and
    // -1 becomes 0.
    EXPECT_THAT(heard, ElementsAre(0, 10, 0, 3));
    EXPECT_EQ(volume.Get(), 3);
}

TEST(IntExt, TextsForPeople) {
    std::string ordinals;
    // 11, 12 and 13 take th in spite of their last digit, and so does 111, which ends in 11.
    for (int number : {1, 2, 3, 4, 10, 11, 12, 13, 21, 22, 23, 101, 111, -1})
        (ordinals += IntExt::GetOrdinalSuffix(number)) += ' ';
    EXPECT_EQ(ordinals, "st nd rd th th th th th st nd rd st th th ");

    std::string sizes;
    for (std::int64_t size : {-5ll, 1023ll, 1024ll, 102399ll, 102400ll, 1048575ll, 1048576ll, 104857600ll,
                              1610612736ll, 107374182400ll, 5ll << 40})
        (sizes += IntExt::ToDataSizeString(size)) += ' ';
    // From 100 of a unit on the decimal is dropped and the rest cut off: 1048575 is just under
    // 1024KB and shows 1023KB. No unit follows GB, so 5 << 40 is 5120GB.
    EXPECT_EQ(sizes, "-5B 1023B 1.0KB 100.0KB 100KB 1023KB 1.0MB 100MB 1.5GB 100GB 5120GB ");
}

TEST(Size2D, FitsIntoLimits) {
    Size2D hd(1920, 1080);
    EXPECT_EQ((std::unordered_map<Size2D, int>{{hd, 1}}).count({1920, 1080}), 1u);
    EXPECT_EQ(hd.AdjustedAspectInnerMaxSize(1), Size2D(1080, 1080));
    EXPECT_EQ(hd.AdjustedAspectInnerMaxSize(2), Size2D(1920, 960));
    EXPECT_EQ(Size2D(4000, 3000).AdjustedMaxSize(1024), Size2D(1024, 768));
    // 40000000 * 1024 is beyond an int, so the proportion needs wider numbers.
    EXPECT_EQ(Size2D(40000000, 30000000).AdjustedMaxSize(1024), Size2D(1024, 768));
    EXPECT_EQ(Size2D(800, 600).AdjustedMaxSize(1024), Size2D(800, 600));
    EXPECT_EQ(Size2D(1024, 10).AdjustedMaxSize(1024), Size2D(1024, 10));
    EXPECT_EQ(Size2D().AdjustedMaxSize(0), Size2D());
    EXPECT_EQ(hd.AdjustedMaxPixels(1920 * 1080), hd);
    EXPECT_EQ(Size2D(100, 200).AdjustedMaxPixels(5000), Size2D(50, 100));
    // The area of 10,000,000,000 is beyond an int as well; 46000 * 46000 = 2,116,000,000 stays
    // below the limit.
    EXPECT_EQ(Size2D(100000, 100000).AdjustedMaxPixels(0x7FFFFFFF), Size2D(46000, 46000));
    EXPECT_EQ(hd.AdjustedMaxPixels(0), Size2D());
    EXPECT_EQ(Size2D(1001, 17).Aligned(16, 16), Size2D(1008, 32));
}

TEST(Size2D, CutsOffFractions) {
    EXPECT_EQ(Size2D(2.9f, -2.9f), Size2D(2, -2));
    EXPECT_EQ(Size2D(5, 7) * 0.5f, Size2D(2, 3));
    // 7 / 0 is infinite. C++ leaves the conversion of that to int undefined, and here the result
    // is pinned to the lowest int.
    EXPECT_EQ((Size2D(5, 7) / Vector2{2, 0}), Size2D(2, std::numeric_limits<int>::min()));
    EXPECT_EQ((Size2D(5, 7) + 1 - Size2D(1, 2)) * 2 / 3, Size2D(3, 4));
}

TEST(UtilFun, PlanesAndPackedNumbers) {
    EXPECT_EQ(UtilFun::PackUV(1, 1), 2097664);
    // Both are scaled by 512 and the first is raised by 4096: 0.5 gives 256, 0.25 gives 128.
    EXPECT_EQ(UtilFun::PackUV({0.5f, 0.25f}), 256 * 4096 + 128);
    EXPECT_EQ(UtilFun::Smoothstep(0, 2, 1), 0.5f);
    EXPECT_EQ(UtilFun::Smoothstep(2, 4, 1), 0);
    EXPECT_EQ(UtilFun::X_Z(UtilFun::XZ({1, 2, 3}), 4), (Vector3{1, 4, 3}));

    Vector3 meeting;
    // The last two points lie on the line, which goes on beyond them: from (1, 0, 0) by twice (0,
    // 1, 1) it reaches y = 2. A parallel line gives false and clears the point.
    EXPECT_TRUE(UtilFun::CollidePlaneWithLine({0, 1, 0}, 2, {1, 0, 0}, {1, 1, 1}, meeting));
    EXPECT_EQ(meeting, (Vector3{1, 2, 2}));
    EXPECT_FALSE(UtilFun::CollidePlaneWithLine({0, 1, 0}, 2, {1, 0, 0}, {2, 0, 0}, meeting));
    EXPECT_EQ(meeting, Vector3());
}

TEST(UtilFun, OfSeveralValuesWithTheSameKeyTheFirstCounts) {
    std::vector<std::string> names{"Ann", "Bob", "Ada"};
    auto byLetter = UtilFun::ToDictDupOK(names, [](const std::string& name) { return name[0]; });
    EXPECT_THAT(byLetter, testing::UnorderedElementsAre(Pair('A', "Ann"), Pair('B', "Bob")));
}

TEST(UtilFun, NoiseIsTheSameForEver) {
    // From the same polynomial in double precision.
    EXPECT_NEAR(UtilFun::SNoise({0.3f, 0.7f}), -0.442620, 1e-4);
    EXPECT_NEAR(UtilFun::SNoise({12.4f, -3.1f}), -0.293649, 1e-4);
    EXPECT_NEAR(UtilFun::SNoise({-7.25f, 100.5f}), 0.868565, 1e-4);
}

TEST(MathUtil, BresenhamWalksFromCellToCell) {
    auto walk = [](int x1, int y1, int x2, int y2) {
        std::vector<std::pair<int, int>> cells;
        MathUtil::Bresenham(x1, y1, x2, y2, [&](int x, int y) { cells.emplace_back(x, y); });
        return cells;
    };
    // The longer side moves one cell at a time, and the shorter one makes its step at the start
    // here. Both ends are included, and equal ends give one cell.
    EXPECT_THAT(walk(0, 0, 4, 1), ElementsAre(Pair(0, 0), Pair(1, 1), Pair(2, 1), Pair(3, 1), Pair(4, 1)));
    EXPECT_THAT(walk(2, 3, 1, 0), ElementsAre(Pair(2, 3), Pair(1, 2), Pair(1, 1), Pair(1, 0)));
    EXPECT_THAT(walk(5, 5, 5, 5), ElementsAre(Pair(5, 5)));
}

}  // namespace
}  // namespace Zelk
