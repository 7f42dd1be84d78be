#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Saved.h"
#include "zelk/core/numbers/CatmullRomSpline.h"
#include "zelk/core/numbers/WrappedGradient.h"
#include "zelk/core/objects/VantorObjectExtension.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

TEST(CatmullRomSpline, PassesItsPointsWithoutAKink) {
    EXPECT_EQ(Hermite::GetPoint({1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {0, 2, 0}, 1), (Vector3{2, 0, 0}));
    EXPECT_EQ(Hermite::GetTangent({1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {0, 2, 0}, 0), (Vector3{0, 1, 0}));
    EXPECT_EQ(Hermite::GetTangent({1, 0, 0}, {2, 0, 0}, {0, 1, 0}, {0, 2, 0}, 1), (Vector3{0, 2, 0}));

    CatmullRomSpline spline{{0, 0, 0}, {1, 0, 0}, {2, 1, 0}, {2, 4, 0}};
    Vector3 tangent = spline.GetTangent(1);
    EXPECT_EQ(spline.Get(0), (Vector3{1, 0, 0}));
    EXPECT_EQ(spline.Get(1), (Vector3{2, 1, 0}));
    spline.Add({9, 9, 9});
    EXPECT_EQ(spline.Get(0), (Vector3{2, 1, 0}));
    EXPECT_EQ(spline.GetTangent(0), tangent);
    spline.SetAll({3, 3, 3});
    EXPECT_EQ(spline.Get(0.3f), (Vector3{3, 3, 3}));
}

TEST(CatmullRomSplineInterp, LeadsFromTheFirstPointToTheLast) {
    CatmullRomSplineInterp curve;
    for (int i = 0; i < 4; i++)
        EXPECT_TRUE(AreClose(curve.GetPoint(float(i) / 3), curve.ControlPoints()[std::size_t(i)])) << i;
    // The last piece begins with half the way between its neighbours, and ends with the whole of its own.
    EXPECT_TRUE(AreClose(curve.GetPoint(5 / 6.f), Vector3{1, 0, 1.5f}));

    CatmullRomSplineInterp line({{0, 0, 0}, {4, 0, 0}});
    EXPECT_EQ(line.GetPoint(0.25f), (Vector3{1, 0, 0}));
    for (float t : {-0.01f, 1.01f, std::nanf("")}) EXPECT_THROW(line.GetPoint(t), IndexOutOfRangeError) << t;
    EXPECT_THROW(CatmullRomSplineInterp({{0, 0, 0}}).GetPoint(0), IndexOutOfRangeError);
}

constexpr Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};

TEST(Gradient, ColourAndOpacityHaveKeysOfTheirOwn) {
    Gradient gradient;
    EXPECT_EQ(gradient.Evaluate(0.5f), Color::White());
    gradient.SetColorKeys({{blue, 0.75f}, {red, 0.25f}});
    gradient.SetAlphaKeys({{0, 0}, {1, 1}});
    EXPECT_EQ(gradient.Evaluate(0), red.WithAlpha(0));
    EXPECT_EQ(gradient.Evaluate(0.5f), (Color{0.5f, 0, 0.5f, 0.5f}));
    EXPECT_EQ(gradient.Evaluate(2), blue);
    EXPECT_THAT(VantorObjectExtension::GetKeys(gradient), ElementsAre(0, 0.25f, 0.75f, 1));

    Gradient copy;
    FromJsonOverwrite(ToJson(gradient), copy);
    copy.mode = GradientMode::Fixed;
    EXPECT_EQ(copy.Evaluate(0.5f), blue);
    EXPECT_EQ(copy.Evaluate(0.25f), red);
}

TEST(WrappedGradient, TakesKeysInTheCallersUnits) {
    WrappedGradient gradient;
    gradient.SetRange(0, 10);
    EXPECT_EQ(gradient.Evaluate(5), Color::White());
    EXPECT_EQ(gradient.Count(), 2);

    gradient.AddColor(5, red);
    EXPECT_EQ(gradient.Evaluate(0), red);
    gradient.AddColor(10, blue);
    EXPECT_EQ(gradient.Evaluate(-3), red);
    EXPECT_EQ(gradient.Evaluate(7.5f), Mix(red, blue, 0.5f));
    EXPECT_EQ(gradient.Evaluate01(0.75f), Mix(red, blue, 0.5f));
    EXPECT_EQ(gradient.EvaluateCycle(10), red);
    EXPECT_EQ(gradient.EvaluateCycle01(1.75f), Mix(red, blue, 0.5f));
    EXPECT_EQ(gradient.GetKeyAt(2), 5);
    EXPECT_THROW(gradient.GetKeyAt(3), IndexOutOfRangeError);
    gradient.AddColorWithAlpha(0, red.WithAlpha(0.5f));
    EXPECT_EQ(gradient.Evaluate(10), blue.WithAlpha(0.5f));

    gradient.SetRange(3, 3);
    EXPECT_EQ(gradient.Evaluate(9), red.WithAlpha(0.5f));
}

}  // namespace
}  // namespace Zelk
