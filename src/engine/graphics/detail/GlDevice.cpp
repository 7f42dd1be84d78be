#include "engine/graphics/detail/GlDevice.h"

#include <epoxy/gl.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine::Detail {
namespace {

struct Storage {
    GLenum internal;
    GLenum format;
    GLenum type;
};
// By PixelFormat.
constexpr Storage pictures[] = {{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE},
                                {GL_R8, GL_RED, GL_UNSIGNED_BYTE}};
// By RenderFormat.
constexpr GLenum targets[] = {GL_RGBA8, GL_DEPTH24_STENCIL8, GL_R8,   GL_RG8,   GL_R16F,
                              GL_RG16F, GL_RGBA16F,          GL_R32F, GL_RG32F, GL_RGBA32F};

void APIENTRY ReportMistake(GLenum source, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message,
                            const void*) {
    // What is wrong with the text of a shader is told by Compile.
    if (type == GL_DEBUG_TYPE_ERROR && source != GL_DEBUG_SOURCE_SHADER_COMPILER)
        Log::Error(std::string("OpenGL: ") + message);
}

}  // namespace

GlDevice::GlDevice(std::unique_ptr<GlContext> openContext, const std::vector<RenderFormat>& missingFormats)
    : context(std::move(openContext)) {
    static unsigned runs = 0;
    run = ++runs;
    if (isChecked && epoxy_has_gl_extension("GL_KHR_debug")) {
        glEnable(GL_DEBUG_OUTPUT);
        glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
        glDebugMessageCallbackKHR(ReportMistake, nullptr);
    }
    hasFloatFilter = epoxy_has_gl_extension("GL_OES_texture_float_linear");
    hasTimers = epoxy_has_gl_extension("GL_EXT_disjoint_timer_query");
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glFrontFace(GL_CW);
    // What a default PassState says.
    glEnable(GL_CULL_FACE);
    glEnable(GL_DEPTH_TEST);
    FindSupportedFormats();
    for (RenderFormat format : missingFormats) supported &= ~(1u << int(format));
    MakeBuiltIns();
}

GlDevice::~GlDevice() = default;  // The context takes everything with it.

void GlDevice::FindSupportedFormats() {
    for (int format = 0; format < int(std::size(targets)); format++) {
        if (format == int(RenderFormat::Depth)) {
            supported |= 1 << format;
            continue;
        }
        GLuint texture = 0, frame = 0;
        glGenTextures(1, &texture);
        glBindTexture(GL_TEXTURE_2D, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, targets[format], 1, 1);
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) supported |= 1 << format;
        glDeleteFramebuffers(1, &frame);
        glDeleteTextures(1, &texture);
    }
    while (glGetError() != GL_NO_ERROR) continue;  // That was the question.
}

