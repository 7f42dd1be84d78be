#include <SDL.h>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/graphics/tests/GraphicsTest.h"

namespace Engine {
namespace {

/// Tests run without a display: SDL's invisible driver, asked for by name, stands in for one.
class WindowTest : public GraphicsTest {
protected:
    void SetUp() override { GraphicsDevice::Shutdown(); }
    void TearDown() override {
        GraphicsDevice::Shutdown();
        SDL_setenv("SDL_VIDEODRIVER", "", 1);
        GraphicsDevice::Start();
        GraphicsTest::TearDown();
    }
};

TEST_F(WindowTest, ShowsTheSamePicturesAsTheDeviceAlone) {
    auto draw = [] {
        Graphics::Blit({}, TargetId::FrameBuffer(), Fill("result = vec4(uv, 0.5, 0.25);"));
        Image frame = Graphics::ReadFrame();
        return std::vector<std::uint8_t>(frame.Bytes().begin(), frame.Bytes().end());
    };
    Device::Current().SetResolution({40, 30}, false);
    GraphicsDevice::Start();
    std::vector<std::uint8_t> alone = draw();
    GraphicsDevice::Shutdown();
    Graphics::Reset();

    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    GraphicsDevice::Start({.hasWindow = true, .width = 40, .height = 30});
    EXPECT_EQ(draw(), alone);
    GraphicsDevice::Present();
    EXPECT_EQ(Graphics::ReadFrame().Pixel(0, 0).a, 64);
}

TEST_F(WindowTest, TheFrameBufferFollowsTheWindow) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    GraphicsDevice::Start({.hasWindow = true, .width = 40, .height = 30});
    Graphics::Blit(Texture::White(), TargetId::FrameBuffer());
    Device::Current().SetResolution({60, 20}, false);
    Image frame = Graphics::ReadFrame();
    EXPECT_EQ(frame.Width(), 60);
    EXPECT_EQ(frame.Height(), 20);
    EXPECT_EQ(frame.Pixel(59, 19), Color32());  // What was there is stretched.
}

/// SDL's invisible driver does not wait for a display.
TEST_F(WindowTest, ShowsNoMorePicturesThanADisplay) {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    GraphicsDevice::Start({.hasWindow = true, .width = 40, .height = 30});
    ManualClock clock;
    Clock::Replace(&clock);
    auto run = [&](int frames) {
        double begin = clock.Seconds();
        for (int i = 0; i < frames; i++) {
            GraphicsDevice::Present();
            GraphicsDevice::Wait();
        }
        return clock.Seconds() - begin;
    };
    EXPECT_NEAR(run(60), 1, 0.1);
    GraphicsDevice::SetVerticalSync(0);
    EXPECT_NEAR(run(60), 0, 0.1);
    GraphicsDevice::SetFramerate(20);
    EXPECT_NEAR(run(60), 3, 0.2);
    Clock::Replace(nullptr);
}

TEST_F(WindowTest, IsRefusedWhereNobodyWouldSeeIt) {
    if (SDL_getenv("DISPLAY") || SDL_getenv("WAYLAND_DISPLAY")) GTEST_SKIP() << "There is a display.";
    unsetenv("XDG_RUNTIME_DIR");
    testing::internal::CaptureStderr();
    try {
        GraphicsDevice::Start({.hasWindow = true});
        ADD_FAILURE() << "A window was opened.";
    } catch (const IoError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("There is no display"));
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "") << "Other libraries need not say so, too.";
    EXPECT_FALSE(GraphicsDevice::IsRunning());
}

}  // namespace
}  // namespace Engine
