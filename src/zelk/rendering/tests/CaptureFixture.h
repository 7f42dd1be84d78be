#pragma once

#include "engine/device/Application.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/rendering/tests/RenderingTest.h"
#include "engine/scene/Layers.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// A main camera that shows a picture of four colours, on a screen that tests may resize. A quarter of the
/// picture each: red at the bottom left, green at the bottom right, blue at the top left, white at the top
/// right.
class CaptureFixture : public RenderingTest {
protected:
    ~CaptureFixture() override {
        ScreenPicture::SetScale(1);
        Layers::SetNames({"Default"});
        SingletonUtil::FinishAll();
        FrameLoop::Shutdown();
        Application::Reset();
    }
    void SetUp() override {
        SetScreen(32, 16);
        Layers::SetNames({"Default", "UI"});
    }

    static void SetScreen(int width, int height) { Device::Current().SetResolution({width, height}, false); }

    void MakeScene() {
        camera = MakeCamera({.isOrthographic = true, .orthographicSize = 1});
        camera->GetSceneObject()->SetTag("MainCamera");
        const Color colors[] = {red, green, blue, Color::White()};
        for (int i = 0; i < 4; i++)
            squares[i] = MakeSquare({i % 2 ? 50.f : -50.f, i / 2 ? 50.f : -50.f, 60}, Paint(colors[i]), 50);
    }
    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) RenderingTest::Step();
    }

    /// The colours of the four quarters, in the order above: "RGBW" for an upright picture of the scene.
    static std::string Quarters(const std::vector<Color>& pixels, int width) {
        int height = int(pixels.size()) / width;
        std::string letters;
        for (int i = 0; i < 4; i++) {
            int x = i % 2 ? width * 3 / 4 : width / 4, y = i / 2 ? height * 3 / 4 : height / 4;
            letters += LetterOf(Color32(pixels[std::size_t(y * width + x)]));
        }
        return letters;
    }
    static std::string Quarters(const Ref<RenderTexture>& texture) {
        return Quarters(texture->ReadColors(), texture->Width());
    }
    static std::string Quarters(const Image& image) {
        std::vector<Color> pixels;
        for (int y = 0; y < image.Height(); y++)
            for (int x = 0; x < image.Width(); x++) pixels.push_back(image.Pixel(x, y));
        return Quarters(pixels, image.Width());
    }
    static char LetterOf(Color32 color) {
        int bits = (color.r > 127) | (color.g > 127) << 1 | (color.b > 127) << 2;
        return ".RGYBMCW"[bits];
    }

    Ref<Camera> camera;
    Ref<MeshRenderer> squares[4];
};

}  // namespace Zelk
