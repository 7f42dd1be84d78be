#include <epoxy/gl.h>

#include "engine/base/Log.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/detail/GlDevice.h"
#include "engine/graphics/detail/VertexNumbers.h"

namespace Engine::Detail {
namespace {

// By Comparison, DepthTest and Stencil::Operation.
constexpr GLenum comparisons[] = {GL_ALWAYS, GL_NEVER,    GL_LESS,   GL_LEQUAL,
                                  GL_EQUAL,  GL_NOTEQUAL, GL_GEQUAL, GL_GREATER};
constexpr GLenum depthTests[] = {GL_LESS, GL_LEQUAL, GL_EQUAL, GL_GREATER, GL_ALWAYS, GL_ALWAYS};
constexpr GLenum stencilOperations[] = {GL_KEEP, GL_ZERO, GL_REPLACE, GL_INCR, GL_DECR, GL_INVERT};

struct Blending {
    GLenum equation, source, target, alphaSource;
};
// By Blend. Alpha is covered, not blended, so that a picture with its own alpha comes out right.
constexpr Blending blendings[] = {{GL_FUNC_ADD, GL_ONE, GL_ZERO, GL_ONE},
                                  {GL_FUNC_ADD, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE},
                                  {GL_FUNC_ADD, GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ONE},
                                  {GL_FUNC_ADD, GL_ONE, GL_ONE, GL_ONE},
                                  {GL_FUNC_REVERSE_SUBTRACT, GL_ONE, GL_ONE, GL_ONE},
                                  {GL_FUNC_ADD, GL_DST_COLOR, GL_ZERO, GL_DST_ALPHA},
                                  {GL_MAX, GL_ONE, GL_ONE, GL_ONE},
                                  {GL_FUNC_ADD, GL_ZERO, GL_ONE, GL_ZERO},
                                  {GL_FUNC_ADD, GL_ZERO, GL_ZERO, GL_ZERO}};

struct AttributeFormat {
    GLenum type;
    GLboolean isNormalized;
};
// By VertexFormat.
constexpr AttributeFormat attributeFormats[] = {{GL_FLOAT, GL_FALSE},
                                                {GL_HALF_FLOAT, GL_FALSE},
                                                {GL_UNSIGNED_BYTE, GL_TRUE},
                                                {GL_BYTE, GL_TRUE},
                                                {GL_UNSIGNED_SHORT, GL_TRUE},
                                                {GL_SHORT, GL_TRUE},
                                                {GL_UNSIGNED_BYTE, GL_FALSE},
                                                {GL_BYTE, GL_FALSE},
                                                {GL_UNSIGNED_SHORT, GL_FALSE},
                                                {GL_SHORT, GL_FALSE},
                                                {GL_UNSIGNED_INT, GL_FALSE},
                                                {GL_INT, GL_FALSE},
                                                {GL_INT_2_10_10_10_REV, GL_TRUE}};

void Switch(GLenum capability, bool isOn) { (isOn ? glEnable : glDisable)(capability); }

}  // namespace

void GlDevice::SetTarget(const GlTarget& newTarget, Rect newViewport) {
    target = newTarget;
    if (viewport == newViewport) return;
    viewport = newViewport;
    glViewport(int(viewport.x), int(viewport.y), int(viewport.width), int(viewport.height));
}

void GlDevice::Clear(const ClearOptions& options) {
    UseFramebuffer(target.framebuffer);
    SetState({}, {}, true);  // Masks limit what is cleared.
    glClearColor(options.background.r, options.background.g, options.background.b, options.background.a);
    glClearDepthf(options.depthValue);
    glClearStencil(options.stencil);
    bool isWhole = options.area == Rect();
    if (!isWhole) {
        Switch(GL_SCISSOR_TEST, true);
        glScissor(int(options.area.x), int(options.area.y), int(options.area.width),
                  int(options.area.height));
    }
    glClear((options.color ? GL_COLOR_BUFFER_BIT : 0) |
            (options.depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
    if (!isWhole) Switch(GL_SCISSOR_TEST, false);
}

GlDevice::Choice GlDevice::Choose(const GlDraw& draw) {
    bool fillsScreen = draw.mesh == nullptr;
    if (!draw.material && fillsScreen)
        return {copyShader->passes[draw.pass], copyShader->file.passes[draw.pass].state};
    const Shader* shader = draw.material ? draw.material->GetShader().Get() : nullptr;
    if (shader) {
        const ShaderFile& file = shader->program->file;
        if (!file.simpler.empty() && draw.values[3]->GetFloat(file.needed) == 0)
            shader = Shader::TryFind(file.simpler).Get();
    }
    if (shader) {
        ShaderProgram& program = *shader->program;
        bool hasPass = draw.pass >= 0 && draw.pass < int(program.file.passes.size());
        if (hasPass && Compile(program))
            return {program.passes[draw.pass], program.file.passes[draw.pass].state};
        if (!hasPass && !program.isBroken && !program.hasComplained) {
            Log::Error("The shader " + program.file.name + " has no pass " + std::to_string(draw.pass) + ".");
            program.hasComplained = true;
        }
        if (hasPass) fillsScreen |= program.file.passes[draw.pass].fillsScreen;
    }
    return {brokenShader->passes[fillsScreen], brokenShader->file.passes[fillsScreen].state};
}

bool GlDevice::Draw(const GlDraw& draw, const GlView& view) {
    auto [program, state] = Choose(draw);
    // First whatever may still have to be uploaded, for that changes the state. A mesh that cannot be drawn
    // leaves the program as it is.
    if (draw.mesh) {
        if (!UseMesh(*draw.mesh, draw.subMesh)) return false;
    } else if (vertexArray != screenArray) {
        glBindVertexArray(screenArray);
        vertexArray = screenArray;
    }
    GlProgram::Versions versions;
    for (int i = 0; i < 4; i++) versions.blocks[i] = draw.values[i] ? draw.values[i]->Version() : 0;
    versions.source = draw.source;
    versions.textures = textureVersion;
    bool isNew = program.values != versions;
    if (isNew) FindTextures(program, draw);

    UseFramebuffer(target.framebuffer);
    if (usedProgram != program.name) glUseProgram(program.name);
    usedProgram = program.name;
    if (draw.material)
        SetState(state, draw.material->GetStencil(), draw.material->WritesColor());
    else
        SetState(state, {}, true);
    for (int unit = 0; const GlProgram::Sampler& sampler : program.samplers)
        Bind(unit++, sampler.type == GL_SAMPLER_CUBE ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D, sampler.texture,
             sampler.sampler);
    if (isNew) SetValues(program, draw);
    program.values = versions;
    SetView(program, view);

    if (!draw.mesh) {
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        return true;
    }
    if (int location = program.builtIns[GlProgram::ObjectToWorld]; location >= 0)
        glUniformMatrix4fv(location, 1, GL_FALSE, draw.matrix->Data());
    const SubMesh& part = draw.mesh->GetSubMesh(draw.subMesh);
    bool isShort = draw.mesh->GetIndexFormat() == IndexFormat::UInt16;
    glDrawElements(part.topology == Topology::Lines ? GL_LINES : GL_TRIANGLES, part.count,
                   isShort ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(std::size_t(part.start) * (isShort ? 2 : 4)));
    return true;
}

void GlDevice::SetState(const PassState& newState, const Stencil& newStencil, bool newWritesColor) {
    if (!(newState == passState)) {
        if (newState.cull != passState.cull) {
            Switch(GL_CULL_FACE, newState.cull != Cull::Off);
            glCullFace(newState.cull == Cull::Front ? GL_FRONT : GL_BACK);
        }
        if (newState.depthTest != passState.depthTest) {
            Switch(GL_DEPTH_TEST, newState.depthTest != DepthTest::Off);
            glDepthFunc(depthTests[int(newState.depthTest)]);
        }
        if (newState.writesDepth != passState.writesDepth) glDepthMask(newState.writesDepth);
        if (newState.blend != passState.blend || newState.alphaBlend != passState.alphaBlend) {
            const Blending &color = blendings[int(newState.blend)],
                           &alpha = blendings[int(newState.alphaBlend)];
            Switch(GL_BLEND, newState.blend != Blend::Off || newState.alphaBlend != Blend::Off);
            glBlendEquationSeparate(color.equation, alpha.equation);
            glBlendFuncSeparate(color.source, color.target, alpha.alphaSource, alpha.target);
        }
        if (newState.depthOffsetFactor != passState.depthOffsetFactor ||
            newState.depthOffsetUnits != passState.depthOffsetUnits) {
            Switch(GL_POLYGON_OFFSET_FILL, newState.depthOffsetFactor != 0 || newState.depthOffsetUnits != 0);
            glPolygonOffset(newState.depthOffsetFactor, newState.depthOffsetUnits);
        }
    }
    if (newState.channels != passState.channels || newWritesColor != writesColor) {
        int channels = newWritesColor ? newState.channels : 0;
        glColorMask(channels & 1, channels >> 1 & 1, channels >> 2 & 1, channels >> 3 & 1);
        writesColor = newWritesColor;
    }
    passState = newState;
    if (newStencil == stencil) return;
    stencil = newStencil;
    Switch(GL_STENCIL_TEST,
           stencil.comparison != Comparison::Always || stencil.operation != Stencil::Operation::Keep);
    glStencilFunc(comparisons[int(stencil.comparison)], stencil.reference, unsigned(stencil.readMask));
    GLenum operation = stencilOperations[int(stencil.operation)];
    glStencilOp(GL_KEEP, operation, operation);
    glStencilMask(unsigned(stencil.writeMask));
}

bool GlDevice::UseMesh(Mesh& mesh, int subMesh) {
    GpuMesh& gpu = mesh.gpu;
    if (gpu.vertexArray.run != run || gpu.isLayoutStale || gpu.areVerticesStale || gpu.areIndicesStale)
        UploadMesh(mesh);
    if (subMesh < 0 || subMesh >= mesh.SubMeshCount()) return false;
    const SubMesh& part = mesh.GetSubMesh(subMesh);
    if (part.count <= 0) return false;
    std::size_t indexSize = mesh.GetIndexFormat() == IndexFormat::UInt16 ? 2 : 4;
    bool isWhole = part.start >= 0 &&
                   std::size_t(part.start) + part.count <= mesh.IndexData().size() / indexSize &&
                   gpu.highestIndex < unsigned(mesh.VertexCount());
    if (!isWhole) {
        if (!gpu.hasComplained)
            Log::Error("The mesh \"" + mesh.Name() + "\" is not drawn: it has indices that lead nowhere.");
        gpu.hasComplained = true;
        return false;
    }
    if (vertexArray != gpu.vertexArray.name) glBindVertexArray(gpu.vertexArray.name);
    vertexArray = gpu.vertexArray.name;
    return true;
}

void GlDevice::UploadMesh(Mesh& mesh) {
    GpuMesh& gpu = mesh.gpu;
    if (gpu.vertexArray.run != run) {
        gpu = {};
        gpu.vertexArray.run = run;
        glGenVertexArrays(1, &gpu.vertexArray.name);
        glGenBuffers(vertexStreamCount, gpu.vertexBuffers);
        glGenBuffers(1, &gpu.indexBuffer);
    }
    glBindVertexArray(gpu.vertexArray.name);
    vertexArray = gpu.vertexArray.name;
    auto fill = [](GLenum kind, unsigned buffer, std::span<const std::byte> data, bool isFirst) {
        glBindBuffer(kind, buffer);
        // What changes once will change again.
        glBufferData(kind, GLsizeiptr(data.size()), data.data(), isFirst ? GL_STATIC_DRAW : GL_STREAM_DRAW);
    };
    if (gpu.areVerticesStale || gpu.isLayoutStale)
        for (int stream = 0; stream < vertexStreamCount; stream++)
            if (!mesh.VertexData(stream).empty())
                fill(GL_ARRAY_BUFFER, gpu.vertexBuffers[stream], mesh.VertexData(stream), gpu.isLayoutStale);
    if (gpu.isLayoutStale) {
        for (int attribute = 0; attribute < vertexAttributeCount; attribute++)
            glDisableVertexAttribArray(attribute);
        std::size_t offsets[vertexStreamCount] = {};
        for (const VertexElement& element : mesh.Layout()) {
            const AttributeFormat& format = attributeFormats[int(element.format)];
            glBindBuffer(GL_ARRAY_BUFFER, gpu.vertexBuffers[element.stream]);
            glEnableVertexAttribArray(unsigned(element.attribute));
            glVertexAttribPointer(unsigned(element.attribute), element.dimension, format.type,
                                  format.isNormalized, Stride(mesh.Layout(), element.stream),
                                  reinterpret_cast<const void*>(offsets[element.stream]));
            offsets[element.stream] += std::size_t(element.Size());
        }
    }
    if (gpu.areIndicesStale) {
        std::span<const std::byte> data = mesh.IndexData();
        fill(GL_ELEMENT_ARRAY_BUFFER, gpu.indexBuffer, data, gpu.isLayoutStale);
        auto highest = [&]<class Index>(Index) {
            const Index* indices = reinterpret_cast<const Index*>(data.data());
            Index result = 0;
            for (std::size_t i = 0; i < data.size() / sizeof(Index); i++)
                result = std::max(result, indices[i]);
            return unsigned(result);
        };
        bool isShort = mesh.GetIndexFormat() == IndexFormat::UInt16;
        gpu.highestIndex = isShort ? highest(std::uint16_t()) : highest(std::uint32_t());
    }
    gpu.isLayoutStale = gpu.areVerticesStale = gpu.areIndicesStale = gpu.hasComplained = false;
}

void GlDevice::Delete(GpuMesh& mesh) {
    if (mesh.vertexArray.run != run) return;
    if (vertexArray == mesh.vertexArray.name) glBindVertexArray(vertexArray = 0);
    glDeleteVertexArrays(1, &mesh.vertexArray.name);
    glDeleteBuffers(vertexStreamCount, mesh.vertexBuffers);
    glDeleteBuffers(1, &mesh.indexBuffer);
    mesh = {};
}

}  // namespace Engine::Detail
