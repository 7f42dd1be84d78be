#pragma once

#include <utility>
#include <vector>

#include "engine/math/Matrix.h"

namespace ModelTool {

using namespace Engine;

/// A way over the ground, as tracks, roads and edges follow it: stations joined by straight lines.
class Path {
public:
    Path() = default;
    Path(std::vector<Vector3> points, bool isClosed);

    const std::vector<Vector3>& Points() const { return points; }
    bool IsClosed() const { return isClosed; }
    float Length() const { return distances.back(); }
    /// How many straight lines there are.
    int CountStretches() const { return int(distances.size()) - 1; }

    /// Stations count on past the end of a closed path.
    Vector3 Point(int station) const;
    /// To the right at a station; longer than 1 in sharp bends, so that widths stay as they are.
    Vector3 Right(int station) const;
    float Distance(int station) const { return distances[std::size_t(station)]; }
    /// Where one is after that many metres, looking along the path.
    Matrix4x4 At(float distance) const;

    /// The same way, further to the right.
    Path Shifted(float right) const;
    /// With an arc in place of every corner. The path must be closed.
    Path Rounded(float radius) const;
    /// With stations at most this far apart.
    Path Divided(float longest) const;
    /// With a station exactly at each of these distances. The path must be open.
    Path WithStations(std::vector<float> wanted) const;

private:
    Vector3 Direction(int stretch) const;

    std::vector<Vector3> points;
    /// Of each station from the start; for closed paths one more.
    std::vector<float> distances;
    bool isClosed = false;
};

/// The stretches of a path in pieces of about the same length, an even number in each: from, to. A long way
/// is drawn piece by piece.
std::vector<std::pair<int, int>> CutPath(const Path& path);

/// Adds points along a Bezier curve, without its first one.
void AddCurve(std::vector<Vector3>& points, Vector3 from, Vector3 control1, Vector3 control2, Vector3 to);

}  // namespace ModelTool
