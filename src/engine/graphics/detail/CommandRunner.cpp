/*
 * Carries out recorded commands, with one operator() for each kind. SetTarget only notes the
 * targets and the whole viewport; UseTarget binds them on the device just before a draw or clear.
 * Names are looked up when a command runs, not when it is recorded. Without a device, names and
 * globals are still kept, while drawing, clearing and copying are left out.
 */
#include "engine/graphics/detail/CommandRunner.h"

#include "engine/graphics/detail/SampleTimer.h"

namespace Engine::Detail {
namespace {

/// Something was there when the command was recorded, and is gone now.
template <class T>
bool IsGone(const Ref<T>& object) {
    // A Ref that was never given an object has Id 0, so a command recorded without a material is
    // not mistaken for one whose material has ended.
    return object == nullptr && object.Id() != 0;
}

/// 0 for colours.
int DepthBits(const Texture& texture) {
    // A texture that is no RenderTexture makes the cast null and counts as colour.
    auto* target = dynamic_cast<const RenderTexture*>(&texture);
    return target && target->Format() == RenderFormat::Depth ? target->Description().depthBits : 0;
}

GlDevice::CopyKind CopyKindOf(const Texture& source) {
    using enum GlDevice::CopyKind;
    return DepthBits(source) ? Depth : source.Filter() == FilterMode::Point ? Exact : Smooth;
}

}  // namespace

CommandRunner::CommandRunner() : state(GraphicsState::Get()), device(GlDevice::TryGet()), view(state.view) {
    // The active depth is taken only together with an active colour, never beside what
    // ActiveOrFrame gives in its place.
    SetTarget(state.ActiveOrFrame(), state.activeColor ? state.activeDepth : nullptr);
}

// `isTarget` matters for the frame buffer alone: drawing goes into the frame itself, reading takes
// the turned one. Null means that nothing was found, and callers must expect it.
Ref<Texture> CommandRunner::Find(const TargetId& id, bool isTarget) const {
    switch (id.GetKind()) {
        case TargetId::Kind::None:
            return nullptr;
        case TargetId::Kind::Texture:
            return id.GetTexture();
        case TargetId::Kind::Property: {
            // A temporary hides a global of the same name until it is released.
            Ref<Texture> temporary = state.temporaries.GetTexture(id.Id());
            return temporary ? temporary : state.globals.GetTexture(id.Id());
        }
        case TargetId::Kind::FrameBuffer:
            return isTarget ? state.Frame() : state.TurnedFrame();
        case TargetId::Kind::CameraColor:
            return state.cameraColor ? state.cameraColor : state.ActiveOrFrame();
        case TargetId::Kind::CameraDepth:
            return state.cameraDepth   ? state.cameraDepth
                   : state.activeDepth ? state.activeDepth
                                       : state.ActiveOrFrame();
    }
    return nullptr;
}

// Null also for a texture that cannot be drawn into, such as a Texture2D.
Ref<RenderTexture> CommandRunner::FindTarget(const TargetId& id) const {
    return dynamic_cast<RenderTexture*>(Find(id, true).Get());
}

void CommandRunner::SetTarget(const Ref<RenderTexture>& newColor, const Ref<RenderTexture>& newDepth) {
    color = newColor;
    depth = newDepth;
    // The colour gives the size, or the depth where it stands alone. With neither, the old
    // viewport stays, but UseTarget then refuses to draw.
    const Ref<RenderTexture>& size = color ? color : depth;
    if (size) viewport = {0, 0, float(size->Width()), float(size->Height())};
    isTargetInUse = false;
}

// Binds once for a row of draws. Whatever changes the targets, the viewport or the device's
// binding must clear `isTargetInUse`, or the next draw goes to the wrong place.
bool CommandRunner::UseTarget() {
    if (!device || (!color && !depth)) return false;
    if (!isTargetInUse) device->SetTarget(device->TargetOf(color.Get(), depth.Get()), viewport);
    isTargetInUse = true;
    return true;
}

// Place 0 is left for the values of a single draw, which DrawMesh and DrawRenderer fill in. The
// draw holds bare pointers, so the material must outlive it.
GlDraw CommandRunner::DrawWith(const Ref<Material>& material, int pass) const {
    GlDraw draw;
    draw.material = material.Get();
    draw.pass = pass;
    draw.values[1] = draw.material ? &draw.material->Values() : nullptr;
    draw.values[2] = &state.temporaries;
    draw.values[3] = &state.globals;
    return draw;
}

// Only draws that the device carried out are counted. A part of a mesh with a count of 36 adds 12
// triangles; a draw without a mesh adds 2.
void CommandRunner::Draw(const GlDraw& draw) {
    if (!UseTarget() || !device->Draw(draw, view)) return;
    state.figures.draws++;
    state.figures.triangles += draw.mesh ? draw.mesh->GetSubMesh(draw.subMesh).count / 3 : 2;
}

// An earlier temporary of this name is given back first; overwriting it would lose the only way to
// release it by name.
void CommandRunner::operator()(const Commands::GetTemporary& command) {
    (*this)(Commands::ReleaseTemporary{command.id});
    Ref<RenderTexture> texture = RenderTexture::GetTemporary(command.description);
    texture->SetFilter(command.filter);
    state.temporaries.SetTexture(command.id, texture);
}

void CommandRunner::operator()(const Commands::ReleaseTemporary& command) {
    // This Ref keeps the texture alive after Unset, until it has been handed back.
    Ref<Texture> texture = state.temporaries.GetTexture(command.id);
    state.temporaries.Unset(command.id);
    RenderTexture::ReleaseTemporary(static_cast<RenderTexture*>(texture.Get()));
}

void CommandRunner::operator()(const Commands::SetRenderTarget& command) {
    Ref<RenderTexture> newColor = FindTarget(command.color), newDepth = FindTarget(command.depth);
    // Without one of two that were asked for, drawing into the other would be wrong.
    if ((!newColor && !command.color.IsNone()) || (!newDepth && !command.depth.IsNone()))
        newColor = newDepth = nullptr;
    // After a failed lookup both are null, and draws and clears are skipped until a command sets
    // another target.
    SetTarget(newColor, newDepth);
}

void CommandRunner::operator()(const Commands::SetViewport& command) {
    // Holds until the next SetTarget, which goes back to the whole target.
    viewport = command.area;
    isTargetInUse = false;
}

void CommandRunner::operator()(const Commands::SetViewProjection& command) {
    view = MakeView(command.view, command.projection);
}

void CommandRunner::operator()(const Commands::Clear& command) {
    if (UseTarget()) device->Clear(command.options);
}

void CommandRunner::operator()(const Commands::Blit& command) {
    Ref<RenderTexture> target = FindTarget(command.target);
    Ref<Texture> source = Find(command.source, false);
    // A source that was asked for but not found becomes white, so the blit still takes place. A
    // source of None stays null, which is allowed only with a material.
    if (!source && !command.source.IsNone()) source = Texture::White();
    if (!target || IsGone(command.material) || (!command.material && !source)) return;

    // A blit leaves the runner's targets and viewport as they were. The viewport is put back last,
    // because SetTarget resets it.
    Ref<RenderTexture> colorBefore = color, depthBefore = depth;
    Rect viewportBefore = viewport;
    SetTarget(target, nullptr);
    // Two colour textures both have 0 depth bits and may be copied; two depth textures only with
    // equal bits. Without a material the source cannot be null here, because of the check above.
    if (!command.material && device && DepthBits(*source) == DepthBits(*target)) {
        // The driver's own copy is many times as fast as drawing. It converts colours, but not depths.
        device->Copy(device->LevelOf(*source, 0, 0), device->LevelOf(*target, 0, 0), CopyKindOf(*source));
    } else {
        // Without the depth beside the colour, so that the material can read it.
        if (device) device->SetTarget(device->LevelOf(*target, 0, 0), viewport);
        // Set by hand, so that UseTarget inside Draw does not replace the binding just made.
        isTargetInUse = device;
        // Without a material the pass is 1 for a depth target and 0 for a colour one.
        GlDraw draw = DrawWith(command.material, command.material ? command.pass : DepthBits(*target) > 0);
        draw.source = source.Get();
        Draw(draw);
    }
    SetTarget(colorBefore, depthBefore);
    viewport = viewportBefore;
}

void CommandRunner::operator()(const Commands::Fill& command) {
    // There is neither mesh nor source here. A material that has ended is null too, so nothing is
    // drawn with it.
    if (command.material) Draw(DrawWith(command.material, command.pass));
}

void CommandRunner::operator()(const Commands::DrawMesh& command) {
    // A missing material is let through and reaches the device as null; only one that has ended
    // cancels the draw.
    if (!command.mesh || IsGone(command.material)) return;
    GlDraw draw = DrawWith(command.material, command.pass);
    draw.mesh = command.mesh.Get();
    draw.subMesh = command.subMesh;
    draw.matrix = &command.matrix;
    draw.values[0] = command.properties.get();
    Draw(draw);
}

// Mesh, place and values are asked of the renderer now, so the draw shows its present state, not
// that of the recording. `mesh` and `matrix` must stay locals until Draw returns, because the draw
// only points to them.
void CommandRunner::operator()(const Commands::DrawRenderer& command) {
    Drawable* renderer = command.renderer.Get();
    Ref<Mesh> mesh = renderer ? renderer->DrawnMesh() : nullptr;
    if (!mesh || IsGone(command.material)) return;
    Matrix4x4 matrix = renderer->DrawnAt();
    GlDraw draw = DrawWith(command.material, command.pass);
    draw.mesh = mesh.Get();
    draw.subMesh = command.subMesh;
    draw.matrix = &matrix;
    draw.values[0] = renderer->DrawnWith();
    Draw(draw);
}

// A texture is looked up at once, and the global keeps what was found, not the name. If nothing is
// found, the global is set to null.
void CommandRunner::operator()(const Commands::SetGlobal& command) {
    if (auto* number = std::get_if<float>(&command.value))
        state.globals.SetFloat(command.id, *number);
    else if (auto* vector = std::get_if<Vector4>(&command.value))
        state.globals.SetVector(command.id, *vector);
    else if (auto* matrix = std::get_if<Matrix4x4>(&command.value))
        state.globals.SetMatrix(command.id, *matrix);
    else
        state.globals.SetTexture(command.id, Find(std::get<TargetId>(command.value), false));
}

void CommandRunner::operator()(const Commands::GenerateMips& command) {
    Ref<Texture> texture = Find(command.target, true);
    if (device && texture) device->GenerateMips(*texture);
}

void CommandRunner::operator()(const Commands::CopyTexture& command) {
    Ref<Texture> source = Find(command.source, false), target = Find(command.target, true);
    if (!device || !source || !target) return;
    device->Copy(device->LevelOf(*source, command.sourceElement, command.sourceMip),
                 device->LevelOf(*target, command.targetElement, command.targetMip), CopyKindOf(*source));
    // The copy goes past UseTarget, so the next draw has to bind its target again.
    isTargetInUse = false;
}

void CommandRunner::operator()(const Commands::BeginSample& command) { SampleTimer::Get().Begin(command.id); }
// End carries no id, so the order of the commands alone decides which sample it closes.
void CommandRunner::operator()(const Commands::EndSample&) { SampleTimer::Get().End(); }

}  // namespace Engine::Detail
