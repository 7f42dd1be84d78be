// The ground of a board: grass, hills, and earth where the board cuts through a hill.
#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

float Cross(Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; }

/// A closed line seen from above: x and z.
class Outline {
public:
    explicit Outline(const Path& path) {
        for (const Vector3& point : path.Points()) points.push_back({point.x, point.z});
        float area = 0;
        for (std::size_t i = 0; i < points.size(); i++)
            area += Cross(points[i], points[(i + 1) % points.size()]);
        // Outside is to the right of the way along it.
        if (area < 0) std::ranges::reverse(points);
    }

    const std::vector<Vector2>& Points() const { return points; }

    struct Nearest {
        Vector2 point;
        /// Metres to the inside, negative outside.
        float depth;
    };
    Nearest Find(Vector2 place) const {
        Nearest nearest{{}, 1e9f};
        bool isInside = false;
        for (std::size_t i = 0; i < points.size(); i++) {
            Vector2 a = points[i];
            Vector2 b = points[(i + 1) % points.size()];
            Vector2 closest = a + (b - a) * Clamp01(Dot(place - a, b - a) / SquaredLength(b - a));
            float distance = Distance(place, closest);
            if (distance < nearest.depth) nearest = {closest, distance};
            if ((a.y > place.y) != (b.y > place.y) &&
                place.x < a.x + (b.x - a.x) * (place.y - a.y) / (b.y - a.y))
                isInside = !isInside;
        }
        if (!isInside) nearest.depth *= -1;
        return nearest;
    }

private:
    std::vector<Vector2> points;
};

struct Hill {
    Outline outline;
    float height;
    /// How far inside its outline the hill is fully high.
    float slope;
    /// Share of the height by which the top goes up and down.
    float bumps;
};

/// A tunnel's mouth: the ground in front of it is flat, and the hill behind begins at its wall.
struct Mouth {
    Vector2 place;
    Vector2 facing;

    static constexpr float half = 7.6f;
    /// So far aside, behind the wings, the hill has come down to the ground in front.
    static constexpr float halfWithWings = half + 5;
    static constexpr float wallTop = 9.0f;
    /// Metres ahead.
    static constexpr float hillBegins = -0.6f;

    float Ahead(Vector2 from) const { return Dot(from - place, facing); }
    float Aside(Vector2 from) const { return std::abs(Cross(from - place, facing)); }
};

class Ground {
public:
    explicit Ground(const Part& part)
        : kit(part.kit), outline(ReadOutline(part)), cell(std::max(0.5f, part.Number("cell", 2))) {
        static const Part::Aliases none;
        if (const Data* words = part.TryFind("edge")) {
            Part section(part.kit, *words, none);
            edge = ReadSection(section);
            section.CheckWords();
        }
        if (const Data* list = part.TryFind("hills"))
            for (const Data& item : list->Items()) ReadHill(part, item);
        if (const Data* list = part.TryFind("portals"))
            for (const Data& item : list->Items()) {
                std::vector<float> numbers = ReadNumbers(item, 3, 3);
                float turn = Radians(numbers[2]);
                mouths.push_back({{numbers[0], numbers[1]}, {std::sin(turn), std::cos(turn)}});
            }
    }

    Shape Make() {
        LayGrid();
        constexpr int pieceCells = 12;
        for (int row = 0; row < rows; row += pieceCells)
            for (int column = 0; column < columns; column += pieceCells) {
                shape.BeginPiece();
                AddPiece(column, row, std::min(column + pieceCells, columns),
                         std::min(row + pieceCells, rows));
            }
        AddRim();
        return std::move(shape);
    }

private:
    static Path ReadOutline(const Part& part) {
        Path path = part.GetPath("outline", true);
        float radius = part.Number("corner", 0);
        return radius > 0 ? path.Rounded(radius) : path;
    }

