/*
 * Exercises tables of keys and values that are joined by straight lines. Keys are either given
 * with AddKeyframe or, for places, derived by Add from the distance to the place before.
 * Evaluation takes a key, a share of the whole range, or a time that wraps round. Further tests
 * cover conversion of a density, saving, and tables with one key or none.
 */
#include <gmock/gmock.h>

#include "engine/base/Saved.h"
#include "zelk/core/numbers/LinearInterp.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

// Reads the keys by index, which shows the order in which the table holds them.
template <class T>
std::vector<float> KeysOf(const LinearInterp<T>& table) {
    std::vector<float> keys;
    for (int i = 0; i < table.Count(); i++) keys.push_back(table.GetKeyAt(i));
    return keys;
}

TEST(LinearInterp, JoinsItsKeysByStraightLines) {
    LinearInterpFloat table;
    EXPECT_EQ(table.Evaluate(1), 0);
    table.AddKeyframe(4, 30);
    // A single key holds everywhere, before and behind it.
    for (float key : {-1.f, 4.f, 9.f}) EXPECT_EQ(table.Evaluate(key), 30);
    table.AddKeyframe(1, 10);
    table.AddKeyframe(2, 20);
    EXPECT_THAT(KeysOf(table), ElementsAre(1, 2, 4));

    std::vector<float> values;
    // Outside the keys the end values hold. Between them, 3 lies halfway from 2 to 4 and gives 25.
    for (float key : {0.f, 1.f, 1.5f, 2.f, 3.f, 4.f, 5.f}) values.push_back(table.Evaluate(key));
    EXPECT_THAT(values, ElementsAre(10, 10, 15, 20, 25, 30, 30));
    // The range is 1 to 4, so 0.5 means key 2.5, a quarter of the way from 20 to 30.
    EXPECT_EQ(table.Evaluate01(0.5f), 22.5f);
    EXPECT_EQ(table.Evaluate01(1), 30);
}

TEST(LinearInterp, KeysThatAreThereAlready) {
    LinearInterpFloat table;
    table.AddKeyframe(1, 10);
    table.AddKeyframe(1, 11);
    table.AddKeyframe(1.0000005f, 12);
    EXPECT_EQ(table.Count(), 1);
    table.AddKeyframe(3, 30);
    // So close to the last key this one is dropped, and its 31 with it: the last value is still 30
    // below.
    table.AddKeyframe(3.000001f, 31);
    EXPECT_EQ(table.Count(), 2);
    // The exact key of one of several takes the place in front of it.
    table.AddKeyframe(3, 32);
    // The table now holds 32 at index 1 and 30 behind it.
    EXPECT_EQ(table.GetValueAt(1), 32);
    EXPECT_EQ(table.GetLastValue(), 30);
}

TEST(LinearInterp, AddedPlacesLieAsFarApartAsTheyAre) {
    LinearInterpVector3 path;
    path.Add({0, 0, 0});
    path.Add({3, 4, 0});
    // A place equal to the last one adds no key. The others lie 5 and 12 further on, which makes
    // the keys 0, 5 and 17.
    path.Add({3, 4, 0});
    path.Add({3, 4, 12});
    EXPECT_THAT(KeysOf(path), ElementsAre(0, 5, 17));
    EXPECT_EQ(path.Evaluate(11), (Vector3{3, 4, 6}));
    // Goes back to the first place, 13 away from (3, 4, 12), so the last key is 30.
    path.AddClose();
    EXPECT_THAT(KeysOf(path), ElementsAre(0, 5, 17, 30));
    EXPECT_EQ(path.GetLastValue(), Vector3());

    LinearInterpPosVel3 flight;
    flight.Add({{0, 0, 0}, {1, 0, 0}});
    // Same position, so it is dropped although its velocity differs.
    flight.Add({{0, 0, 0}, {2, 0, 0}});
    flight.Add({{0, 32, 0}, {3, 0, 0}});
    EXPECT_EQ(flight.Count(), 2);
    // Equals the mean of 16 samples at 0/16 to 15/16 of the way, without the end: the mean share
    // is 7.5/16 = 0.46875, so 32 becomes 15 and the velocity is 1 + 2 * 0.46875.
    EXPECT_EQ(flight.Average().pos, (Vector3{0, 15, 0}));
    EXPECT_EQ(flight.Average().vel, (Vector3{1.9375f, 0, 0}));
    EXPECT_EQ(LinearInterpPosVel3().Average().pos, Vector3());
}

TEST(LinearInterp, ColoursGoRoundAndBeginWithTheFirst) {
    LinearInterpColor sky;
    EXPECT_EQ(sky.Evaluate(0), Color::Clear());
    sky.Add(Color::Black());
    sky.Add({0, 0, 1, 1});
    EXPECT_EQ(sky.GetLastKey(), 1);
    EXPECT_EQ(sky.EvaluateCycle(0.25f), sky.Evaluate(0.25f));
    EXPECT_EQ(sky.EvaluateCycle01(2.25f), sky.Evaluate(0.25f));
    // Whole rounds land on the beginning, so even the last key itself gives the first colour.
    for (float time : {-1.f, 1.f, 7.f}) EXPECT_EQ(sky.EvaluateCycle(time), Color::Black());
    // A negative time is not wrapped to 0.5 but gives the first colour.
    EXPECT_EQ(sky.EvaluateCycle01(-0.5f), Color::Black());
}

// The share of the ramp below x is (x / 10) squared, so 0.25 leads back to 5 and 0.81 to 9. The
// tolerance allows for a curve made of straight pieces.
TEST(LinearInterp, ADensityBecomesWhatDrawsByIt) {
    LinearInterpFloat density;
    density.AddKeyframe(0, 0);
    density.AddKeyframe(10, 1);
    auto draw = density.ConvertProbabilityDistributionToInverseCumulativeDistribution();
    EXPECT_EQ(draw.Evaluate(1), 10);
    // Three quarters lie in the upper half of a ramp.
    EXPECT_NEAR(draw.Evaluate(0.25f), 5, 0.1);
    EXPECT_NEAR(draw.Evaluate(0.81f), 9, 0.1);
}

TEST(LinearInterp, IsSavedAndMayBeWrittenInAnyOrder) {
    LinearInterpPosVel3 flight;
    // The keys come in the wrong order and the second has no value, which then reads as zero: at 3
    // the position is halfway from 0 to 8.
    ASSERT_TRUE(FromJsonOverwrite(R"({"values": [{"k": 4, "v": {"pos": [8, 0, 0]}}, {"k": 2}]})", flight));
    EXPECT_THAT(KeysOf(flight), ElementsAre(2, 4));
    LinearInterpPosVel3 same;
    ASSERT_TRUE(FromJsonOverwrite(ToJson(flight), same));
    EXPECT_EQ(same.Evaluate(3).pos, (Vector3{4, 0, 0}));
}

TEST(LinearInterp, WithoutKeysThereIsNoFirstOne) {
    LinearInterpFloat table;
    EXPECT_THROW(table.GetFirstKey(), IndexOutOfRangeError);
    // Unlike Evaluate, which gives 0 for an empty table, these need a first key.
    EXPECT_THROW(table.Evaluate01(0), IndexOutOfRangeError);
    EXPECT_THROW(table.EvaluateCycle(0), IndexOutOfRangeError);
    table.AddKeyframe(3, 1);
    EXPECT_THROW(table.GetKeyAt(1), IndexOutOfRangeError);
    // One key makes a range of length zero, which must not be divided by.
    EXPECT_EQ(table.EvaluateCycle(5), 1);
}

}  // namespace
}  // namespace Zelk
