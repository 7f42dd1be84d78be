#pragma once

#include <gmock/gmock.h>

#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Texture2D.h"

namespace Engine {

/// For tests that look at pictures: the device runs, with a frame buffer of 8 x 4 pixels, and shaders are
/// found. What is kept between the calls starts fresh in each test.
class GraphicsTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        if (GraphicsDevice::IsRunning()) return;
        Shader::SetFolder(Assets::FolderOfProgram() + "/shaders");
        GraphicsDevice::Start();
    }
    void SetUp() override { Device::Current().SetResolution({8, 4}, false); }
    void TearDown() override { Device::Current().SetResolution({1280, 720}, false); }

    /// A shader that fills its target; `code` sets `result`.
    static Ref<Material> Fill(const std::string& code, const std::string& lines = {}) {
        return New<Material>(Shader::FromText(
            "shader Test\n" + lines + "\nfragment\nvoid main() { " + code + " }\n", "test.shader"));
    }
    static Color32 PixelOf(const Ref<RenderTexture>& texture, int x = 0, int y = 0) {
        return Color32(texture->ReadColors()[std::size_t(y) * texture->Width() + x]);
    }
};

}  // namespace Engine
