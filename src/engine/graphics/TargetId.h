#pragma once

#include "engine/graphics/PropertyId.h"
#include "engine/graphics/RenderTexture.h"

namespace Engine {

/// Names something that a command reads or draws into: a texture, whatever texture has a property's name when
/// the command runs (a temporary or a global), or a target that is always there. A value.
class TargetId {
public:
    enum class Kind : unsigned char { None, Texture, Property, FrameBuffer, CameraColor, CameraDepth };

    TargetId() = default;
    template <class T>
        requires std::derived_from<T, Texture>
    TargetId(const Ref<T>& texture) : kind(texture ? Kind::Texture : Kind::None), texture(texture) {}
    /// Property -1 is the frame buffer.
    TargetId(PropertyId id) : kind(id.Number() == -1 ? Kind::FrameBuffer : Kind::Property), id(id) {}

    /// What the player sees, kept from frame to frame, as large as the device's screen. A blit from it
    /// arrives with the top row first; reading its pixels gives the bottom row first.
    static TargetId FrameBuffer() { return PropertyId(-1); }
    // The targets of the camera at work: see Graphics::SetCameraTargets.
    static TargetId CameraColor() { return Kind::CameraColor; }
    static TargetId CameraDepth() { return Kind::CameraDepth; }

    Kind GetKind() const { return kind; }
    bool IsNone() const { return kind == Kind::None; }
    const Ref<Texture>& GetTexture() const { return texture; }
    PropertyId Id() const { return id; }

    bool operator==(const TargetId&) const = default;

private:
    TargetId(Kind kind) : kind(kind) {}

    Kind kind = Kind::None;
    PropertyId id;
    Ref<Texture> texture;
};

}  // namespace Engine