    void ReadHill(const Part& part, const Data& data) {
        static const Part::Aliases none;
        Part words(part.kit, data, none);
        std::vector<float> at = words.Numbers("at", 2);
        float radius = words.Number("radius", 20);
        std::vector<Vector3> circle;
        for (int i = 0; i < 24 && !at.empty(); i++) {
            float angle = 2 * pi * float(i) / 24;
            circle.push_back({at[0] + radius * std::cos(angle), 0, at[1] + radius * std::sin(angle)});
        }
        hills.push_back({Outline(at.empty() ? words.GetPath("outline", true) : Path(std::move(circle), true)),
                         words.Number("height", 8), std::max(0.1f, words.Number("slope", 10)),
                         words.Number("bumps", 0.3f)});
        words.CheckWords();
    }

    float Height(Vector2 at) const {
        float height = 0;
        float rough = Noise({at.x * 0.11f, 0, at.y * 0.11f});
        for (const Hill& hill : hills) {
            float depth = hill.outline.Find(at).depth;
            if (depth <= 0) continue;
            height += hill.height * SmoothStep(0, hill.slope, depth + 3 * (rough - 0.5f) * Clamp01(depth)) *
                      (1 + hill.bumps * (2 * rough - 1));
        }
        for (const Mouth& mouth : mouths) {
            float ahead = mouth.Ahead(at);
            float near = SmoothStep(Mouth::halfWithWings, Mouth::half, mouth.Aside(at));
            if (ahead > -0.5f)
                height *= 1 - near * SmoothStep(30, 20, ahead);
            else
                height = Mix(height, std::max(height, Mouth::wallTop), near * SmoothStep(-16, -6, ahead));
        }
        return height;
    }

    Vector3 Normal(Vector2 at) const {
        constexpr float step = 0.7f;
        return Normalized(Vector3{Height({at.x - step, at.y}) - Height({at.x + step, at.y}), 2 * step,
                                  Height({at.x, at.y - step}) - Height({at.x, at.y + step})});
    }

    Paint Grass(Vector2 at, float up) const {
        float wide = Noise({at.x * 0.12f, 1, at.y * 0.12f});
        float fine = Noise({at.x * 0.55f, 5, at.y * 0.55f});
        Paint paint = kit["grass"];
        paint.color = Mix(kit["grassDark"].color, paint.color, SmoothStep(0.25f, 0.6f, wide));
        paint.color = Mix(paint.color, kit["grassDry"].color, SmoothStep(0.62f, 0.85f, wide) * 0.6f);
        // Earth shows where it is steep.
        paint.color = Mix(paint.color, kit["earth"].color, SmoothStep(0.62f, 0.38f, up) * 0.8f);
        return paint * (0.93f + 0.14f * fine);
    }

    struct Knot {
        std::uint32_t corner = 0;
        /// On the board, not moved to its rim or to a tunnel.
        bool isFree = false;
        bool isOnBoard = false;
    };

    Knot& At(int column, int row) {
        return knots[std::size_t(row) * std::size_t(columns + 1) + std::size_t(column)];
    }

    void LayGrid() {
        Vector2 low{1e9f, 1e9f};
        Vector2 high{-1e9f, -1e9f};
        for (Vector2 point : outline.Points()) {
            low = {std::min(low.x, point.x), std::min(low.y, point.y)};
            high = {std::max(high.x, point.x), std::max(high.y, point.y)};
        }
        columns = std::clamp(int(std::lround((high.x - low.x) / cell)), 1, 400);
        rows = std::clamp(int(std::lround((high.y - low.y) / cell)), 1, 400);
        knots.resize(std::size_t(columns + 1) * std::size_t(rows + 1));
        for (int row = 0; row <= rows; row++)
            for (int column = 0; column <= columns; column++) {
                Vector2 place{Mix(low.x, high.x, float(column) / float(columns)),
                              Mix(low.y, high.y, float(row) / float(rows))};
                Knot& knot = At(column, row);
                Outline::Nearest rim = outline.Find(place);
                knot.isOnBoard = rim.depth > cell * 0.3f;
                knot.isFree = knot.isOnBoard;
                if (!knot.isOnBoard) place = rim.point;
                Vector2 slope = place;
                for (const Mouth& mouth : mouths)
                    if (mouth.Aside(place) < Mouth::halfWithWings + 2 * cell &&
                        std::abs(mouth.Ahead(place) - Mouth::hillBegins) < cell * 0.5f) {
                        // The hill begins in a straight line behind the wall.
                        place = place - mouth.facing * (mouth.Ahead(place) - Mouth::hillBegins);
                        slope = place - mouth.facing;
                        knot.isFree = false;
                    }
                Vector3 normal = Normal(slope);
                knot.corner =
                    shape.AddCorner({place.x, Height(place), place.y}, normal, Grass(place, normal.y));
            }
    }

