#pragma once

#include <algorithm>
#include <array>
#include <set>

#include "engine/graphics/Mesh.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The corners of all triangles, whatever they are made of.
inline std::vector<Vector3> Corners(const Mesh& mesh) {
    std::vector<Vector3> places = mesh.Positions(), corners;
    for (int part = 0; part < mesh.SubMeshCount(); part++)
        for (int index : mesh.Indices(part)) corners.push_back(places[std::size_t(index)]);
    return corners;
}

/// What is inside, in cubic metres; less than 0 when the inside is out.
inline float Volume(const Mesh& mesh) {
    std::vector<Vector3> corners = Corners(mesh);
    float sum = 0;
    for (std::size_t i = 0; i < corners.size(); i += 3)
        sum += Dot(corners[i], Cross(corners[i + 1], corners[i + 2]));
    return sum / 6;
}

/// Each edge is there once in each direction.
inline bool IsClosed(const Mesh& mesh) {
    std::vector<Vector3> corners = Corners(mesh);
    auto place = [&](std::size_t i) {
        Vector3 p = corners[i] * 10000;
        return std::array{std::lround(p.x), std::lround(p.y), std::lround(p.z)};
    };
    std::multiset<std::array<std::array<long, 3>, 2>> edges;
    for (std::size_t i = 0; i < corners.size(); i++)
        edges.insert({place(i), place(i % 3 == 2 ? i - 2 : i + 1)});
    return std::ranges::all_of(edges, [&](const auto& edge) {
        return edges.count(edge) == 1 && edges.count({edge[1], edge[0]}) == 1;
    });
}

}  // namespace Zelk
