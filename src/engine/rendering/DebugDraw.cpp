/*
 * Collects coloured lines in two lists, one for each value of DebugStyle::isHidden, and draws them
 * over the main camera's picture. Box and Sphere break their shapes down into calls of Line, which
 * alone adds to the lists. As long as either list holds a line, the feature gives the main camera
 * the pass, which uploads each list as a mesh and draws it. A frame step then drops the lines
 * whose time is over. All of these share the lists without a lock.
 */
#include "engine/rendering/DebugDraw.h"

#include "engine/base/Time.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/RenderPass.h"
#include "engine/scene/FrameLoop.h"

namespace Engine {
namespace {

struct LineEnd {
    Vector3 place;
    Color32 color;

    // The ends are uploaded byte for byte, so this must follow the order and sizes of the members:
    // 12 bytes of place, then 4 of color.
    static constexpr VertexElement layout[] = {{VertexAttribute::Position, VertexFormat::Float32, 3},
                                               {VertexAttribute::Color, VertexFormat::UNorm8, 4}};
};

/// Lines that are drawn alike.
struct Lines {
    // Two for each line: line i owns ends 2i and 2i + 1, so both vectors must grow and shrink
    // together.
    std::vector<LineEnd> ends;
    std::vector<double> until;  // One for each line.
    Kept<Mesh> mesh;

    void Draw(CommandBuffer& commands, const Ref<Material>& material, int pass) {
        if (until.empty()) return;
        Ref<Mesh> drawn = mesh.Require([] { return New<Mesh>("Debug lines"); });
        // Each end belongs to one line only, so the indices simply count up and every two of them
        // make a line.
        std::vector<std::uint32_t> indices(ends.size());
        for (std::uint32_t i = 0; i < indices.size(); i++) indices[i] = i;
        drawn->SetLayout(int(ends.size()), LineEnd::layout);
        drawn->SetVertexData(std::as_bytes(std::span(ends)));
        drawn->SetIndexLayout(int(indices.size()), IndexFormat::UInt32);
        drawn->SetIndexData(std::as_bytes(std::span(indices)));
        drawn->SetSubMesh(0, {.count = int(indices.size()), .topology = Topology::Lines});
        commands.DrawMesh(drawn, {}, material, 0, pass);
    }

    // Moves the lines that stay to the front, in their old order. kept never runs ahead of i, so
    // no unread line is overwritten. With until {1, 5, 3} at time 3 only the second line stays,
    // and its ends 2 and 3 move to 0 and 1.
    void Forget(double now) {
        std::size_t kept = 0;
        for (std::size_t i = 0; i < until.size(); i++) {
            // Equality counts as over, so a line of 0 seconds goes even if the clock has not moved
            // since it was added.
            if (until[i] <= now) continue;
            until[kept] = until[i];
            std::copy_n(&ends[i * 2], 2, &ends[kept * 2]);
            kept++;
        }
        until.resize(kept);
        ends.resize(kept * 2);
    }
};
// By DebugStyle::isHidden.
Lines lines[2];

class DebugPass final : public RenderPass {
public:
    DebugPass() : RenderPass(PassEvent::AfterRendering) {}
    void Execute(PassContext& context) override {
        Ref<Material> drawn = material.Require([] { return New<Material>(Shader::TryFind("Zelk/Debug")); });
        // These come first, so that the lines that nothing hides are drawn over them.
        lines[true].Draw(context.commands, drawn, 0);
        lines[false].Draw(context.commands, drawn, 1);
    }

private:
    Kept<Material> material;
};
DebugPass debugPass;

const RenderFeature feature(1000, [](Camera& camera, std::vector<RenderPass*>& passes) {
    // Without lines no camera gets the pass at all.
    if (lines[0].until.empty() && lines[1].until.empty()) return;
    if (Camera::Main() == &camera) passes.push_back(&debugPass);
});

// Right after the cameras, so that what comes later in the frame is seen in the next one.
const FrameStep forget(FrameMoment::Render, 1000, [] {
    // Must be the clock that Line adds the seconds to.
    for (Lines& each : lines) each.Forget(Time::UnscaledNow());
});

}  // namespace

void DebugDraw::Line(Vector3 from, Vector3 to, const DebugStyle& style) {
    Lines& list = lines[style.isHidden];
    Color32 color(style.color);
    list.ends.push_back({from, color});
    list.ends.push_back({to, color});
    list.until.push_back(Time::UnscaledNow() + style.seconds);
}

void DebugDraw::Box(const Bounds& box, const Matrix4x4& matrix, const DebugStyle& style) {
    // Each bit of a corner's number is its side along one axis.
    auto corner = [&](int number) {
        Vector3 point = box.Min();
        for (int axis = 0; axis < 3; axis++)
            if (number >> axis & 1) point[axis] = box.Max()[axis];
        return matrix.Point(point);
    };
    // Joins corners that differ in one bit, and only from the side where that bit is 0, so each of
    // the 12 edges is drawn once. Corner 5 (binary 101) lies at the greatest x and z and the least
    // y, and draws only the edge to corner 7.
    for (int from = 0; from < 8; from++)
        for (int axis = 0; axis < 3; axis++)
            if (!(from >> axis & 1)) Line(corner(from), corner(from | 1 << axis), style);
}

// Three circles, one around each axis, of 32 lines each. Part 32 comes back to part 0 and closes
// the circle.
void DebugDraw::Sphere(Vector3 center, float radius, const DebugStyle& style) {
    constexpr int parts = 32;
    for (int axis = 0; axis < 3; axis++) {
        auto at = [&](int part) {
            Vector3 point = center;
            point[(axis + 1) % 3] += radius * std::cos(part * 2 * pi / parts);
            point[(axis + 2) % 3] += radius * std::sin(part * 2 * pi / parts);
            return point;
        };
        for (int part = 0; part < parts; part++) Line(at(part), at(part + 1), style);
    }
}

void DebugDraw::Clear() {
    for (Lines& each : lines) {
        each.ends.clear();
        each.until.clear();
    }
}

}  // namespace Engine