void GlDevice::MakeBuiltIns() {
    constexpr std::uint8_t colors[3][4] = {{255, 255, 255, 255}, {0, 0, 0, 255}, {0, 0, 0, 0}};
    for (int i = 0; i < 3; i++) {
        plainTextures[0][i] = Allocate(GL_TEXTURE_2D, GL_RGBA8, 1, 1, 1).name;
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, colors[i]);
        plainTextures[1][i] = Allocate(GL_TEXTURE_CUBE_MAP, GL_RGBA8, 1, 1, 1).name;
        for (int face = 0; face < 6; face++)
            glTexSubImage2D(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE,
                            colors[i]);
    }
    const GLuint far = 0xffffffff;
    farDepth = Allocate(GL_TEXTURE_2D, GL_DEPTH_COMPONENT24, 1, 1, 1).name;
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT, &far);

    // Whatever texture a shader compares depths with, it does so in one way.
    glGenSamplers(1, &shadowSampler);
    glSamplerParameteri(shadowSampler, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glSamplerParameteri(shadowSampler, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    // Outside of a shadow map the sun shines.
    constexpr float farthest[] = {1, 1, 1, 1};
    bool hasBorder = epoxy_gl_version() >= 32 || epoxy_has_gl_extension("GL_EXT_texture_border_clamp");
    if (hasBorder) glSamplerParameterfv(shadowSampler, GL_TEXTURE_BORDER_COLOR, farthest);
    for (GLenum side : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glSamplerParameteri(shadowSampler, side, hasBorder ? GL_CLAMP_TO_BORDER : GL_CLAMP_TO_EDGE);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glSamplerParameteri(shadowSampler, filter, GL_LINEAR);

    constexpr float corners[] = {-1, -1, 1, -1, -1, 1, 1, 1};
    glGenVertexArrays(1, &screenArray);
    glBindVertexArray(screenArray);
    glGenBuffers(1, &screenBuffer);
    glBindBuffer(GL_ARRAY_BUFFER, screenBuffer);
    glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
    glEnableVertexAttribArray(0);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, nullptr);
    glBindVertexArray(0);

    // What a vertex has when its mesh lacks the attribute: it faces up, is white, and its surface is painted.
    glVertexAttrib4f(int(VertexAttribute::Normal), 0, 1, 0, 0);
    glVertexAttrib4f(int(VertexAttribute::Tangent), 1, 0, 0, 1);
    glVertexAttrib4f(int(VertexAttribute::Color), 1, 1, 1, 1);
    glVertexAttrib4f(int(VertexAttribute::Surface), 0, 0, .25f, 0);
    MakeBuiltInShaders();
}

GpuName GlDevice::Allocate(unsigned kind, unsigned format, int width, int height, int mipCount) {
    GpuName texture{0, run, kind == GL_TEXTURE_CUBE_MAP};
    glGenTextures(1, &texture.name);
    Edit(kind, texture.name);
    GLint largest = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    if (std::max(width, height) > largest) {
        Log::Error("A texture of " + std::to_string(width) + " x " + std::to_string(height) +
                   " is too large for this device.");
        width = height = mipCount = 1;
    }
    glTexStorage2D(kind, mipCount, format, width, height);
    textureVersion++;
    return texture;
}

GpuName GlDevice::CreatePicture(const Texture& texture, PixelFormat format) {
    return Allocate(GL_TEXTURE_2D, pictures[int(format)].internal, texture.Width(), texture.Height(),
                    texture.MipCount());
}

GpuName GlDevice::CreateCube(const Texture& texture) {
    return Allocate(GL_TEXTURE_CUBE_MAP, GL_RGBA8, texture.Width(), texture.Width(), texture.MipCount());
}

GpuName GlDevice::CreateTarget(const RenderTexture& texture) {
    const RenderTextureDescription& description = texture.Description();
    bool isDepth = description.format == RenderFormat::Depth;
    GLenum format = !isDepth                      ? targets[int(description.format)]
                    : description.depthBits <= 16 ? GL_DEPTH_COMPONENT16
                                                  : GL_DEPTH24_STENCIL8;
    return Allocate(GL_TEXTURE_2D, format, texture.Width(), texture.Height(), texture.MipCount());
}

bool GlDevice::Prepare(Texture& texture) {
    if (texture.gpu.run == run) return false;
    texture.gpu = texture.Create(*this);
    SetSampling(texture);
    if (auto* target = dynamic_cast<RenderTexture*>(&texture)) {
        // New memory holds anything.
        GlTarget before = this->target;
        Rect viewportBefore = viewport;
        SetTarget(TargetOf(target, nullptr), {});
        Clear({});
        SetTarget(before, viewportBefore);
    }
    GenerateMips(texture);
    return true;
}

void GlDevice::Upload(const GpuName& texture, int face, const Image& image, Rect part) {
    const Storage& storage = pictures[int(image.Format())];
    int x = int(part.x), y = int(part.y), width = int(part.width), height = int(part.height);
    int pixelSize = BytesPerPixel(image.Format());
    if (texture.isCube) {
        // Cubemaps alone begin at the top.
        Image turned(width, height, image.Format());
        std::size_t stride = std::size_t(width) * pixelSize;
        for (int row = 0; row < height; row++)
            std::copy_n(&image.Bytes()[row * stride], stride, &turned.Bytes()[(height - 1 - row) * stride]);
        Edit(GL_TEXTURE_CUBE_MAP, texture.name);
        glTexSubImage2D(GL_TEXTURE_CUBE_MAP_POSITIVE_X + face, 0, 0, 0, width, height, storage.format,
                        storage.type, turned.Bytes().data());
        return;
    }
    Edit(GL_TEXTURE_2D, texture.name);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, image.Width());
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, storage.format, storage.type,
                    &image.Bytes()[(std::size_t(y) * image.Width() + x) * pixelSize]);
    glPixelStorei(GL_UNPACK_ROW_LENGTH, 0);
}

void GlDevice::GenerateMips(Texture& texture) {
    if (texture.MipCount() == 1) return;
    GLenum kind = texture.gpu.isCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
    Edit(kind, NameOf(texture));
    glGenerateMipmap(kind);
}

