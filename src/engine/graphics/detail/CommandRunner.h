#pragma once

#include "engine/graphics/detail/GraphicsState.h"

namespace Engine::Detail {

/// Carries out commands, one call operator for each kind. Where drawing goes and from where it is seen is
/// this object's own, so it ends with it.
class CommandRunner {
public:
    CommandRunner();

    void operator()(const Commands::GetTemporary& command);
    void operator()(const Commands::ReleaseTemporary& command);
    void operator()(const Commands::SetRenderTarget& command);
    void operator()(const Commands::SetViewport& command);
    void operator()(const Commands::SetViewProjection& command);
    void operator()(const Commands::Clear& command);
    void operator()(const Commands::Blit& command);
    void operator()(const Commands::Fill& command);
    void operator()(const Commands::DrawMesh& command);
    void operator()(const Commands::DrawRenderer& command);
    void operator()(const Commands::SetGlobal& command);
    void operator()(const Commands::GenerateMips& command);
    void operator()(const Commands::CopyTexture& command);
    void operator()(const Commands::BeginSample& command);
    void operator()(const Commands::EndSample& command);

private:
    /// What a name means now. Null when it means nothing, or something that is gone.
    Ref<Texture> Find(const TargetId& id, bool isTarget) const;
    Ref<RenderTexture> FindTarget(const TargetId& id) const;
    void SetTarget(const Ref<RenderTexture>& color, const Ref<RenderTexture>& depth);
    /// False when there is nothing to draw into, or no device.
    bool UseTarget();
    GlDraw DrawWith(const Ref<Material>& material, int pass) const;
    void Draw(const GlDraw& draw);

    GraphicsState& state;
    GlDevice* device;
    Ref<RenderTexture> color, depth;
    Rect viewport;
    bool isTargetInUse = false;
    GlView view;
};

}  // namespace Engine::Detail
