// Tracks, roads and everything else that follows a way or covers the board.
#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

// Rails are this far apart, and their heads this high above the ground.
constexpr float gauge = 1.44f;
constexpr float railHeight = 0.84f;
constexpr float bedHeight = 0.5f;

/// One side of the ballast after the other, a little uneven.
std::vector<Edge> BedSection(const Kit& kit, float half) {
    Paint stones = kit["ballast"];
    Paint shade = stones * 0.88f;
    return {{{-half - 1.6f, -0.02f}, {-half - 0.5f, bedHeight - 0.08f}, shade},
            {{-half - 0.5f, bedHeight - 0.08f}, {-half + 0.3f, bedHeight + 0.02f}, stones},
            {{-half + 0.3f, bedHeight + 0.02f}, {0, bedHeight}, stones},
            {{0, bedHeight}, {half - 0.3f, bedHeight + 0.02f}, stones},
            {{half - 0.3f, bedHeight + 0.02f}, {half + 0.5f, bedHeight - 0.08f}, stones},
            {{half + 0.5f, bedHeight - 0.08f}, {half + 1.6f, -0.02f}, shade}};
}

std::vector<Edge> RailSection(const Kit& kit) {
    std::vector<Edge> section;
    Paint side = kit["rail"] * 0.72f;
    for (float x : {-gauge / 2, gauge / 2}) {
        section.push_back({{x - 0.13f, bedHeight + 0.1f}, {x - 0.1f, railHeight}, side});
        section.push_back({{x - 0.1f, railHeight}, {x + 0.1f, railHeight}, kit["rail"]});
        section.push_back({{x + 0.1f, railHeight}, {x + 0.13f, bedHeight + 0.1f}, side});
    }
    return section;
}

Shape Sleeper(const Kit& kit, const Paint& wood) {
    constexpr float wide = 2.5f, high = 0.2f, deep = 0.55f;
    if (!kit.isFar) return kit.Box({wide, high, deep}, 0, wood);
    // Only its underside is left out: the next piece of the track may be seen from near.
    Shape sleeper = kit.Panel(wide, deep, wood).Turned(-90, 0, 0).At(0, high, deep / 2);
    for (float turn : {0.f, 180.f}) {
        sleeper.Add(kit.Panel(wide, high, wood).At(0, 0, deep / 2).Turned(0, turn, 0));
        sleeper.Add(kit.Panel(deep, high, wood).At(0, 0, wide / 2).Turned(0, turn + 90, 0));
    }
    return sleeper;
}

}  // namespace

/// Bed, sleepers and rails along a path on the ground. Cars run 0.84 m above it.
Shape MakeTrack(const Part& part) {
    const Kit& kit = part.kit;
    Path path = part.GetPath("path", part.Flag("closed", false)).Divided(4);
    int tracks = std::clamp(part.Count("tracks", 1), 1, 4);
    float between = part.Number("between", 3.2f);
    float half = float(tracks - 1) * between / 2 + 2;

    std::vector<Path> ways;
    for (int i = 0; i < tracks; i++)
        ways.push_back(path.Shifted((float(i) - float(tracks - 1) / 2) * between));
    Shape shape;
    for (auto [from, to] : CutPath(path)) {
        shape.BeginPiece();
        shape.Add(kit.Sweep(path, BedSection(kit, half), from, to).Tint(0, 0.22f, 3));
        for (const Path& way : ways) {
            shape.Add(kit.Sweep(way, RailSection(kit), from, to));
            // Sleepers keep their distance across the pieces, and where a closed track ends at its beginning.
            float spacing = 1.25f;
            if (way.IsClosed()) spacing = way.Length() / std::max(1.f, std::round(way.Length() / spacing));
            int first = int(std::ceil((way.Distance(from) - 0.01f) / spacing));
            for (int i = first; float(i) * spacing < way.Distance(to) - 0.01f; i++) {
                Paint wood = kit["sleeper"] * (0.82f + 0.36f * Random(float(i) * 1.7f));
                shape.Add(Sleeper(kit, wood).At(0, bedHeight - 0.04f, 0), way.At(float(i) * spacing));
            }
        }
    }
    return shape;
}

