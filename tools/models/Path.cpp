#include "Path.h"

#include <algorithm>

namespace ModelTool {

Path::Path(std::vector<Vector3> points, bool isClosed) : points(std::move(points)), isClosed(isClosed) {
    distances.push_back(0);
    int stretches = int(this->points.size()) - (isClosed ? 0 : 1);
    for (int i = 0; i < stretches; i++)
        distances.push_back(distances.back() + Engine::Distance(Point(i), Point(i + 1)));
}

Vector3 Path::Point(int station) const { return points[std::size_t(station) % points.size()]; }

Vector3 Path::Direction(int stretch) const {
    int count = CountStretches();
    stretch = isClosed ? (stretch + count) % count : std::clamp(stretch, 0, count - 1);
    return Normalized(Point(stretch + 1) - Point(stretch));
}

Vector3 Path::Right(int station) const {
    Vector3 before = Direction(station - 1);
    Vector3 right = Normalized(Cross(Vector3::Up(), Normalized(before + Direction(station))));
    float narrowing = Dot(right, Normalized(Cross(Vector3::Up(), before)));
    return right / std::max(narrowing, 0.5f);
}

Matrix4x4 Path::At(float distance) const {
    if (isClosed) distance = std::fmod(std::fmod(distance, Length()) + Length(), Length());
    auto next = std::upper_bound(distances.begin() + 1, distances.end() - 1, distance);
    int stretch = int(next - distances.begin()) - 1;
    Vector3 direction = Direction(stretch);
    Vector3 place = Point(stretch) + direction * (distance - distances[std::size_t(stretch)]);
    return Matrix4x4::Compose(place, Quaternion::LookRotation(direction), Vector3::One());
}

Path Path::Shifted(float right) const {
    std::vector<Vector3> shifted;
    for (int i = 0; i < int(points.size()); i++) shifted.push_back(Point(i) + Right(i) * right);
    return Path(std::move(shifted), isClosed);
}

Path Path::Rounded(float radius) const {
    std::vector<Vector3> rounded;
    for (int i = 0; i < CountStretches(); i++) {
        Vector3 in = Direction(i - 1);
        Vector3 out = Direction(i);
        float turn = std::acos(std::clamp(Dot(in, out), -1.f, 1.f));
        if (turn < 0.1f) {
            rounded.push_back(Point(i));
            continue;
        }
        // The arc touches both lines at the same distance from the corner.
        float away = radius * std::tan(turn / 2);
        Vector3 start = Point(i) - in * away;
        Vector3 toMiddle = Normalized(out - in) * (radius / std::cos(turn / 2));
        Vector3 middle = Point(i) + toMiddle;
        constexpr int steps = 6;
        for (int k = 0; k <= steps; k++) {
            float share = turn * float(k) / steps;
            rounded.push_back(middle + (start - middle) * std::cos(share) + in * (radius * std::sin(share)));
        }
    }
    return Path(std::move(rounded), true);
}

Path Path::Divided(float longest) const {
    std::vector<Vector3> divided;
    for (int i = 0; i < CountStretches(); i++) {
        int count = std::max(1, int(std::ceil(Engine::Distance(Point(i), Point(i + 1)) / longest - 0.01f)));
        for (int k = 0; k < count; k++)
            divided.push_back(Mix(Point(i), Point(i + 1), float(k) / float(count)));
    }
    if (!isClosed) divided.push_back(points.back());
    return Path(std::move(divided), isClosed);
}

Path Path::WithStations(std::vector<float> wanted) const {
    wanted.insert(wanted.end(), distances.begin(), distances.end());
    std::ranges::sort(wanted);
    std::vector<Vector3> stations;
    float last = -1;
    for (float distance : wanted) {
        if (distance < last + 0.01f || distance < 0 || distance > Length()) continue;
        stations.push_back(At(distance).Position());
        last = distance;
    }
    return Path(std::move(stations), false);
}

std::vector<std::pair<int, int>> CutPath(const Path& path) {
    constexpr float pieceLength = 30;
    std::vector<std::pair<int, int>> pieces;
    int from = 0;
    for (int i = 2; i <= path.CountStretches(); i += 2)
        if (path.Distance(i) - path.Distance(from) >= pieceLength) {
            pieces.push_back({from, i});
            from = i;
        }
    if (from < path.CountStretches()) pieces.push_back({from, path.CountStretches()});
    return pieces;
}

void AddCurve(std::vector<Vector3>& points, Vector3 from, Vector3 control1, Vector3 control2, Vector3 to) {
    float length = Distance(from, control1) + Distance(control1, control2) + Distance(control2, to);
    int count = std::max(4, int(length / 3));
    for (int i = 1; i <= count; i++) {
        float t = float(i) / float(count);
        float u = 1 - t;
        points.push_back(from * (u * u * u) + control1 * (3 * u * u * t) + control2 * (3 * u * t * t) +
                         to * (t * t * t));
    }
}

}  // namespace ModelTool
