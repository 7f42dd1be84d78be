#pragma once

#include <string>
#include <string_view>

#include "engine/graphics/CommandBuffer.h"
#include "zelk/core/numbers/Size2D.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// Textures that a pass or an effect draws into in place of the screen. Its name is that of its textures, and
/// the property by which shaders read it while it is a temporary of a command buffer.
///
/// Ask for what you need in every frame; textures are made anew only when that has changed:
///
///     if (copy.Create(size)) RenderTextureUtil::ClearColor(copy.Raw(), Color::Clear());
///     commands.Blit(source, copy);
///
/// Owns its textures, but for temporaries of command buffers. Main thread only.
class RenderTarget {
public:
    enum class Kind {
        Empty,
        /// Textures of its own.
        Normal,
        /// Textures lent from the pool.
        Temp,
        /// Lives in command buffers, between GetTemporaryRT and ReleaseTemporaryRT.
        TempCmd,
        /// One of those below.
        Builtin
    };

    // What the camera at work draws into, and what the player sees.
    static const RenderTarget& BuiltinCameraTarget();
    static const RenderTarget& BuiltinBackBuffer();
    static const RenderTarget& BuiltinDepth();

    explicit RenderTarget(std::string_view name) : name(name), nameID(name) {}
    /// Takes a texture over.
    explicit RenderTarget(const Ref<RenderTexture>& texture);
    RenderTarget(const RenderTarget&) = delete;
    ~RenderTarget() { Release(); }

    /// Makes textures of its own: two of them for a double buffer. False when it has just these, with their
    /// contents.
    bool Create(const RenderTextureDescription& description, bool doubleBuffer = false);
    bool Create(Size2D size, RenderFormat format = RenderFormat::Argb32) {
        return Create({.width = size.width, .height = size.height, .format = format});
    }
    /// Takes them from the pool instead; what they show is arbitrary.
    void GetTemporary(const RenderTextureDescription& description, bool doubleBuffer = false);
    void GetTemporaryRT(CommandBuffer& commands, const RenderTextureDescription& description);
    void ReleaseTemporaryRT(CommandBuffer& commands);
    /// Gives everything back but the temporary of a command buffer, which that buffer has to release.
    void Release();
    void Dispose() { Release(); }

    /// Hints: the contents are no longer needed, or will be replaced unread.
    void DiscardContents();
    void MarkRestoreExpected();

    /// The back texture comes to the front. Lasts also for textures that are made later.
    void Flip() { flip = !flip; }

    /// The texture in front; null for temporaries of command buffers and what is built in.
    const Ref<RenderTexture>& Raw() const { return textures[flip]; }
    /// The one behind it, of a double buffer.
    const Ref<RenderTexture>& Raw2() const { return textures[!flip]; }
    /// What is in front, for commands. Targets can be given to them as they are.
    TargetId Identifier() const { return Raw() ? TargetId(Raw()) : identifier; }
    operator TargetId() const { return Identifier(); }

    const std::string& Name() const { return name; }
    PropertyId NameID() const { return nameID; }
    Kind GetKind() const { return kind; }
    bool IsEmpty() const { return kind == Kind::Empty; }
    /// As it was asked for last.
    const RenderTextureDescription& Description() const { return description; }
    Size2D Size() const { return {description.width, description.height}; }

private:
    RenderTarget(std::string_view name, const TargetId& identifier);
    bool Holds(Kind wantedKind, const RenderTextureDescription& wanted, bool wantsDoubleBuffer) const;

    std::string name;
    PropertyId nameID;
    Kind kind = Kind::Empty;
    RenderTextureDescription description{.width = 0, .height = 0};
    bool doubleBuffer = false;
    bool flip = false;
    Ref<RenderTexture> textures[2];
    TargetId identifier;  // Of what has no texture.
};

}  // namespace Zelk
