#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/StepByStepObsExt.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST_F(FrameFixture, StepByStepGlidesFromWhereItIs) {
    TimeManager::Instance();
    ApplicationUtil::Initialize();
    Step();
    ObservableValue<float> target(64);
    std::vector<float> heard;
    auto take = [&] { return std::exchange(heard, {}); };
    Subscription subscription = StepByStepObsExt::StepByStep(target, 4 / 64.0).Subscribe([&](float value) {
        heard.push_back(value);
    });
    EXPECT_THAT(take(), ElementsAre(0));
    Step(2);
    EXPECT_THAT(take(), ElementsAre(16, 32));
    target.Set(0);
    EXPECT_THAT(take(), ElementsAre(32));
    Step(3);
    EXPECT_THAT(take(), ElementsAre(24, 16, 8));
    Step(3);
    EXPECT_THAT(take(), ElementsAre(0));
    Step();
    EXPECT_THAT(take(), IsEmpty());

    subscription =
        StepByStepObsExt::StepByStep(target, 0, 8).Subscribe([&](float value) { heard.push_back(value); });
    EXPECT_THAT(take(), ElementsAre(8, 0)) << "no glide";
}

}  // namespace
}  // namespace Zelk