/// A carriageway with a pavement on either side. Side roads join at openings: pairs of how far along the
/// path, and how wide.
Shape MakeRoad(const Part& part) {
    const Kit& kit = part.kit;
    Path path = part.GetPath("path", false);
    float half = part.Number("wide", 5) / 2;
    float pavement = part.Number("pavement", 1.1f);
    const Paint& asphalt = kit["road"];

    struct Opening {
        float side, from, to;
    };
    std::vector<Opening> openings;
    std::vector<float> stations;
    for (float side : {-1.f, 1.f}) {
        std::vector<float> numbers = part.Numbers(side < 0 ? "leftOpenings" : "rightOpenings", 0);
        if (numbers.size() % 2) part.Fail("openings are pairs: how far along the path, and how wide");
        for (std::size_t i = 0; i < numbers.size(); i += 2) {
            openings.push_back({side, numbers[i] - numbers[i + 1] / 2, numbers[i] + numbers[i + 1] / 2});
            stations.push_back(openings.back().from);
            stations.push_back(openings.back().to);
        }
    }
    path = path.WithStations(stations).Divided(4);

    std::vector<Edge> middle = {{{-half, 0.08f}, {0, 0.11f}, asphalt}, {{0, 0.11f}, {half, 0.08f}, asphalt}};
    auto sideSection = [&](float side) {
        std::vector<Edge> section = {
            {{half, 0.08f}, {half + 0.04f, 0.22f}, kit["stone"]},
            {{half + 0.04f, 0.22f}, {half + 0.28f, 0.22f}, kit["stone"]},
            {{half + 0.28f, 0.22f}, {half + pavement, 0.22f}, kit["paving"]},
            {{half + pavement, 0.22f}, {half + pavement + 0.05f, -0.02f}, kit["paving"]}};
        if (side > 0) return section;
        for (Edge& edge : section) edge = {{-edge.to.x, edge.to.y}, {-edge.from.x, edge.from.y}, edge.paint};
        return section;
    };
    auto isOpen = [&](int stretch, float side) {
        float at = (path.Distance(stretch) + path.Distance(stretch + 1)) / 2;
        return std::ranges::any_of(openings, [&](const Opening& opening) {
            return opening.side == side && at > opening.from && at < opening.to;
        });
    };
    auto hasPavement = [&](int stretch, float side) {
        int count = path.CountStretches();
        if (path.IsClosed()) stretch = (stretch + count) % count;
        return pavement > 0 && stretch >= 0 && stretch < count && !isOpen(stretch, side);
    };
    // What one sees where a pavement ends, before an opening or with the road.
    auto addEnd = [&](Shape& piece, int station, float side, float toward) {
        Vector3 right = path.Right(station);
        auto at = [&](float x, float y) {
            return path.Point(station) + right * (side * x) + Vector3{0, y, 0};
        };
        piece.AddFace({at(half, 0), at(half, 0.08f), at(half + 0.04f, 0.22f), at(half + pavement, 0.22f),
                       at(half + pavement + 0.05f, 0)},
                      Cross(right, Vector3::Up()) * toward, kit["stone"]);
    };
    Shape shape;
    for (auto [from, to] : CutPath(path)) {
        shape.BeginPiece();
        Shape piece = kit.Sweep(path, middle, from, to);
        for (float side : {-1.f, 1.f})
            for (int i = from; i < to; i++) {
                if (hasPavement(i, side)) {
                    piece.Add(kit.Sweep(path, sideSection(side), i, i + 1));
                    if (!hasPavement(i - 1, side)) addEnd(piece, i, side, -1);
                    if (!hasPavement(i + 1, side)) addEnd(piece, i + 1, side, 1);
                }
                // Where a side road joins, its asphalt begins at ours.
                if (isOpen(i, side)) {
                    Edge join{{half, 0.08f}, {half + pavement + 0.1f, 0.08f}, asphalt};
                    if (side < 0) join = {{-join.to.x, 0.08f}, {-join.from.x, 0.08f}, asphalt};
                    piece.Add(kit.Sweep(path, {join}, i, i + 1));
                }
            }
        piece.Tint(0, 0.05f, 2);
        if (part.Flag("dashes", true))
            for (int i = int(std::ceil(path.Distance(from) / 4.6f));
                 (float(i) + 0.5f) * 4.6f < path.Distance(to); i++) {
                // So high that the road does not flicker through it.
                float high = kit.isFar ? 0.17f : 0.13f;
                Shape dash = kit.Panel(0.2f, 2, kit["white"]).Turned(-90, 0, 0).At(0, high, 1);
                piece.Add(dash, path.At((float(i) + 0.25f) * 4.6f));
            }
        shape.Add(piece);
    }
    return shape;
}

