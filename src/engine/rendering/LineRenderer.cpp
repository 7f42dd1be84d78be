/*
 * Turns a row of points into a ribbon mesh with two vertices for each point. The setters only
 * store values and mark the mesh as stale; DrawnMesh builds it when it is next asked for, so
 * several changes cost one build. SetPoints also keeps the box around the points, which
 * WorldBounds moves into the world and widens by the line's width.
 */
#include "engine/rendering/LineRenderer.h"

#include "engine/assets/Assets.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/detail/Along.h"

namespace Engine {
namespace {

/// Both vertices of a point lie on it; the shader moves them aside.
struct LineVertex {
    Vector3 position;
    Vector3 along;
    Color32 color;
    /// Share of the line that lies before it, and half the width to its side.
    Vector2 place;

    // The slots carry other things than their names say: Normal holds along and Uv0 holds place.
    // Order and sizes must follow the members, since the vertices are uploaded as they lie.
    static constexpr VertexElement layout[] = {{VertexAttribute::Position, VertexFormat::Float32, 3},
                                               {VertexAttribute::Normal, VertexFormat::Float32, 3},
                                               {VertexAttribute::Color, VertexFormat::UNorm8, 4},
                                               {VertexAttribute::Uv0, VertexFormat::Float32, 2}};
};

}  // namespace

const Type<LineRenderer> LineRenderer::type{
    "LineRenderer",
    Renderer::type,
    {
        {"points", &LineRenderer::Points, &LineRenderer::SetSavedPoints},
        {"widths", &LineRenderer::Widths, &LineRenderer::SetWidths},
        {"colors", &LineRenderer::Colors, &LineRenderer::SetColors},
        {"isClosed", &LineRenderer::IsClosed, &LineRenderer::SetClosed},
    }};

LineRenderer::LineRenderer() { castsShadows = false; }

void LineRenderer::OnCreate() {
    if (SharedMaterials().empty()) SetSharedMaterials({Assets::TryLoad<Material>("Line")});
}

void LineRenderer::SetPoints(std::span<const Vector3> newPoints) {
    points.assign(newPoints.begin(), newPoints.end());
    // Begins at the first point, because a box begun at the origin would always include the
    // origin.
    bounds = {points.empty() ? Vector3() : points[0], {}};
    for (Vector3 point : points) bounds.Encapsulate(point);
    isStale = true;
}

void LineRenderer::SetWidths(Vector2 newWidths) {
    widths = newWidths;
    isStale = true;
}

void LineRenderer::SetColors(std::vector<Color> newColors) {
    colors = std::move(newColors);
    isStale = true;
}

void LineRenderer::SetClosed(bool closed) {
    isClosed = closed;
    isStale = true;
}

Bounds LineRenderer::WorldBounds() const {
    Bounds box = DrawnAt().Box(bounds);
    // Added once the box is in world space, so the object's scale does not change it.
    float reach = std::max(widths.x, widths.y);  // Twice as much as a straight line needs, for its corners.
    box.extents += Vector3{reach, reach, reach};
    return box;
}

Ref<Mesh> LineRenderer::DrawnMesh() const {
    // A single point has no direction. An older mesh may still exist here but is not handed out.
    if (points.size() < 2) return nullptr;
    if (std::exchange(isStale, false)) Build();
    return mesh;
}

void LineRenderer::Build() const {
    // A closed line repeats its first point at the end: 4 points give 5 pairs, 10 vertices.
    int count = int(points.size()) + isClosed;
    if (!mesh) mesh = New<Mesh>("Line");
    // Layout and indices depend on the count alone, so a line with as many points as before only
    // has its vertices overwritten.
    if (mesh->VertexCount() != count * 2) {
        mesh->SetLayout(count * 2, LineVertex::layout);
        std::vector<std::uint32_t> indices;
        // Two triangles between each pair of vertices and the next: 0 1 2 and 1 3 2 for the first
        // stretch. The last pair begins none.
        for (std::uint32_t i = 0; i + 2 < std::uint32_t(count) * 2; i += 2)
            indices.insert(indices.end(), {i, i + 1, i + 2, i + 1, i + 3, i + 2});
        mesh->SetIndexLayout(int(indices.size()), IndexFormat::UInt32);
        mesh->SetIndexData(std::as_bytes(std::span(indices)));
        mesh->SetSubMesh(0, {.count = int(indices.size())});
    }

    int last = int(points.size()) - 1;
    auto stretch = [&](int from) {  // Toward the next point; none beyond an open end.
        // The first point asks for the stretch before it, -1: a closed line takes the one from its
        // last point to its first, an open one its first stretch again.
        if (from < 0) from = isClosed ? last : 0;
        if (from >= last && !isClosed) from = last - 1;
        return Normalized(points[std::size_t(from + 1) % points.size()] - points[std::size_t(from)]);
    };
    for (int i = 0; i < count; i++) {
        int point = i % int(points.size());
        Vector3 before = stretch(point - 1), after = stretch(point);
        if (after == Vector3()) after = before;  // Two points in one place.
        Vector3 along = Normalized(before + after);
        // The line turns straight back, so both directions cancel out.
        if (along == Vector3()) along = after;
        // There are at least two points, so the divisor is never 0.
        float share = float(i) / float(count - 1);
        // Corners are cut slantwise, where the line is wider; sharp ones not to the tip.
        float half = Mix(widths.x, widths.y, share) / 2 / std::max(Dot(along, after), 0.5f);
        Color32 color(Detail::Along(colors, share, Color::White()));
        LineVertex sides[] = {{points[std::size_t(point)], along, color, {share, half}},
                              {points[std::size_t(point)], along, color, {share, -half}}};
        // A pair takes 2 * 36 bytes, so pair i begins at byte 72 * i.
        mesh->SetVertexData(std::as_bytes(std::span(sides)), 0, i * int(sizeof sides));
    }
}

}  // namespace Engine
