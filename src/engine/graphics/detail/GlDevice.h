#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/detail/GlContext.h"
#include "engine/graphics/detail/ShaderProgram.h"

namespace Engine::Detail {

/// Something to draw into or to read from.
struct GlTarget {
    unsigned framebuffer = 0;
    int width = 0;
    int height = 0;
};

/// From where a picture is seen. Each change gets another version.
struct GlView {
    Matrix4x4 view;
    Matrix4x4 projection;
    Matrix4x4 viewProjection;
    Vector3 cameraPosition;
    std::uint64_t version = 0;
};

struct GlDraw {
    const Material* material = nullptr;
    int pass = 0;
    /// Null fills the target.
    Mesh* mesh = nullptr;
    int subMesh = 0;
    const Matrix4x4* matrix = nullptr;
    /// The first that has a value gives it.
    const PropertyBlock* values[4] = {};
    /// Stands for `_MainTex`.
    Texture* source = nullptr;
};

/// All that is asked of OpenGL. Remembers the state that it has set, so that a draw costs little more than
/// the driver's own part. The three sources are about textures and targets, about programs, and about
/// drawing.
class GlDevice {
public:
    GlDevice(std::unique_ptr<GlContext> context, const std::vector<RenderFormat>& missingFormats);
    ~GlDevice();
    GlDevice(const GlDevice&) = delete;
    /// Null without a device.
    static GlDevice* TryGet();

    GlContext& Context() { return *context; }
    bool IsSupported(RenderFormat format) const { return supported & 1 << int(format); }

    // Textures and targets.
    GpuName CreatePicture(const Texture& texture, PixelFormat format);
    GpuName CreateCube(const Texture& texture);
    GpuName CreateTarget(const RenderTexture& texture);
    /// A part of the picture, rows from the bottom. `face` is 0 but for cubemaps.
    void Upload(const GpuName& texture, int face, const Image& image, Rect part);
    /// Makes the texture's graphics side; false when it was there.
    bool Prepare(Texture& texture);
    void GenerateMips(Texture& texture);
    /// Lets the driver know what filter and wrap the texture has now.
    void SetSampling(Texture& texture);
    void Delete(GpuName& texture);
    void Discard(RenderTexture& texture);
    void Exchange(RenderTexture& a, RenderTexture& b);

    /// Without a depth texture, the colour's own depth.
    GlTarget TargetOf(RenderTexture* color, RenderTexture* depth);
    /// One level of any texture.
    GlTarget LevelOf(Texture& texture, int element, int level);
    /// How pixels are found where the sizes differ.
    enum class CopyKind { Smooth, Exact, Depth };
    /// `isTurned` puts the top row first.
    void Copy(const GlTarget& from, const GlTarget& to, CopyKind kind = CopyKind::Smooth,
              bool isTurned = false);
    /// From 8-bit formats: the part from (x, y) that the image has room for.
    void Read(RenderTexture& texture, int x, int y, Image& image);
    /// From formats with floats: all of it.
    void Read(RenderTexture& texture, std::vector<Color>& colors);
    /// To the window.
    void Show(const GlTarget& frame);

    // Drawing.
    void SetTarget(const GlTarget& target, Rect viewport);
    void Clear(const ClearOptions& options);
    /// False when nothing was drawn.
    bool Draw(const GlDraw& draw, const GlView& view);
    void Delete(GpuMesh& mesh);

    /// False when the driver refuses it; the log has the reason.
    bool Compile(ShaderProgram& program);
    void Delete(ShaderProgram& program);

    // Times on the graphics side; 0 when the driver does not tell.
    unsigned MarkTime();
    /// False while the two marks are still on their way. Frees them when it answers.
    bool TryReadTime(unsigned begin, unsigned end, double& milliseconds);

private:
    struct Framebuffer {
        unsigned name, color, depth;
        int element, level;
    };
    struct TextureUnit {
        unsigned texture = 0;
        unsigned sampler = 0;
    };
    static constexpr int unitCount = 16;

    unsigned NameOf(Texture& texture);
    void Edit(unsigned kind, unsigned texture);
    void Bind(int unit, unsigned target, unsigned texture, unsigned sampler);
    GpuName Allocate(unsigned target, unsigned format, int width, int height, int mipCount);
    unsigned FramebufferFor(unsigned color, bool isCube, int element, int level, unsigned depth,
                            bool hasStencil);
    void UseFramebuffer(unsigned name);
    void FindSupportedFormats();
    void MakeBuiltIns();
    void MakeBuiltInShaders();

    void ListUniforms(GlProgram& program, const ShaderFile& file);

    struct Choice {
        GlProgram& program;
        const PassState& state;
    };
    Choice Choose(const GlDraw& draw);
    void SetState(const PassState& newState, const Stencil& newStencil, bool newWritesColor);
    void FindTextures(GlProgram& program, const GlDraw& draw);
    void SetValues(GlProgram& program, const GlDraw& draw);
    void SetView(GlProgram& program, const GlView& view);
    bool UseMesh(Mesh& mesh, int subMesh);
    void UploadMesh(Mesh& mesh);

    std::unique_ptr<GlContext> context;
    unsigned run;  // Counts devices.
    unsigned supported = 0;
    bool hasTimers = false;
    bool hasFloatFilter = false;
    /// Grows when a texture comes or goes: names that programs remember may then mean another.
    std::uint64_t textureVersion = 1;

    // What is always there: textures of one colour, the whole screen as a mesh, two shaders.
    unsigned plainTextures[2][3] = {};  // Flat and cube; white, black, clear.
    unsigned farDepth = 0;
    unsigned shadowSampler = 0;
    unsigned screenArray = 0;
    unsigned screenBuffer = 0;
    std::shared_ptr<ShaderProgram> copyShader;
    std::shared_ptr<ShaderProgram> brokenShader;

    // The state that OpenGL has now.
    std::vector<Framebuffer> framebuffers;
    TextureUnit units[unitCount];
    int activeUnit = 0;
    unsigned framebuffer = 0;
    unsigned usedProgram = 0;
    unsigned vertexArray = 0;
    GlTarget target;
    Rect viewport;
    PassState passState;
    Stencil stencil;
    bool writesColor = true;
    std::vector<unsigned> freeTimers;
};

}  // namespace Engine::Detail
