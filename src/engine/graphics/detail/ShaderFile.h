#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Function.h"
#include "engine/graphics/Shader.h"

namespace Engine::Detail {

enum class Cull : unsigned char { Back, Front, Off };
enum class DepthTest : unsigned char { Less, LessEqual, Equal, Greater, Always, Off };
enum class Blend : unsigned char { Off, Alpha, Premultiplied, Add, Subtract, Multiply, Max, Keep, Clear };

/// How a pass meets what is there already.
struct PassState {
    Cull cull = Cull::Back;
    DepthTest depthTest = DepthTest::Less;
    bool writesDepth = true;
    Blend blend = Blend::Off;
    Blend alphaBlend = Blend::Off;
    unsigned char channels = 15;  // Red is 1, alpha 8.
    float depthOffsetFactor = 0;
    float depthOffsetUnits = 0;

    bool operator==(const PassState&) const = default;
};

/// A shader file, read and checked up to the code of its blocks, which only the driver understands.
struct ShaderFile {
    struct Pass {
        PassState state;
        std::string vertex;
        std::string fragment;
        /// Has no vertex stage of its own.
        bool fillsScreen = false;
        /// Where its fragment block begins.
        int line = 1;
    };

    std::string name;
    int renderQueue = 2000;
    /// While that global number is 0, the other shader draws the same in less time. Empty for most.
    PropertyId needed;
    std::string simpler;
    std::vector<ShaderProperty> properties;
    /// The same as code, for both stages of each pass.
    std::string declarations;
    std::vector<Pass> passes;
    int shadowPass = -1;
    /// Texts of the includes, for both stages of each pass.
    std::string common;
    /// This one, then the includes.
    std::vector<std::string> files;

    /// Reads the text of another file below the shader folder; throws when there is none.
    using Reader = Function<std::string(std::string_view)>;
    /// Throws a FormatError that begins with file and line.
    static ShaderFile Parse(std::string_view text, std::string_view file, const Reader& include);

    /// What the driver compiles.
    std::string VertexText(const Pass& pass) const;
    std::string FragmentText(const Pass& pass) const;
    /// A driver's messages with names and lines of the files.
    std::string Explain(std::string_view driverMessages) const;
};

}  // namespace Engine::Detail