void GlDevice::SetSampling(Texture& texture) {
    if (texture.gpu.run != run) return;  // It will be asked when it is made.
    constexpr GLint wraps[] = {GL_REPEAT, GL_CLAMP_TO_EDGE, GL_MIRRORED_REPEAT};
    GLenum kind = texture.gpu.isCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
    Edit(kind, texture.gpu.name);
    FilterMode filter = texture.filter;
    if (auto* target = dynamic_cast<RenderTexture*>(&texture)) {
        bool isLong = target->Format() >= RenderFormat::RFloat;
        bool isExact = target->Format() == RenderFormat::Depth;
        if (isExact || (isLong && !hasFloatFilter)) filter = FilterMode::Point;
    }
    GLint smaller = filter == FilterMode::Point ? GL_NEAREST : GL_LINEAR;
    if (texture.MipCount() > 1)
        smaller = filter == FilterMode::Point      ? GL_NEAREST_MIPMAP_NEAREST
                  : filter == FilterMode::Bilinear ? GL_LINEAR_MIPMAP_NEAREST
                                                   : GL_LINEAR_MIPMAP_LINEAR;
    glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, smaller);
    glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, filter == FilterMode::Point ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(kind, GL_TEXTURE_WRAP_S, wraps[int(texture.wrap)]);
    glTexParameteri(kind, GL_TEXTURE_WRAP_T, wraps[int(texture.wrap)]);
}

void GlDevice::Delete(GpuName& texture) {
    if (texture.run != run || !texture.name) return;
    // OpenGL forgets the texture wherever it is bound, and may give its name to the next.
    std::erase_if(framebuffers, [&](const Framebuffer& entry) {
        if (entry.color != texture.name && entry.depth != texture.name) return false;
        if (framebuffer == entry.name) UseFramebuffer(0);
        if (target.framebuffer == entry.name) target = {};
        glDeleteFramebuffers(1, &entry.name);
        return true;
    });
    for (TextureUnit& unit : units)
        if (unit.texture == texture.name) unit.texture = 0;
    glDeleteTextures(1, &texture.name);
    textureVersion++;
    texture = {};
}

void GlDevice::Discard(RenderTexture& texture) {
    if (texture.gpu.run != run) return;
    bool isDepth = texture.Format() == RenderFormat::Depth;
    // A depth that was drawn into just now is given up there: then phones do not even write it to memory.
    bool isInUse = isDepth && std::ranges::any_of(framebuffers, [&](const Framebuffer& entry) {
                       return entry.name == framebuffer && entry.depth == texture.gpu.name;
                   });
    if (!isInUse) UseFramebuffer(TargetOf(&texture, nullptr).framebuffer);
    constexpr GLenum everything[] = {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
    glInvalidateFramebuffer(GL_FRAMEBUFFER, isDepth ? 2 : 3, everything);
    if (!isChecked || !isDepth) return;
    // Drivers that keep it would hide who still reads it.
    GlTarget before = std::exchange(target, {framebuffer, texture.Width(), texture.Height()});
    Clear({.color = false, .depthValue = 0});
    target = before;
}

void GlDevice::Exchange(RenderTexture& a, RenderTexture& b) {
    Prepare(a);
    Prepare(b);
    std::swap(a.gpu, b.gpu);
    textureVersion++;
    SetSampling(a);
    SetSampling(b);
}

unsigned GlDevice::NameOf(Texture& texture) {
    Prepare(texture);
    return texture.gpu.name;
}

void GlDevice::Edit(unsigned kind, unsigned texture) {
    // What changes a texture goes to the active unit.
    if (activeUnit != unitCount - 1) glActiveTexture(GL_TEXTURE0 + unitCount - 1);
    activeUnit = unitCount - 1;
    Bind(unitCount - 1, kind, texture, 0);
}

void GlDevice::Bind(int unit, unsigned kind, unsigned texture, unsigned sampler) {
    TextureUnit& present = units[unit];
    if (present.texture != texture) {
        if (activeUnit != unit) glActiveTexture(GL_TEXTURE0 + unit);
        activeUnit = unit;
        glBindTexture(kind, texture);
        present.texture = texture;
    }
    if (present.sampler != sampler) glBindSampler(unit, sampler);
    present.sampler = sampler;
}

unsigned GlDevice::FramebufferFor(unsigned color, bool isCube, int element, int level, unsigned depth,
                                  bool hasStencil) {
    for (const Framebuffer& entry : framebuffers)
        if (entry.color == color && entry.depth == depth && entry.element == element && entry.level == level)
            return entry.name;
    Framebuffer made{0, color, depth, element, level};
    glGenFramebuffers(1, &made.name);
    UseFramebuffer(made.name);
    GLenum kind = isCube ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + element : GL_TEXTURE_2D;
    if (color) glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, kind, color, level);
    GLenum depthKind = hasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT;
    if (depth) glFramebufferTexture2D(GL_FRAMEBUFFER, depthKind, GL_TEXTURE_2D, depth, color ? 0 : level);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Log::Error("The device cannot draw into this pair of colour and depth textures.");
    framebuffers.push_back(made);
    return made.name;
}

