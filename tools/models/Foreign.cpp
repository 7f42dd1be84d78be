// Models of other programs.
#include <meshoptimizer.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <tuple>

#include "Recipe.h"
#include "engine/models/ModelFile.h"

namespace ModelTool {
namespace {

// What one model may cost near and far: about as much as the biggest recipes.
constexpr std::size_t mostTriangles = 4000;
constexpr std::size_t farShare = 7;
constexpr std::size_t fewTriangles = 60;

Shape ToShape(const ModelMesh& mesh) {
    Shape shape;
    for (const ToyVertex& vertex : mesh.vertices) {
        Paint paint{Color(vertex.color).WithAlpha(1), float(vertex.gloss) / 255, float(vertex.glow) / 127.5f,
                    float(vertex.window) / 255};
        shape.AddCorner(vertex.position, ToyVertex::Unpack(vertex.normal), paint);
    }
    shape.triangles = mesh.triangles;
    return shape;
}

/// Fewer triangles of about the same form. Borders between paints stay where they are.
Shape Reduced(const Shape& shape, std::size_t triangles) {
    if (shape.triangles.size() / 3 <= triangles) return shape;
    // Normals are left out and made again afterwards: faceted models would keep every edge.
    using Key = std::tuple<float, float, float, float, float, float, float, float>;
    std::map<Key, std::uint32_t> known;
    Shape welded;
    for (std::uint32_t index : shape.triangles) {
        const Corner& corner = shape.corners[index];
        const Vector3& at = corner.position;
        const Paint& paint = corner.paint;
        Key key(at.x, at.y, at.z, paint.color.r, paint.color.g, paint.color.b, paint.window, paint.glow);
        auto [entry, isNew] = known.try_emplace(key, std::uint32_t(welded.corners.size()));
        if (isNew) welded.corners.push_back(corner);
        welded.triangles.push_back(entry->second);
    }
    std::vector<std::uint32_t> reduced(welded.triangles.size());
    std::size_t count = meshopt_simplify(reduced.data(), welded.triangles.data(), welded.triangles.size(),
                                         &welded.corners[0].position.x, welded.corners.size(), sizeof(Corner),
                                         triangles * 3, 0.05f, 0, nullptr);
    reduced.resize(count);
    welded.triangles = std::move(reduced);
    return welded.Smooth(45);
}

}  // namespace

Model ReadForeign(const Sources& sources, const std::string& file, const std::vector<std::string>& kept) {
    std::filesystem::path folder = std::filesystem::path(file).parent_path();
    ModelFile source = ModelFile::Read(sources.Open(file), file, [&](const std::string& name) {
        return sources.Open((folder / name).string());
    });

    Model model(1);
    // Which part each node belongs to: its own, or that of the node above it.
    std::vector<std::size_t> partOf;
    for (const ModelNode& node : source.nodes) {
        std::size_t part = node.parent < 0 ? 0 : partOf[std::size_t(node.parent)];
        Matrix4x4 place = source.GetPlace(node);
        std::size_t self = partOf.size();
        bool hasChildren = std::ranges::any_of(
            source.nodes, [&](const ModelNode& other) { return other.parent == int(self); });
        bool isPoint = node.near.IsEmpty() && !hasChildren && !node.name.empty();
        if (isPoint || std::ranges::find(kept, node.name) != kept.end()) {
            part = model.size();
            model.push_back({.name = node.name, .position = place.Position(), .rotation = place.Rotation()});
        }
        partOf.push_back(part);
        if (!node.near.IsEmpty())
            model[part].near.Add(ToShape(node.near), model[part].Place().Inverse() * place);
    }

    std::size_t triangles = 0;
    for (const ModelPart& part : model) triangles += part.near.triangles.size() / 3;
    for (ModelPart& part : model) {
        std::size_t own = part.near.triangles.size() / 3;
        if (triangles > mostTriangles) part.near = Reduced(part.near, own * mostTriangles / triangles);
        part.far = Reduced(part.near, std::max(fewTriangles, part.near.triangles.size() / 3 / farShare));
    }
    return model;
}

}  // namespace ModelTool