/// Flat boards or slabs side by side, centred on the origin, each of a slightly different light.
Shape MakePlanks(const Part& part) {
    std::vector<float> size = part.Numbers("size", 2);
    std::vector<float> plank = part.Numbers("plank", 2);
    if (size.size() != 2 || plank.size() != 2 || std::min({size[0], size[1], plank[0], plank[1]}) <= 0)
        part.Fail("planks need \"size\" and \"plank\": [wide, deep]");
    float gap = part.Number("gap", 0.05f);
    Paint paint = part.GetPaint("paint", "wood");
    Paint joint = part.GetPaint("joint", "woodDark");
    int columns = std::max(1, int(std::lround(size[0] / plank[0])));
    int rows = std::max(1, int(std::lround(size[1] / plank[1])));
    if (columns * rows > 10000) part.Fail("these are too many planks");
    float wide = size[0] / float(columns);
    float deep = size[1] / float(rows);
    // Big floors are cut into pieces of some columns.
    int piece = std::max(1, int(200 / wide));
    Shape shape;
    auto flat = [&](float left, float right, float back, float front, const Paint& first, const Paint& last) {
        std::uint32_t corners[4] = {shape.AddCorner({left, 0, back}, Vector3::Up(), first),
                                    shape.AddCorner({left, 0, front}, Vector3::Up(), last),
                                    shape.AddCorner({right, 0, front}, Vector3::Up(), last),
                                    shape.AddCorner({right, 0, back}, Vector3::Up(), first)};
        shape.AddQuad(corners[0], corners[1], corners[2], corners[3]);
    };
    for (int column = 0; column < columns; column++) {
        if (columns > piece && column % piece == 0) shape.BeginPiece();
        float left = (float(column) - float(columns) / 2) * wide;
        float light = 0.92f + 0.16f * Random(float(column) * 3.7f);
        for (int row = 0; row < rows; row++) {
            float back = (float(row) - float(rows) / 2) * deep;
            auto paintAt = [&](int end) {
                return paint * (light * (0.96f + 0.08f * Random(float(column * 131 + end))));
            };
            // Grain runs on from plank to plank.
            flat(left, left + wide - gap, back, back + deep, paintAt(row), paintAt(row + 1));
            // Far away, lines as thin as this would flicker.
            auto jointAt = [&](float z) {
                Paint faded = joint;
                faded.color = Mix(joint.color, paint.color, SmoothStep(100, 260, std::hypot(left, z)));
                return faded;
            };
            flat(left + wide - gap, left + wide, back, back + deep, jointAt(back), jointAt(back + deep));
        }
    }
    return shape;
}