void GlDevice::UseFramebuffer(unsigned name) {
    if (framebuffer == name) return;
    glBindFramebuffer(GL_FRAMEBUFFER, name);
    framebuffer = name;
}

GlTarget GlDevice::TargetOf(RenderTexture* color, RenderTexture* depth) {
    RenderTexture* size = color ? color : depth;
    if (!size) return {};
    if (color && color->Format() == RenderFormat::Depth) {
        if (!depth) depth = color;
        color = nullptr;
    }
    if (!depth) depth = color;
    depth = depth->Depth().Get();
    unsigned colorName = color ? NameOf(*color) : 0, depthName = depth ? NameOf(*depth) : 0;
    bool hasStencil = depth && depth->Description().depthBits > 16;
    return {FramebufferFor(colorName, false, 0, 0, depthName, hasStencil), size->Width(), size->Height()};
}

GlTarget GlDevice::LevelOf(Texture& texture, int element, int level) {
    auto* target = dynamic_cast<RenderTexture*>(&texture);
    int width = std::max(texture.Width() >> level, 1), height = std::max(texture.Height() >> level, 1);
    unsigned name = NameOf(texture);
    if (target && target->Format() == RenderFormat::Depth)
        return {FramebufferFor(0, false, 0, level, name, target->Description().depthBits > 16), width,
                height};
    return {FramebufferFor(name, texture.gpu.isCube, element, level, 0, false), width, height};
}

void GlDevice::Copy(const GlTarget& from, const GlTarget& to, CopyKind kind, bool isTurned) {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to.framebuffer);
    bool isSameSize = from.width == to.width && from.height == to.height;
    glBlitFramebuffer(0, 0, from.width, from.height, 0, isTurned ? to.height : 0, to.width,
                      isTurned ? 0 : to.height,
                      kind == CopyKind::Depth ? GL_DEPTH_BUFFER_BIT : GL_COLOR_BUFFER_BIT,
                      isSameSize || kind != CopyKind::Smooth ? GL_NEAREST : GL_LINEAR);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
}

void GlDevice::Read(RenderTexture& texture, int x, int y, Image& image) {
    UseFramebuffer(LevelOf(texture, 0, 0).framebuffer);
    glReadPixels(x, y, image.Width(), image.Height(), GL_RGBA, GL_UNSIGNED_BYTE, image.Bytes().data());
}

void GlDevice::Read(RenderTexture& texture, std::vector<Color>& colors) {
    UseFramebuffer(LevelOf(texture, 0, 0).framebuffer);
    glReadPixels(0, 0, texture.Width(), texture.Height(), GL_RGBA, GL_FLOAT, colors.data());
}

void GlDevice::Show(const GlTarget& frame) {
    GlTarget window{0, context->Width(), context->Height()};
    Copy(frame, window);
    context->Show();
}

unsigned GlDevice::MarkTime() {
    if (!hasTimers) return 0;
    unsigned mark = 0;
    if (freeTimers.empty()) {
        glGenQueriesEXT(1, &mark);
    } else {
        mark = freeTimers.back();
        freeTimers.pop_back();
    }
    glQueryCounterEXT(mark, GL_TIMESTAMP_EXT);
    return mark;
}

bool GlDevice::TryReadTime(unsigned begin, unsigned end, double& milliseconds) {
    GLuint isReady = 0;
    glGetQueryObjectuivEXT(end, GL_QUERY_RESULT_AVAILABLE_EXT, &isReady);
    if (!isReady) return false;
    GLuint64 first = 0, second = 0;
    glGetQueryObjectui64vEXT(begin, GL_QUERY_RESULT_EXT, &first);
    glGetQueryObjectui64vEXT(end, GL_QUERY_RESULT_EXT, &second);
    milliseconds = double(second - first) / 1e6;
    freeTimers.push_back(begin);
    freeTimers.push_back(end);
    return true;
}

}  // namespace Engine::Detail