    /// Whose wall stands in that cell, between flat ground and the hill. Null for most.
    const Mouth* TryFindWall(const std::uint32_t (&corners)[4]) const {
        Vector2 middle;
        for (std::uint32_t corner : corners) {
            Vector3 at = shape.corners[corner].position;
            middle += Vector2{at.x, at.z} / 4;
        }
        auto wall = std::ranges::find_if(mouths, [&](const Mouth& mouth) {
            return mouth.Aside(middle) < Mouth::halfWithWings + cell &&
                   std::abs(mouth.Ahead(middle)) < 2 * cell;
        });
        return wall == mouths.end() ? nullptr : &*wall;
    }

    /// The parts of a cell before and behind a wall, without what would stand upright between them.
    void AddBesideWall(const Mouth& mouth, const std::uint32_t (&corners)[4]) {
        for (float side : {-1.f, 1.f}) {
            std::vector<std::uint32_t> part;
            for (std::uint32_t corner : corners) {
                Vector3 at = shape.corners[corner].position;
                float ahead = mouth.Ahead({at.x, at.z}) - Mouth::hillBegins;
                constexpr float close = 0.01f;
                if (side * ahead < -close) continue;
                if (side > 0 && ahead < close && mouth.Aside({at.x, at.z}) < Mouth::halfWithWings) {
                    Vector2 before = Vector2{at.x, at.z} + mouth.facing * 0.2f;
                    Vector3 normal = Normal(before + mouth.facing);
                    corner = shape.AddCorner({at.x, Height(before), at.z}, normal, Grass(before, normal.y));
                }
                part.push_back(corner);
            }
            for (std::size_t i = 2; i < part.size(); i++) shape.AddTriangle(part[0], part[i - 1], part[i]);
        }
    }

    void AddCell(int column, int row) {
        const Knot* knot[4] = {&At(column, row), &At(column + 1, row), &At(column + 1, row + 1),
                               &At(column, row + 1)};
        if (std::ranges::none_of(knot, &Knot::isOnBoard)) return;
        std::uint32_t corners[4];
        for (int i = 0; i < 4; i++) corners[i] = knot[i]->corner;
        if (const Mouth* wall = TryFindWall(corners)) return AddBesideWall(*wall, corners);
        // Neighbours are divided in different directions, which hides the grid.
        int first = (column + row) % 2;
        shape.AddQuad(corners[first], corners[first + 1], corners[first + 2], corners[(first + 3) % 4]);
    }

    /// Four cells can be one from afar when nothing special lies in them and it hides none of their corners:
    /// the sun sees the far level, which would shade the near one there.
    bool IsCoarse(int column, int row) {
        if (!kit.isFar || column < 0 || row < 0 || column + 2 > columns || row + 2 > rows) return false;
        for (int i = 0; i < 9; i++)
            if (!At(column + i % 3, row + i / 3).isFree) return false;
        auto height = [&](int x, int z) { return shape.corners[At(column + x, row + z).corner].position.y; };
        // A straight line from one corner through above that knot.
        auto hides = [&](int x, int z, int knotX, int knotZ) {
            constexpr float most = 0.05f;
            float line = (height(x, z) + height(2 * knotX - x, 2 * knotZ - z)) / 2;
            return line > height(knotX, knotZ) + most;
        };
        return !hides(0, 0, 1, 0) && !hides(0, 0, 0, 1) && !hides(2, 2, 1, 2) && !hides(2, 2, 2, 1) &&
               !hides(0, 0, 1, 1) && !hides(2, 0, 1, 1);
    }

