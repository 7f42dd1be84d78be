/*
 * Checks a seeded generator and the helpers that turn its 32-bit numbers into ranges, shuffles and
 * distributions. The helpers take a generator as their first argument and need just its
 * NextUInt(), so Fixed can feed them the smallest or the largest number and count the draws. The
 * statistical tests use fixed seeds and therefore give the same result in each run.
 */
#include <gmock/gmock.h>

#include <numeric>

#include "zelk/core/numbers/RandExt.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

// Takes the generator by value, so drawing does not move the caller's on.
template <class Random>
std::vector<std::uint32_t> Draw(Random random, int count) {
    std::vector<std::uint32_t> numbers;
    for (int i = 0; i < count; i++) numbers.push_back(random.NextUInt());
    return numbers;
}

/// Draws what it is told to.
struct Fixed {
    std::uint32_t number;
    int draws = 0;
    std::uint32_t NextUInt() {
        draws++;
        return number;
    }
};

TEST(Xor128, ASeedGivesTheSameNumbersForEver) {
    // As Marsaglia published them.
    auto published = ElementsAre(3701687786, 458299110, 2500872618, 3633119408, 516391518);
    EXPECT_THAT(Draw(Xor128(0), 5), published);
    EXPECT_THAT(Draw(Xor128(std::int64_t(0x12345678'12345678)), 5), published);

    Xor128 random(1);
    EXPECT_THAT((std::vector{random.x, random.y, random.z, random.w}),
                ElementsAre(123456788, 362438117, 521288597, 97063731));
    // Shares its lower 32 bits with the seed before. x and w come out equal, y and z do not, so
    // the upper half counts too.
    random.SetSeed(std::int64_t(1) << 40 | 1);
    EXPECT_THAT((std::vector{random.x, random.y, random.z, random.w}),
                ElementsAre(123456788, 2509919589, 521288501, 97063731));
}

TEST(Xor128, WithoutASeedEachIsDifferent) {
    EXPECT_NE(Draw(Xor128(), 4), Draw(Xor128(), 4));
    EXPECT_NE(Xor128::Instance().NextUInt(), Xor128::Instance().NextUInt());
}

TEST(RandExt, NumbersReachBothEnds) {
    Fixed least{0}, most{0xFFFFFFFF};
    EXPECT_EQ(RandExt::NextInt(most), 0x7FFFFFFF);
    EXPECT_EQ(RandExt::NextLong(most), 0x7FFFFFFF'FFFFFFFF);
    EXPECT_EQ(RandExt::NextFloat(least), 0);
    // Fractions include 1, and so their ranges include the upper limit, unlike those of whole
    // numbers.
    EXPECT_EQ(RandExt::NextFloat(most), 1);
    EXPECT_EQ(RandExt::NextDouble(most), 1);
    EXPECT_EQ(RandExt::Range(least, 2.f, 4.f), 2);
    EXPECT_EQ(RandExt::Range(most, 2, 4.0), 4);

    Xor128Struct random;
    // The first number drawn becomes the lower half.
    EXPECT_EQ(RandExt::NextULong(random), 458299110ull << 32 | 3701687786);
}

TEST(RandExt, WholeNumbersStayBelowTheLimit) {
    Xor128 random(7);
    auto draw = [&](auto... limits) {
        std::vector<int> seen;
        for (int i = 0; i < 100; i++) seen.push_back(RandExt::Range(random, limits...));
        std::ranges::sort(seen);
        seen.erase(std::unique(seen.begin(), seen.end()), seen.end());
        return seen;
    };
    EXPECT_THAT(draw(1), ElementsAre(0));
    EXPECT_THAT(draw(-5), ElementsAre(0, 1, 2, 3, 4));
    EXPECT_THAT(draw(-1, 2), ElementsAre(-1, 0, 1));
    // The distance counts and not its sign: 5 to 2 gives three numbers upwards from 5.
    EXPECT_THAT(draw(5, 2), ElementsAre(5, 6, 7));
    EXPECT_THROW(draw(3, 3), ArgumentOutOfRangeError);
}

TEST(RandExt, ShuffleTakesEachElementOnceAndFollowsTheSeed) {
    std::vector<int> cards(52);
    std::iota(cards.begin(), cards.end(), 0);
    std::vector<int> shuffled = cards;
    Xor128 random(3);
    RandExt::Shuffle(random, shuffled);
    EXPECT_NE(shuffled, cards);
    EXPECT_THAT(shuffled, testing::UnorderedElementsAreArray(cards));

    Fixed first{0};
    int few[] = {1, 2, 3, 4};
    RandExt::Shuffle(first, few);
    // With zeros the last open place changes with the first: 4 2 3 1, then 3 2 4 1, then 2 3 4 1.
    // What remains needs no draw, so four elements take three.
    EXPECT_THAT(few, ElementsAre(2, 3, 4, 1));
    EXPECT_EQ(first.draws, 3);
    EXPECT_EQ(RandExt::Choose(first, few), 2);
}

TEST(RandExt, NormalDistributionIsAroundZeroWithAWidthOfOne) {
    Xor128 random(5);
    double sum = 0, squares = 0;
    constexpr int count = 10000;
    for (int i = 0; i < count; i++) {
        double value = RandExt::NormalDistribution(random);
        sum += value;
        squares += value * value;
    }
    EXPECT_NEAR(sum / count, 0, 0.05);
    EXPECT_NEAR(squares / count, 1, 0.05);
    Fixed most{0xFFFFFFFF};
    // Twelve fractions are added and 6 is taken off: 12 - 6 = 6. A double draws twice for each
    // fraction, 24 more, which makes 36 below.
    EXPECT_EQ(RandExt::NormalDistribution(most), 6);
    EXPECT_EQ(most.draws, 12);
    EXPECT_EQ(RandExt::NormalDistribution<double>(most), 6);
    EXPECT_EQ(most.draws, 36);
    EXPECT_EQ(RandExt::LogNormalDistribution(most, 0.5), std::exp(3.0));
}

TEST(RandExt, ChoosesEachAsOftenAsItsRateSays) {
    Xor128 random(9);
    int counts[4] = {};
    for (int i = 0; i < 4000; i++)
        counts[RandExt::RandomChoiceFollowingDistribution(random, std::vector{0.25, 0.0, 0.5, 0.25})]++;
    // A quarter of 4000 draws is 1000; a rate of 0 is not chosen at all.
    EXPECT_NEAR(counts[0], 1000, 150);
    EXPECT_EQ(counts[1], 0);
    EXPECT_NEAR(counts[2], 2000, 150);
    EXPECT_THROW(RandExt::RandomChoiceFollowingDistribution(random, std::vector<float>()),
                 ArgumentOutOfRangeError);
}

}  // namespace
}  // namespace Zelk
