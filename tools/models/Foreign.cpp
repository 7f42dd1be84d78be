// Models of other programs.
#include <meshoptimizer.h>

#include <algorithm>
#include <array>
#include <cstdio>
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

/// How differently two paints look, from 0 to 1.
float Difference(const Paint& a, const Paint& b) {
    float colors = std::max(
        {std::abs(a.color.r - b.color.r), std::abs(a.color.g - b.color.g), std::abs(a.color.b - b.color.b)});
    return std::max({colors, std::abs(a.glow - b.glow) / 2, std::abs(a.window - b.window)});
}

/// The corners of a triangle, painted like one of them if they differ too much: like one that has company.
std::array<Corner, 3> InOneField(const Shape& shape, std::size_t triangle, float difference) {
    std::array<Corner, 3> corners;
    for (std::size_t i = 0; i < 3; i++) corners[i] = shape.corners[shape.triangles[triangle + i]];
    auto areAlike = [&](std::size_t a, std::size_t b) {
        return Difference(corners[a].paint, corners[b].paint) <= difference;
    };
    std::size_t chosen = areAlike(0, 1) || areAlike(0, 2) ? 0 : 1;
    for (std::size_t i = 0; i < 3; i++)
        if (!areAlike(i, chosen)) corners[i].paint = corners[chosen].paint;
    return corners;
}

/// Fewer triangles of about the same form. Borders between fields, whose paints differ more than that, stay
/// where they are.
Shape Simplified(const Shape& shape, std::size_t triangles, float difference) {
    // Normals are left out and made again afterwards: faceted models would keep every edge.
    using Key = std::tuple<float, float, float, float, float, float, float, float>;
    std::map<Key, std::uint32_t> known;
    Shape welded;
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3)
        for (const Corner& corner : InOneField(shape, i, difference)) {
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
    return welded;
}

Shape Reduced(const Shape& shape, std::size_t triangles) {
    if (shape.triangles.size() / 3 <= triangles) return shape;
    // A photo has borders everywhere: there, only the strongest stay, or none.
    Shape reduced;
    for (float difference : {0.12f, 0.4f, 1.f}) {
        reduced = Simplified(shape, triangles, difference);
        if (reduced.triangles.size() / 3 <= triangles * 3 / 2) break;
    }
    return reduced.Smooth(45);
}

}  // namespace

Model ReadForeign(const Sources& sources, const std::string& file, const std::vector<std::string>& kept,
                  bool tells) {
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

    std::size_t before = 0, after = 0;
    for (const ModelPart& part : model) before += part.near.triangles.size() / 3;
    for (ModelPart& part : model) {
        std::size_t own = part.near.triangles.size() / 3;
        if (before > mostTriangles) part.near = Reduced(part.near, own * mostTriangles / before);
        std::size_t left = part.near.triangles.size() / 3;
        part.far = Reduced(part.near, std::max(fewTriangles, left / farShare));
        after += left;
    }
    if (!tells) return model;
    // The model's maker would look for a mistake otherwise.
    if (after < before) std::printf("%s: reduced from %zu to %zu triangles\n", file.c_str(), before, after);
    for (const std::string& what : source.leftOut)
        std::printf("%s: %s cannot be taken over\n", file.c_str(), what.c_str());
    return model;
}

}  // namespace ModelTool