    void AddPiece(int left, int back, int right, int front) {
        for (int row = back; row < front; row += 2)
            for (int column = left; column < right; column += 2) {
                if (!IsCoarse(column, row)) {
                    for (int i = 0; i < 4; i++)
                        if (column + i % 2 < right && row + i / 2 < front)
                            AddCell(column + i % 2, row + i / 2);
                    continue;
                }
                // The rim goes through the middle of a side where the neighbour may be a finer one.
                constexpr int rim[8][2] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}, {1, 2}, {0, 2}, {0, 1}};
                std::vector<std::uint32_t> corners;
                for (auto [x, z] : rim) {
                    bool isMiddle = x == 1 || z == 1;
                    int nextColumn = column + 2 * (x - 1);
                    int nextRow = row + 2 * (z - 1);
                    bool isJoined = nextColumn >= left && nextColumn < right && nextRow >= back &&
                                    nextRow < front && IsCoarse(nextColumn, nextRow);
                    if (!isMiddle || !isJoined) corners.push_back(At(column + x, row + z).corner);
                }
                if (corners.size() == 4) {
                    shape.AddQuad(corners[0], corners[1], corners[2], corners[3]);
                    continue;
                }
                std::uint32_t middle = At(column + 1, row + 1).corner;
                for (std::size_t i = 0; i < corners.size(); i++)
                    shape.AddTriangle(middle, corners[i], corners[(i + 1) % corners.size()]);
            }
    }

    /// What holds the ground, with a lip of grass on top, all round in pieces.
    void AddRim() {
        std::vector<Vector3> points;
        for (Vector2 point : outline.Points()) points.push_back({point.x, 0, point.y});
        Path frame = Path(std::move(points), true).Divided(20);
        // Each end of a piece is a station of both, at every level.
        Path flat = frame.Divided(kit.isFar ? 4 : 2);
        points = flat.Points();
        for (Vector3& point : points) point.y = Height({point.x, point.z});
        Path lip(std::move(points), true);
        int begin = 0;
        for (auto [from, to] : CutPath(frame)) {
            int end = begin;
            while (flat.Distance(end) < frame.Distance(to) - 0.01f) end++;
            shape.BeginPiece();
            shape.Add(kit.Sweep(frame, edge, from, to));
            AddLip(lip, begin, end);
            begin = end;
        }
    }

    /// Below it lie layers of earth where a hill is cut.
    void AddLip(const Path& rim, int from, int to) {
        // On a hill, a wide border would come and go on the uneven ground.
        bool isOnHill = false;
        for (int i = from; i <= to; i++) isOnHill |= rim.Point(i).y > 0.05f;
        Paint lip = kit["grassDark"];
        shape.Add(kit.Sweep(
            rim,
            {{{isOnHill ? -0.1f : -0.5f, isOnHill ? 0.04f : 0.02f}, {0.12f, 0}, kit["grass"] * 0.95f},
             {{0.12f, 0}, {0.26f, -0.16f}, lip},
             {{0.26f, -0.16f}, {0.22f, -0.55f}, lip * 0.85f}},
            from, to));
        const Paint layers[] = {kit["earth"], kit["earth"] * 0.86f, kit["earth"] * 0.95f,
                                kit["earth"] * 0.74f};
        for (int i = from; i < to; i++) {
            if (std::max(rim.Point(i).y, rim.Point(i + 1).y) < 0.05f) continue;
            for (int layer = 0; layer < 4; layer++) {
                auto corner = [&](int station, int line) {
                    Vector3 at = rim.Point(station) + rim.Right(station) * 0.1f;
                    float wave =
                        line % 4 ? 0.1f * (Noise({at.x * 0.3f, float(line), at.z * 0.3f}) - 0.5f) : 0;
                    float bottom = -0.5f;
                    at.y = Mix(at.y - 0.3f, bottom, float(line) / 4 + wave);
                    return shape.AddCorner(at, rim.Right(station), layers[layer]);
                };
                shape.AddQuad(corner(i, layer), corner(i + 1, layer), corner(i + 1, layer + 1),
                              corner(i, layer + 1));
            }
        }
    }

    const Kit& kit;
    Outline outline;
    /// Cross-section of what holds the ground.
    std::vector<Edge> edge;
    float cell;
    std::vector<Hill> hills;
    std::vector<Mouth> mouths;

    Shape shape;
    std::vector<Knot> knots;
    int columns = 0;
    int rows = 0;
};

}  // namespace

Shape MakeGround(const Part& part) { return Ground(part).Make(); }

}  // namespace ModelTool
