#include <gtest/gtest.h>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace {

/// After each test nothing may wait or exist any more, and no error may have been logged that the test did
/// not listen for.
class LeavesNothingBehind : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        listener = std::make_unique<Engine::Log::Listener>([](const Engine::Log::Entry& entry) {
            if (entry.level != Engine::Log::Level::Information) ADD_FAILURE() << "Logged: " << entry.text;
        });
    }

    void OnTestEnd(const testing::TestInfo&) override {
        Engine::TaskLoop::CancelAll();
        Engine::Tweens::KillAll();
        Zelk::SingletonUtil::FinishAll();
        Engine::Graphics::Reset();
        Engine::SweepObjects();
        if (Engine::CountObjects() != 0) ADD_FAILURE() << Engine::CountObjects() << " objects are left.";
        EXPECT_EQ(Engine::TaskLoop::CountWaiting(), 0);
        Engine::Clock::Replace(nullptr);
        listener.reset();
    }

    std::unique_ptr<Engine::Log::Listener> listener;
};

}  // namespace

int main(int count, char** arguments) {
    testing::InitGoogleTest(&count, arguments);
    // The last listener hears the end of a test first, while failures still count for it.
    testing::UnitTest::GetInstance()->listeners().Append(new LeavesNothingBehind);
    setenv("LC_ALL", "C", true);  // The game speaks English then, wherever the tests run.
    Engine::TemporaryDataFolder data;
    int result = RUN_ALL_TESTS();
    Engine::GraphicsDevice::Shutdown();
    return result;
}
