#pragma once

#include "engine/graphics/detail/ShaderFile.h"
#include "engine/math/Matrix.h"

namespace Engine::Detail {

/// One pass as the driver has it, with what it was last given, so that nothing is given twice.
struct GlProgram {
    struct Uniform {
        PropertyId id;
        int location;
        unsigned type;
        int count;  // Of an array.
        int size;   // Floats of one element.
        Vector4 initial;
        std::vector<float> last;
    };
    struct Sampler {
        PropertyId id;
        unsigned type;
        Vector4 initial;
        unsigned texture = 0;
        unsigned sampler = 0;
    };
    enum BuiltIn {
        ObjectToWorld,
        View,
        Projection,
        ViewProjection,
        CameraPosition,
        TargetSize,
        BuiltInCount
    };

    unsigned name = 0;
    int builtIns[BuiltInCount] = {};
    std::vector<Uniform> uniforms;
    std::vector<Sampler> samplers;  // By texture unit.
    // Of what it was last given.
    std::uint64_t view = 0;
    int targetWidth = 0;
    int targetHeight = 0;
    struct Versions {
        std::uint64_t blocks[4] = {};
        std::uint64_t textures = 0;
        const void* source = nullptr;
        bool operator==(const Versions&) const = default;
    } values;
};

/// What a shader file comes to. Outlives the Shader objects that show it, so that nothing is compiled twice.
class ShaderProgram {
public:
    ShaderProgram(ShaderFile file, bool isBroken) : file(std::move(file)), isBroken(isBroken) {}
    ShaderProgram(const ShaderProgram&) = delete;
    ~ShaderProgram();

    const ShaderFile file;
    bool isBroken;
    std::vector<GlProgram> passes;  // Of one run of the device.
    unsigned run = 0;
    bool hasComplained = false;
};

}  // namespace Engine::Detail
