#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/graphics/PropertyBlock.h"
#include "engine/graphics/TargetId.h"
#include "engine/math/Shapes.h"

namespace Engine {

/// What a renderer component shows to command buffers. Asked when the commands run, not when they are
/// recorded.
class Drawable {
public:
    /// Null draws nothing.
    virtual Ref<Mesh> DrawnMesh() const = 0;
    virtual Matrix4x4 DrawnAt() const = 0;
    /// Values of its own, or null.
    virtual const PropertyBlock* DrawnWith() const { return nullptr; }

protected:
    ~Drawable() = default;
};

struct ClearOptions {
    bool color = true;
    bool depth = true;
    Color background = Color::Clear();
    float depthValue = 1;
    /// Cleared with the depth.
    int stencil = 0;
    /// In pixels; all of the target when it is empty.
    Rect area = {};

    bool operator==(const ClearOptions&) const = default;
};

/// The operations of a command buffer, one struct each; CommandBuffer's functions of the same names explain
/// them.
namespace Commands {

struct GetTemporary {
    PropertyId id;
    RenderTextureDescription description;
    FilterMode filter;
};
struct ReleaseTemporary {
    PropertyId id;
};
struct SetRenderTarget {
    TargetId color;
    TargetId depth;
};
struct SetViewport {
    Rect area;
};
struct SetViewProjection {
    Matrix4x4 view;
    Matrix4x4 projection;
};
struct Clear {
    ClearOptions options;
};
struct Blit {
    TargetId source;
    TargetId target;
    Ref<Material> material;
    int pass;
};
struct Fill {
    Ref<Material> material;
    int pass;
};
struct DrawMesh {
    Ref<Mesh> mesh;
    Matrix4x4 matrix;
    Ref<Material> material;
    int subMesh;
    int pass;
    std::shared_ptr<const PropertyBlock> properties;
};
struct DrawRenderer {
    Ref<Drawable> renderer;
    Ref<Material> material;
    int subMesh;
    int pass;
};
struct SetGlobal {
    PropertyId id;
    std::variant<float, Vector4, Matrix4x4, TargetId> value;
};
struct GenerateMips {
    TargetId target;
};
struct CopyTexture {
    TargetId source;
    int sourceElement;
    int sourceMip;
    TargetId target;
    int targetElement;
    int targetMip;
};
struct BeginSample {
    /// Its name.
    PropertyId id;
};
struct EndSample {};

}  // namespace Commands

using Command =
    std::variant<Commands::GetTemporary, Commands::ReleaseTemporary, Commands::SetRenderTarget,
                 Commands::SetViewport, Commands::SetViewProjection, Commands::Clear, Commands::Blit,
                 Commands::Fill, Commands::DrawMesh, Commands::DrawRenderer, Commands::SetGlobal,
                 Commands::GenerateMips, Commands::CopyTexture, Commands::BeginSample, Commands::EndSample>;

/// Drawing, written down: recorded once and executed as often as wanted, see Graphics::Execute. Targets and
/// global values are those given here; what materials and renderers hold is read when the commands run.
///
/// An object that is gone by then is left out: its draw is skipped, its texture counts as unset.
class CommandBuffer {
public:
    explicit CommandBuffer(std::string_view name = {}) : name(name) {}

    const std::string& Name() const { return name; }
    void SetName(std::string_view newName) { name = newName; }
    const std::vector<Command>& List() const { return list; }
    bool IsEmpty() const { return list.empty(); }
    /// Keeps the name.
    void Clear() { list.clear(); }

    /// Declares a texture that lives until it is released, also beyond this buffer, but not beyond the frame.
    /// While it is there, shaders read it by its name.
    void GetTemporary(PropertyId id, const RenderTextureDescription& description,
                      FilterMode filter = FilterMode::Bilinear);
    void ReleaseTemporary(PropertyId id);

    /// Later draws go there, and the viewport is all of it. Without `depth` the colour target's own depth is
    /// used.
    void SetRenderTarget(const TargetId& color, const TargetId& depth = {});
    /// In pixels from the bottom left.
    void SetViewport(Rect area);
    void SetViewProjection(const Matrix4x4& view, const Matrix4x4& projection);
    /// Clears the whole target, whatever the viewport.
    void ClearRenderTarget(const ClearOptions& options = {});

    /// Draws over all of a target's full-size level. The source is the material's `_MainTex` for this draw;
    /// without one, the global `_MainTex` is. Without a material it copies. Where other draws go does not
    /// change.
    void Blit(const TargetId& source, const TargetId& target, const Ref<Material>& material = nullptr,
              int pass = 0);
    /// Draws over the viewport of the present target. Unlike a blit it meets the target's depth: a sky fills
    /// what nothing has covered.
    void Fill(const Ref<Material>& material, int pass = 0);
    void DrawMesh(const Ref<Mesh>& mesh, const Matrix4x4& matrix, const Ref<Material>& material,
                  int subMesh = 0, int pass = 0, std::shared_ptr<const PropertyBlock> properties = nullptr);
    void DrawRenderer(const Ref<Drawable>& renderer, const Ref<Material>& material, int subMesh = 0,
                      int pass = 0);

    // Changes that last, like those of Graphics::Globals, and take effect in the order of the commands.
    void SetGlobalFloat(PropertyId id, float value);
    void SetGlobalVector(PropertyId id, Vector4 value);
    void SetGlobalMatrix(PropertyId id, const Matrix4x4& value);
    /// Null unsets it.
    void SetGlobalTexture(PropertyId id, const TargetId& value);

    /// Fills the smaller levels from the full-size one.
    void GenerateMips(const TargetId& target);
    /// One level of one element (the face of a cubemap, otherwise 0) to another of the same size; depths also
    /// need the same bits.
    void CopyTexture(const TargetId& source, int sourceElement, int sourceMip, const TargetId& target,
                     int targetElement, int targetMip);
    void CopyTexture(const TargetId& source, const TargetId& target) {
        CopyTexture(source, 0, 0, target, 0, 0);
    }

    /// What lies between the two is timed: see GraphicsDevice::Samples.
    void BeginSample(PropertyId sampleName);
    void EndSample();

private:
    std::string name;
    std::vector<Command> list;
};

}  // namespace Engine
