/*
 * Hands descriptions of textures to the registered listeners, together with a command buffer for
 * their work. The overloads turn a texture or target into a Picture and end in the one that calls
 * the listeners. Callers without a command buffer get a pooled one, executed as soon as the
 * listeners have filled it. The check for listeners comes first, so that without them no picture
 * is built and no buffer rented.
 */
#include "zelk/rendering/targets/RenderTextureSnapshotEx.h"

#include "engine/graphics/Graphics.h"
#include "zelk/core/pools/CommandBufferPool.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {
namespace {

using Picture = RenderTextureSnapshotEx::Picture;

// Made on first use, so listeners can be added even while other static objects are being set up.
std::vector<RenderTextureSnapshotEx::Action>& Actions() {
    static std::vector<RenderTextureSnapshotEx::Action> actions;
    return actions;
}

Picture PictureOf(const Ref<Texture>& texture) {
    auto* target = dynamic_cast<RenderTexture*>(texture.Get());
    return {texture,
            texture->Name(),
            {texture->Width(), texture->Height()},
            target ? target->Format() : RenderFormat::Argb32};
}

// Built-in targets never get a description, so their size is given as 0 by 0.
Picture PictureOf(const RenderTarget& target) {
    return {target, target.Name(), target.Size(), target.Description().format};
}

void ShowNow(const Picture& picture) {
    auto commands = CommandBufferPool::Rent("Snapshot");
    RenderTextureSnapshotEx::Snapshot(picture, *commands);
    Graphics::Execute(*commands);
}

}  // namespace

void RenderTextureSnapshotEx::AddListener(Action listener) { Actions().push_back(std::move(listener)); }
void RenderTextureSnapshotEx::RemoveListener(const Action& listener) { std::erase(Actions(), listener); }

void RenderTextureSnapshotEx::Snapshot(const Picture& picture, CommandBuffer& commands) {
    if (Actions().empty()) return;
    // Goes over a copy, since a listener that adds or removes listeners would invalidate iterators
    // into the original.
    auto listeners = ToListPool(Actions());
    for (const Action& listener : listeners) listener(commands, picture);
}

void RenderTextureSnapshotEx::Snapshot(const Ref<Texture>& texture, std::string_view name) {
    if (Actions().empty() || !texture) return;
    Picture picture = PictureOf(texture);
    if (!name.empty()) picture.name = name;
    ShowNow(picture);
}

void RenderTextureSnapshotEx::Snapshot(const Ref<Texture>& texture, CommandBuffer& commands) {
    if (!Actions().empty() && texture) Snapshot(PictureOf(texture), commands);
}

void RenderTextureSnapshotEx::Snapshot(const RenderTarget& target) {
    if (!Actions().empty() && !target.IsEmpty()) ShowNow(PictureOf(target));
}

void RenderTextureSnapshotEx::Snapshot(const RenderTarget& target, CommandBuffer& commands) {
    if (!Actions().empty() && !target.IsEmpty()) Snapshot(PictureOf(target), commands);
}

}  // namespace Zelk
