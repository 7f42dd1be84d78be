/*
 * Runs drawing commands and keeps what surrounds them, such as targets, view and globals, in the
 * one GraphicsState. A buffer and a single blit or clear go through the same CommandRunner type,
 * made anew for each call. GraphicsScope copies state out and puts it back through the setters
 * here. KeptObjects form a linked list, through which Reset drops their references in one pass.
 */
#include "engine/graphics/Graphics.h"

#include "engine/graphics/Kept.h"
#include "engine/graphics/detail/CommandRunner.h"

namespace Engine {

using Detail::GraphicsState;

void Graphics::Execute(const CommandBuffer& commands) {
    const auto& executed = GraphicsState::Get().executed;
    if (executed.HasSubscribers()) executed.Push(&commands);
    // One runner serves the whole buffer, so what a command leaves in it is there for the next.
    Detail::CommandRunner runner;
    for (const Command& command : commands.List()) std::visit(runner, command);
}

Observable<const CommandBuffer*> Graphics::OnExecute() { return GraphicsState::Get().executed; }

void Graphics::Blit(const TargetId& source, const TargetId& target, const Ref<Material>& material, int pass) {
    Detail::CommandRunner()(Commands::Blit{source, target, material, pass});
}

void Graphics::Clear(const ClearOptions& options) { Detail::CommandRunner()(Commands::Clear{options}); }

void Graphics::Exchange(const Ref<RenderTexture>& a, const Ref<RenderTexture>& b) {
    if (auto* device = Detail::GlDevice::TryGet()) device->Exchange(*a, *b);
}

PropertyBlock& Graphics::Globals() { return GraphicsState::Get().globals; }

void Graphics::SetRenderTarget(const Ref<RenderTexture>& color, const Ref<RenderTexture>& depth) {
    GraphicsState::Get().activeColor = color;
    GraphicsState::Get().activeDepth = depth;
}

void Graphics::SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection) {
    GraphicsState::Get().view = Detail::MakeView(view, projection);
}

void Graphics::SetCameraTargets(const Ref<RenderTexture>& color, const Ref<RenderTexture>& depth) {
    GraphicsState::Get().cameraColor = color;
    GraphicsState::Get().cameraDepth = depth;
    Globals().SetTexture("_CameraDepth", depth);
}

Image Graphics::ReadFrame() {
    GraphicsState& state = GraphicsState::Get();
    // Made before the device is asked for, so without one the caller still gets a picture of the
    // right size, transparent black.
    Image image(state.Frame()->Width(), state.Frame()->Height());
    if (auto* device = Detail::GlDevice::TryGet()) device->Read(*state.Frame(), 0, 0, image);
    return image;
}

void Graphics::Reset() {
    KeptObject::ForgetAll();
    GraphicsState::Get().Reset();
}

// Set before any constructor runs, so static Kept variables in other files can link themselves in
// whatever their order.
static KeptObject* firstKept = nullptr;

KeptObject::KeptObject() : next(std::exchange(firstKept, this)) {
    if (next) next->previous = this;
}

KeptObject::~KeptObject() {
    (previous ? previous->next : firstKept) = next;
    if (next) next->previous = previous;
}

void KeptObject::ForgetAll() {
    // Only the references go. The entries stay linked, so Require can make each object again.
    for (KeptObject* each = firstKept; each; each = each->next) each->object = nullptr;
}

GraphicsScope::GraphicsScope() {
    const GraphicsState& state = GraphicsState::Get();
    activeColor = state.activeColor;
    activeDepth = state.activeDepth;
    cameraColor = state.cameraColor;
    cameraDepth = state.cameraDepth;
    view = state.view.view;
    projection = state.view.projection;
}

GraphicsScope::~GraphicsScope() {
    Graphics::SetRenderTarget(activeColor, activeDepth);
    // This also writes `_CameraDepth` again; other globals changed in the meantime stay changed.
    Graphics::SetCameraTargets(cameraColor, cameraDepth);
    Graphics::SetViewProjection(view, projection);
}

}  // namespace Engine
