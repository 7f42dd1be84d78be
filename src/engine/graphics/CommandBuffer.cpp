/*
 * Writes drawing operations down as a list of commands, one appended per call, and draws nothing
 * itself. A texture that is named as a place to draw into is checked while recording, so the
 * mistake surfaces at the faulty call; other arguments are stored as given. The order of the calls
 * is the order of the list, on which targets, global values and samples depend.
 */
#include "engine/graphics/CommandBuffer.h"

#include "engine/base/Errors.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"

namespace Engine {
namespace {

/// A texture that is no target is the caller's mistake.
const TargetId& CheckTarget(const TargetId& target, const char* function) {
    // A target without a texture object passes. The same reference comes back, so the check can
    // stand inside the command's braces.
    if (target.GetTexture() && !dynamic_cast<RenderTexture*>(target.GetTexture().Get()))
        throw ArgumentError(std::string("CommandBuffer.") + function + ": \"" + target.GetTexture()->Name() +
                            "\" cannot be drawn into");
    return target;
}

}  // namespace

// Only the wish is noted; no texture is made while recording.
void CommandBuffer::GetTemporary(PropertyId id, const RenderTextureDescription& description,
                                 FilterMode filter) {
    list.push_back(Commands::GetTemporary{id, description, filter});
}
void CommandBuffer::ReleaseTemporary(PropertyId id) { list.push_back(Commands::ReleaseTemporary{id}); }

void CommandBuffer::SetRenderTarget(const TargetId& color, const TargetId& depth) {
    // Both checks run before the command is appended, so an exception leaves the list as it was.
    // An omitted depth has no texture and passes.
    list.push_back(Commands::SetRenderTarget{CheckTarget(color, "SetRenderTarget"),
                                             CheckTarget(depth, "SetRenderTarget")});
}
void CommandBuffer::SetViewport(Rect area) { list.push_back(Commands::SetViewport{area}); }
void CommandBuffer::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    list.push_back(Commands::SetViewProjection{view, projection});
}
void CommandBuffer::ClearRenderTarget(const ClearOptions& options) {
    list.push_back(Commands::Clear{options});
}

void CommandBuffer::Blit(const TargetId& source, const TargetId& target, const Ref<Material>& material,
                         int pass) {
    // Only the target is checked, since the source is read and may be an ordinary texture.
    list.push_back(Commands::Blit{source, CheckTarget(target, "Blit"), material, pass});
}
void CommandBuffer::Fill(const Ref<Material>& material, int pass) {
    list.push_back(Commands::Fill{material, pass});
}
void CommandBuffer::DrawMesh(const Ref<Mesh>& mesh, const Matrix4x4& matrix, const Ref<Material>& material,
                             int subMesh, int pass, std::shared_ptr<const PropertyBlock> properties) {
    // The command shares ownership of the property block and does not copy its values, so the
    // block lives at least as long as the command.
    list.push_back(Commands::DrawMesh{mesh, matrix, material, subMesh, pass, std::move(properties)});
}
void CommandBuffer::DrawRenderer(const Ref<Drawable>& renderer, const Ref<Material>& material, int subMesh,
                                 int pass) {
    // Keeps the renderer and not its mesh or matrix, so a renderer that moves after recording is
    // drawn at its new place.
    list.push_back(Commands::DrawRenderer{renderer, material, subMesh, pass});
}

// The four setters share one command; the type of the value picks the alternative in its variant.
void CommandBuffer::SetGlobalFloat(PropertyId id, float value) {
    list.push_back(Commands::SetGlobal{id, value});
}
void CommandBuffer::SetGlobalVector(PropertyId id, Vector4 value) {
    list.push_back(Commands::SetGlobal{id, value});
}
void CommandBuffer::SetGlobalMatrix(PropertyId id, const Matrix4x4& value) {
    list.push_back(Commands::SetGlobal{id, value});
}
void CommandBuffer::SetGlobalTexture(PropertyId id, const TargetId& value) {
    // Shaders only read this texture, so it need not be a render target.
    list.push_back(Commands::SetGlobal{id, value});
}

void CommandBuffer::GenerateMips(const TargetId& target) { list.push_back(Commands::GenerateMips{target}); }
void CommandBuffer::CopyTexture(const TargetId& source, int sourceElement, int sourceMip,
                                const TargetId& target, int targetElement, int targetMip) {
    // Elements, levels and sizes are not compared while recording.
    list.push_back(Commands::CopyTexture{source, sourceElement, sourceMip, target, targetElement, targetMip});
}

void CommandBuffer::BeginSample(PropertyId sampleName) { list.push_back(Commands::BeginSample{sampleName}); }
// Carries no name: which sample ends here follows from the order of the commands alone.
void CommandBuffer::EndSample() { list.push_back(Commands::EndSample{}); }

}  // namespace Engine
