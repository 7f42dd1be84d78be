/*
 * Names the graphics classes without defining them, so headers can refer to them without including
 * each other.
 */
#pragma once

namespace Engine {

class CommandBuffer;
class Cubemap;
class Drawable;
class Image;
class Material;
class Mesh;
class PropertyBlock;
class PropertyId;
class RenderTexture;
class Shader;
class TargetId;
class Texture;
class Texture2D;

namespace Detail {
class GlDevice;
class ShaderProgram;
}  // namespace Detail

}  // namespace Engine