/// The stone mouth of a tunnel for a double track, facing +z, and the dark way in.
Shape MakePortal(const Part& part) {
    const Kit& kit = part.kit;
    float radius = part.Number("wide", 10.2f) / 2;
    const Paint& stone = kit["stone"];
    float spring = 3;
    float flat = 0.78f;
    float top = spring + radius * flat + 2.1f;
    float side = radius + 2.6f;
    auto archAt = [&](float x) { return spring + flat * std::sqrt(std::max(0.f, radius * radius - x * x)); };

    Shape shape;
    for (float end : {-1.f, 1.f}) {
        shape.Add(kit.Box({2.2f, 5, 1.5f}, 0.12f, stone).At(end * (radius + 0.55f), 0, 0));
        shape.Add(kit.Box({1.3f, top + 0.2f, 1.9f}, 0.14f, stone * 1.04f).At(end * (side - 0.2f), 0, 0));
        shape.Add(kit.Box({1.7f, 0.5f, 2.3f}, 0.12f, stone * 0.94f).At(end * (side - 0.2f), top + 0.2f, 0));
    }
    constexpr int stones = 11;
    for (int i = 0; i < stones; i++) {
        float angle = 180 * (float(i) + 0.5f) / stones;
        bool isKey = i == stones / 2;
        float high = isKey ? 1.7f : 1.2f;
        // Neighbours overlap, and one of them must lie in front.
        float deep = isKey ? 2.3f : i % 2 ? 2.08f : 2;
        Shape block = kit.Box({1.62f, high, deep}, 0.1f, stone * (i % 2 ? 1.08f : 0.95f)).At(0, -0.5f, 0);
        shape.Add(
            block.Turned(0, 0, angle - 90)
                .At(std::cos(Radians(angle)) * radius, spring + std::sin(Radians(angle)) * radius * flat, 0));
    }
    // The wall above the arch, in courses of blocks; each column ends behind the stones of the arch.
    int columns = int(2 * side / 1.1f);
    auto footAt = [&](float x) { return std::abs(x) < radius + 1 ? archAt(x) + 0.3f : 0; };
    for (int i = 0; i < columns; i++) {
        float left = -side + 2 * side * float(i) / float(columns);
        float right = left + 2 * side / float(columns);
        float low = std::max(footAt(left), footAt(right));
        float shift = i % 2 ? 0.5f : 0;
        for (float y = top; y > low;) {
            float next = std::floor(y - shift - 0.01f) + shift;
            bool isLast = next < low + 0.1f;
            Paint block = stone * (0.93f + 0.12f * Random(float(i) * 9.1f + next));
            shape.AddFace({{left, isLast ? footAt(left) : next, 0.4f},
                           {left, y, 0.4f},
                           {right, y, 0.4f},
                           {right, isLast ? footAt(right) : next, 0.4f}},
                          Vector3::Forward(), block);
            y = isLast ? low : next;
        }
    }
    // Wings hold the hill back.
    for (float end : {-1.f, 1.f})
        shape.Add(kit.Prism({{end * side, 0},
                             {end * side, top - 0.4f},
                             {end * (side + 6), 2.2f},
                             {end * (side + 6), 0}},
                            0.9f, 0.1f, stone * 0.97f)
                      .At(0, 0, -0.1f));
    // Between the pillars: corners inside them would be dark, and the whole ledge with them.
    shape.Add(kit.Box({2 * side - 2.12f, 0.55f, 2}, 0.12f, stone * 1.03f).At(0, top - 0.1f, 0));

    // Lining and floor: they get dark on their way in, so that it looks long.
    Paint darkness = kit["dark"] * 0.35f;
    darkness.gloss = 0;
    bool isOpen = part.Flag("open", false);
    float depth = isOpen ? 4 : 10;
    std::vector<Vector2> lining = {{-radius, 0}, {-radius, spring}};
    for (int i = 1; i < 10; i++) {
        float angle = pi * (1 - float(i) / 10);
        lining.push_back({std::cos(angle) * radius, spring + std::sin(angle) * radius * flat});
    }
    lining.insert(lining.end(), {{radius, spring}, {radius, 0}, {-radius, 0}});
    for (std::size_t i = 0; i + 1 < lining.size(); i++) {
        Vector2 middle = (lining[i] + lining[i + 1]) / 2;
        Vector3 inward = Normalized(Vector3{-middle.x, 2.5f - middle.y, 0});
        auto corner = [&](Vector2 at, float z, const Paint& paint) {
            return shape.AddCorner({at.x, at.y, z}, inward, paint);
        };
        shape.AddQuad(corner(lining[i], 0.5f, stone * 0.7f), corner(lining[i + 1], 0.5f, stone * 0.7f),
                      corner(lining[i + 1], -depth, darkness), corner(lining[i], -depth, darkness));
    }
    if (!isOpen) {
        shape.Add(kit.Panel(2 * radius, spring + radius, darkness).At(0, 0, -depth));
        return shape;
    }
    // What comes behind it is larger. Who rides there sees the light at the end, and dark walls around it.
    auto outward = [&](Vector2 at) {
        return Vector2{at.x * 1.5f, at.y + 0.25f * std::max(at.y - spring, 0.f)};
    };
    for (std::size_t i = 0; i + 1 < lining.size(); i++) {
        Vector2 ring[] = {lining[i], lining[i + 1], outward(lining[i + 1]), outward(lining[i])};
        auto corner = [&](int index) { return Vector3{ring[index].x, ring[index].y, -depth}; };
        shape.AddFace({corner(0), corner(1), corner(2), corner(3)}, -Vector3::Forward(), darkness);
    }
    return shape;
}

}  // namespace ModelTool
