#include "zelk/app/time/TimeScaleManager.h"

#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

class TimeScaleManagerTest : public FrameFixture {
protected:
    Ref<TimeScaleManager> manager = TimeScaleManager::Instance();
};

TEST_F(TimeScaleManagerTest, TheHighestPriorityWinsAndThenTheSlowest) {
    auto dialog = manager->Register({.timeScale = 0, .priority = 2147483647});
    auto transition = manager->Register({.priority = 2147483647}, true);
    manager->Register({.timeScale = 0.5f, .priority = 1}, true);
    EXPECT_EQ(Time::Scale(), 1);
    dialog->SetEnabled();
    EXPECT_EQ(Time::Scale(), 0);
    dialog->Dispose();
    transition->SetParams([](auto& params) { params.timeScale = 0.4f; });
    EXPECT_EQ(Time::Scale(), 0.4f);
    transition->Dispose();
    EXPECT_EQ(Time::Scale(), 0.5f);
}

TEST_F(TimeScaleManagerTest, PhysicsMayFollowSlowMotion) {
    auto request = manager->Register({.timeScale = 0.5f, .changeFixedDeltaTime = true}, true);
    EXPECT_EQ(Time::FixedStep(), 0.01f);
    request->SetParams([](auto& params) { params.timeScale = 0; });
    EXPECT_EQ(Time::FixedStep(), 0.02f);
    request->Dispose();
    EXPECT_EQ(Time::Scale(), 1);
}

}  // namespace
}  // namespace Zelk
