#include "engine/graphics/Window.h"

#include <SDL.h>

#include "engine/base/Errors.h"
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
    }
};

TEST_F(WindowTest, ShowsTheSamePicturesAsTheDeviceAlone) {
    auto draw = [] {
        Graphics::Blit({}, TargetId::FrameBuffer(), Fill("result = vec4(uv, 0.5, 0.25);"));
        Image frame = Graphics::ReadFrame();
        return std::vector<std::uint8_t>(frame.Bytes().begin(), frame.Bytes().end());
    };
    GraphicsDevice::Start({.width = 40, .height = 30});
    std::vector<std::uint8_t> alone = draw();
    GraphicsDevice::Shutdown();
    Graphics::Reset();

    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    GraphicsDevice::Start({.hasWindow = true, .width = 40, .height = 30});
    EXPECT_TRUE(Window::IsOpen());
    EXPECT_EQ(draw(), alone);
    GraphicsDevice::Present();
    EXPECT_EQ(Graphics::ReadFrame().Pixel(0, 0).a, 64);

    int resized = 0;
    Subscription listening = Window::OnEvent().Subscribe([&](const SDL_Event* event) {
        resized += event->type == SDL_WINDOWEVENT && event->window.event == SDL_WINDOWEVENT_SIZE_CHANGED;
    });
    Window::SetSize(60, 20);
    Window::PumpEvents();
    EXPECT_EQ(resized, 1);
    GraphicsDevice::Present();
    EXPECT_EQ(GraphicsDevice::Width(), 60);
    EXPECT_EQ(GraphicsDevice::Height(), 20);
}

TEST_F(WindowTest, IsRefusedWhereNobodyWouldSeeIt) {
    if (SDL_getenv("DISPLAY") || SDL_getenv("WAYLAND_DISPLAY")) GTEST_SKIP() << "There is a display.";
    try {
        GraphicsDevice::Start({.hasWindow = true});
        ADD_FAILURE() << "A window was opened.";
    } catch (const IoError& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("There is no display"));
    }
    EXPECT_FALSE(GraphicsDevice::IsRunning());
}

}  // namespace
}  // namespace Engine
