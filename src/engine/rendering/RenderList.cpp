/*
 * Collects what a view shows and records its draws. Find puts each enabled renderer through the
 * layer, view, filter and detail tests, splits its mesh into one item for each submesh and sorts
 * the opaque and transparent lists separately. The draw methods then go through the lists as the
 * last Find left them. Items hold bare pointers, so renderers, meshes and materials must outlive
 * their use.
 */
#include "engine/rendering/RenderList.h"

#include <algorithm>
#include <tuple>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/DetailGroup.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

/// False when the box is wholly outside one side of what the matrix shows.
bool IsSeen(const Bounds& box, const Matrix4x4& viewProjection) {
    // The matrix is stored by columns, but the planes are sums and differences of its rows.
    Vector4 rows[4];
    for (int row = 0; row < 4; row++)
        for (int column = 0; column < 4; column++)
            (&rows[row].x)[column] = (&viewProjection.columns[column].x)[row];
    for (int side = 0; side < 6; side++) {
        // The six sides are -w <= x, y, z <= w, two for each axis.
        Vector4 plane = side % 2 ? rows[3] - rows[side / 2] : rows[3] + rows[side / 2];
        // How far the box extends towards the plane. With plane x + 1 >= 0 and a centre at x =
        // -1.5, an extent of 0.6 is kept and 0.4 is dropped. The plane needs no unit length, as
        // both sides of the comparison scale alike.
        float reach = std::abs(plane.x) * box.extents.x + std::abs(plane.y) * box.extents.y +
                      std::abs(plane.z) * box.extents.z;
        if (Dot(plane.Xyz(), box.center) + plane.w < -reach) return false;
    }
    return true;
}

/// The share of the picture's height that one metre fills so far along the view.
float MetreAt(float distance, const Matrix4x4& projection) {
    // The fourth row says how much things shrink with the distance.
    float shrinks = std::max(projection.columns[2].w * distance + projection.columns[3].w, 0.01f);
    // Halved because the picture is 2 high, from -1 to 1. With a scale of 2 and 10 metres away, a
    // metre fills 2 / 2 / 10 = 0.1.
    return std::abs(projection.columns[1].y) / 2 / shrinks;
}

void Draw(CommandBuffer& commands, const std::vector<RenderItem>& items, const Ref<Material>& replacement,
          int pass) {
    // The matrix and the properties are read now, not when Find ran.
    for (const RenderItem& item : items)
        commands.DrawMesh(item.mesh, item.renderer->DrawnAt(),
                          replacement ? replacement : Ref<Material>(item.material), item.subMesh, pass,
                          item.renderer->SharedProperties());
}

}  // namespace

void RenderList::Clear() {
    opaque.clear();
    transparent.clear();
}

void RenderList::Find(const RenderQuery& query) {
    Clear();
    Matrix4x4 viewProjection = query.projection * query.view;
    for (Renderer* renderer : Renderer::Enabled()) {
        if (!(query.layers >> renderer->GetSceneObject()->Layer() & 1)) continue;
        // Caught for each renderer, so that one error does not cost the others their place in the
        // picture.
        try {
            Add(*renderer, query, viewProjection);
        } catch (...) {
            Log::Exception(std::current_exception(),
                           "The renderer of '" + renderer->GetSceneObject()->Name() + "'");
        }
    }

    auto shaderOf = [](const RenderItem& item) {
        return item.material ? item.material->GetShader().Id() : 0;
    };
    auto textureOf = [](const RenderItem& item) {
        return item.material ? item.material->MainTexture().Id() : 0;
    };
    auto queueOf = [](const RenderItem& item) { return item.material ? item.material->GetRenderQueue() : 0; };
    // Equal shaders and textures come together to save changes of state; among those the nearer
    // come first, so that depth can reject what they hide.
    std::ranges::sort(opaque, {}, [&](const RenderItem& item) {
        return std::tuple(queueOf(item), shaderOf(item), textureOf(item), item.distance);
    });
    // Blending needs the far ones first, hence the minus; the renderer's own layer and order go
    // before distance. Full ties may come out in any order.
    std::ranges::sort(transparent, {}, [&](const RenderItem& item) {
        return std::tuple(item.renderer->sortingLayer, item.renderer->sortingOrder, queueOf(item),
                          -item.distance);
    });
}

void RenderList::Add(Renderer& renderer, const RenderQuery& query, const Matrix4x4& viewProjection) {
    Bounds box = renderer.WorldBounds();
    if (!IsSeen(box, viewProjection) || (query.filter && !query.filter(renderer))) return;
    if (const DetailGroup* group = renderer.detailGroup.Get()) {
        // Measured to the group, not to the renderer, so that all its levels are judged by the
        // same distance.
        float distance = query.view.Point(group->GetTransform()->Position()).z;
        if (!group->Shows(renderer, MetreAt(distance, query.projection), query.keepsSmallGroups)) return;
    }
    // Any query that gets here marks it, also one for shadows, and even when no mesh follows.
    renderer.seenIn = Time::RenderedFrame();

    float middle = query.view.Point(box.center).z, radius = Length(box.extents);
    // At the nearest point of the box.
    Mesh* mesh = renderer.MeshFor(MetreAt(middle - radius, query.projection)).Get();
    if (!mesh) return;

    const std::vector<Ref<Material>>& materials = renderer.SharedMaterials();
    for (int i = 0; i < mesh->SubMeshCount(); i++) {
        Material* material =
            materials.empty() ? nullptr : materials[std::min(std::size_t(i), materials.size() - 1)].Get();
        // Without a material it counts as opaque.
        bool isTransparent = material && material->GetRenderQueue() >= RenderQueue::transparent;
        (isTransparent ? transparent : opaque)
            .push_back({&renderer, mesh, material, i, isTransparent ? middle : middle + radius});
    }
}

// A replacement does not change the order, which still follows the items' own materials.
void RenderList::DrawOpaque(CommandBuffer& commands, const Ref<Material>& replacement, int pass) const {
    Draw(commands, opaque, replacement, pass);
}

void RenderList::DrawTransparent(CommandBuffer& commands, const Ref<Material>& replacement, int pass) const {
    Draw(commands, transparent, replacement, pass);
}

}  // namespace Engine
