/*
 * Holds the texture, or front and back pair, that drawing goes into, and tracks how it must be
 * given back. Create and GetTemporary first ask Holds whether the present textures still fit, and
 * otherwise go through Release before making or renting others. The kind decides what follows:
 * Release destroys Normal textures and returns Temp ones to the pool, while the two hints act on
 * Normal alone. A temporary of a command buffer has no texture here, just an identifier made from
 * the name.
 */
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

RenderTarget::RenderTarget(std::string_view name, const TargetId& identifier)
    : name(name), nameID(name), kind(Kind::Builtin), identifier(identifier) {}

// Normal makes Release destroy the texture along with this target, so the caller must not destroy
// it too.
RenderTarget::RenderTarget(const Ref<RenderTexture>& texture)
    : kind(Kind::Normal), description(texture->Description()), textures{texture} {}

const RenderTarget& RenderTarget::BuiltinCameraTarget() {
    static const RenderTarget target("CameraTarget", TargetId::CameraColor());
    return target;
}

const RenderTarget& RenderTarget::BuiltinBackBuffer() {
    static const RenderTarget target("BackBuffer", TargetId::FrameBuffer());
    return target;
}

const RenderTarget& RenderTarget::BuiltinDepth() {
    static const RenderTarget target("Depth", TargetId::CameraDepth());
    return target;
}

bool RenderTarget::Holds(Kind wantedKind, const RenderTextureDescription& wanted,
                         bool wantsDoubleBuffer) const {
    // What other code has destroyed must be made again.
    return kind == wantedKind && description == wanted && doubleBuffer == wantsDoubleBuffer && textures[0] &&
           (!doubleBuffer || textures[1]);
}

bool RenderTarget::Create(const RenderTextureDescription& wanted, bool wantsDoubleBuffer) {
    // Sizes below 1 become 1, and the raised size is what gets stored. So 0 by 720 is made as 1 by
    // 720, and asking for 0 by 720 again finds a match instead of making textures every frame.
    RenderTextureDescription possible = wanted;
    possible.width = std::max(possible.width, 1);
    possible.height = std::max(possible.height, 1);
    if (Holds(Kind::Normal, possible, wantsDoubleBuffer)) return false;
    Release();
    textures[0] = New<RenderTexture>(possible, name);
    if (wantsDoubleBuffer) textures[1] = New<RenderTexture>(possible, name + "_2");
    kind = Kind::Normal;
    description = possible;
    doubleBuffer = wantsDoubleBuffer;
    return true;
}

void RenderTarget::GetTemporary(const RenderTextureDescription& wanted, bool wantsDoubleBuffer) {
    if (Holds(Kind::Temp, wanted, wantsDoubleBuffer)) return;
    Release();
    textures[0] = RenderTexture::GetTemporary(wanted);
    if (wantsDoubleBuffer) textures[1] = RenderTexture::GetTemporary(wanted);
    kind = Kind::Temp;
    description = wanted;
    doubleBuffer = wantsDoubleBuffer;
}

void RenderTarget::GetTemporaryRT(CommandBuffer& commands, const RenderTextureDescription& wanted) {
    Release();
    commands.GetTemporary(nameID, wanted);
    kind = Kind::TempCmd;
    description = wanted;
    identifier = nameID;
}

void RenderTarget::ReleaseTemporaryRT(CommandBuffer& commands) {
    commands.ReleaseTemporary(nameID);
    if (kind == Kind::Temp) return Release();
    // The commands keep textures that they have yet to read, also those made by Create.
    for (Ref<RenderTexture>& texture : textures) texture = nullptr;
    doubleBuffer = false;
    kind = Kind::Empty;
    identifier = {};
}

// The description stays, so Size still answers, but the Empty kind makes Holds fail and the next
// request gets textures again. A second call does nothing.
void RenderTarget::Release() {
    if (kind != Kind::Normal && kind != Kind::Temp) return;
    for (Ref<RenderTexture>& texture : textures) {
        if (!texture) continue;
        // It must not stay active once destroyed or back in the pool, or later drawing would still
        // aim at it.
        if (RenderTexture::Active() == texture) RenderTexture::SetActive(nullptr);
        if (kind == Kind::Temp)
            RenderTexture::ReleaseTemporary(texture);
        else
            DestroyNow(texture);
        texture = nullptr;
    }
    doubleBuffer = false;
    kind = Kind::Empty;
}

void RenderTarget::DiscardContents() {
    if (kind != Kind::Normal) return;
    for (const Ref<RenderTexture>& texture : textures)
        if (texture) texture->DiscardContents();
}

void RenderTarget::MarkRestoreExpected() {
    if (kind != Kind::Normal) return;
    for (const Ref<RenderTexture>& texture : textures)
        if (texture) texture->MarkRestoreExpected();
}

}  // namespace Zelk
