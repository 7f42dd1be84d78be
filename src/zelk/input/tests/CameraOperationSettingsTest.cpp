#include "zelk/input/cameras/CameraOperationSettings.h"

#include <gmock/gmock.h>

#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"

namespace Zelk {
namespace {

TEST(CameraOperationSettingsTest, LastsFromRunToRun) {
    RecordingDevice device;
    Device::Replace(&device);
    Ref<CameraOperationSettings> settings = CameraOperationSettings::Instance();
    EXPECT_FALSE(settings->InvertLeftAndRight());
    int changes = 0;
    Subscription counting = settings->OnValue().Skip(1).Subscribe([&](const auto&) { changes++; });
    settings->SetInvertUpAndDown(true);
    settings->SetInvertUpAndDown(true);
    EXPECT_EQ(changes, 1);
    settings->Save();
    SingletonUtil::FinishAll();

    EXPECT_TRUE(CameraOperationSettings::Instance()->InvertUpAndDown());
    EXPECT_FALSE(CameraOperationSettings::Instance()->InvertLeftAndRight());
    SingletonUtil::FinishAll();
    Device::Replace(nullptr);
}

}  // namespace
}  // namespace Zelk
