#pragma once

#include <span>
#include <vector>

#include "engine/base/Function.h"
#include "engine/graphics/CommandBuffer.h"
#include "engine/rendering/Fwd.h"

namespace Engine {

/// What to look for among the renderers that are enabled.
struct RenderQuery {
    Matrix4x4 view = {};
    Matrix4x4 projection = {};
    /// One bit for each layer.
    unsigned layers = ~0u;
    /// Leaves out the renderers for which it answers false; without one, all are taken.
    Function<bool(const Renderer&)> filter = {};
    /// Has the last level of a DetailGroup also when that is too small for it, as shadows want it.
    bool keepsSmallGroups = false;
};

/// One draw: a part of a mesh with its material. Good until the end of the frame.
struct RenderItem {
    Renderer* renderer = nullptr;
    Mesh* mesh = nullptr;
    /// Null when the renderer has no material.
    Material* material = nullptr;
    int subMesh = 0;
    /// Along the view, in metres: of opaque things the far end, of transparent ones the middle.
    float distance = 0;
};

/// What is seen from somewhere, in the order in which it is drawn. Keep the list, and the filter, from frame
/// to frame, so that they need no new memory:
///
///     list.Find({.view = sunView, .projection = sunProjection, .filter = castsShadow});
///     list.DrawOpaque(commands, shadowMaterial);
class RenderList {
public:
    void Find(const RenderQuery& query);
    void Clear();

    const std::vector<RenderItem>& Opaque() const { return opaque; }
    const std::vector<RenderItem>& Transparent() const { return transparent; }

    /// Records the draws; with a replacement, that material stands for all others.
    void DrawOpaque(CommandBuffer& commands, const Ref<Material>& replacement = nullptr, int pass = 0) const;
    void DrawTransparent(CommandBuffer& commands, const Ref<Material>& replacement = nullptr,
                         int pass = 0) const;

private:
    void Add(Renderer& renderer, const RenderQuery& query, const Matrix4x4& viewProjection);

    std::vector<RenderItem> opaque;
    std::vector<RenderItem> transparent;
};

}  // namespace Engine
