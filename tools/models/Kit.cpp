#include "Kit.h"

#include <algorithm>
#include <map>

#include "engine/base/Errors.h"

namespace ModelTool {

const Paint& Kit::operator[](const std::string& name) const {
    if (const Paint* paint = paints.TryFind(name)) return *paint;
    throw KeyNotFoundError("paints.yaml lacks \"" + name + "\", which a part of this model needs");
}

Shape Kit::Box(Vector3 size, float bevel, const Paint& paint) const {
    Shape shape;
    Vector3 half = size / 2;
    if (isFar && bevel < 0.3f) bevel = 0;
    bevel = std::min({bevel, half.x * 0.98f, half.y * 0.98f, half.z * 0.98f});

    // Each of the eight corners has one corner for each of its three faces.
    std::uint32_t corners[8][3];
    for (int i = 0; i < 8; i++) {
        Vector3 side{i & 1 ? 1.f : -1.f, i & 2 ? 1.f : -1.f, i & 4 ? 1.f : -1.f};
        for (int axis = 0; axis < 3; axis++) {
            Vector3 inward = side * bevel;
            inward[axis] = 0;
            Vector3 normal;
            normal[axis] = side[axis];
            corners[i][axis] = shape.AddCorner(side * half - inward + Vector3{0, half.y, 0}, normal, paint);
        }
    }
    for (int axis = 0; axis < 3; axis++) {
        int next = 1 << (axis + 1) % 3;
        int last = 1 << (axis + 2) % 3;
        for (int first : {0, 1 << axis})
            shape.AddQuad(corners[first][axis], corners[first | next][axis],
                          corners[first | next | last][axis], corners[first | last][axis]);
    }
    if (bevel <= 0) return shape;
    // From above, the thin lower bevel of a beam is a line of single pixels, which would be dots if it were
    // as dark as the underside. So it takes the light of the side that it ends.
    bool isThin = bevel < 0.15f;
    auto edge = [&](int corner, int axis, int other) {
        if (!isThin || axis != 1 || corner & 2) return corners[corner][axis];
        const Corner& side = shape.corners[corners[corner][other]];
        return shape.AddCorner(shape.corners[corners[corner][axis]].position, side.normal, paint);
    };
    for (int axis = 0; axis < 3; axis++) {
        int b = (axis + 1) % 3;
        int c = (axis + 2) % 3;
        for (int side = 0; side < 4; side++) {
            int first = (side & 1) << b | side >> 1 << c;
            int second = first | 1 << axis;
            shape.AddQuad(edge(first, b, c), edge(first, c, b), edge(second, c, b), edge(second, b, c));
        }
    }
    for (int i = 0; i < 8; i++) shape.AddTriangle(corners[i][0], edge(i, 1, 0), corners[i][2]);
    return shape;
}

Shape Kit::Panel(float width, float height, const Paint& paint) const {
    Shape shape;
    float x = width / 2;
    shape.AddFace({{-x, 0, 0}, {-x, height, 0}, {x, height, 0}, {x, 0, 0}}, Vector3::Forward(), paint);
    return shape;
}

Shape Kit::Glass(float width, float height) const {
    Shape pane = Panel(width, height, (*this)["glass"]);
    constexpr float light[4] = {1.05f, 1.75f, 1.3f, 0.85f};
    for (std::size_t i = 0; i < 4; i++) pane.corners[i].paint = pane.corners[i].paint * light[i];
    return pane;
}

Shape Kit::Prism(std::vector<Vector2> outline, float depth, float bevel, const Paint& paint) const {
    Shape shape;
    std::size_t count = outline.size();
    float area = 0;
    for (std::size_t i = 0; i < count; i++) {
        Vector2 a = outline[i];
        Vector2 b = outline[(i + 1) % count];
        area += a.x * b.y - a.y * b.x;
    }
    if (area < 0) std::ranges::reverse(outline);

    float half = depth / 2;
    bevel = isFar && bevel < 0.3f ? 0 : std::min(bevel, half * 0.9f);
    std::vector<Vector2> along(count);
    std::vector<Vector2> outward(count);
    for (std::size_t i = 0; i < count; i++) {
        along[i] = Normalized(outline[(i + 1) % count] - outline[i]);
        outward[i] = {along[i].y, -along[i].x};
    }
    // Each corner of the outline becomes two, a bevel apart, at the sides and again at the caps.
    std::vector<std::uint32_t> sides[2];
    std::vector<std::uint32_t> caps[2];
    for (int end = 0; end < 2; end++) {
        float toward = end ? 1 : -1;
        for (std::size_t i = 0; i < count; i++) {
            std::size_t before = (i + count - 1) % count;
            auto add = [&](Vector2 at, Vector2 normal) {
                Vector2 inner = at - normal * bevel;
                sides[end].push_back(
                    shape.AddCorner({at.x, at.y, toward * (half - bevel)}, {normal.x, normal.y, 0}, paint));
                caps[end].push_back(
                    shape.AddCorner({inner.x, inner.y, toward * half}, {0, 0, toward}, paint));
            };
            add(outline[i] - along[before] * bevel, outward[before]);
            add(outline[i] + along[i] * bevel, outward[i]);
            // In a sharp corner the inner ones would pass one another, and a splinter would stand out. A
            // notch has only one, from which all of the cap is in sight.
            Vector3& first = shape.corners[caps[end][2 * i]].position;
            Vector3& second = shape.corners[caps[end][2 * i + 1]].position;
            Vector2 way = along[before] + along[i];
            bool isNotch = Dot(along[i], outward[before]) > 0.001f;
            if (isNotch || Dot(second - first, {way.x, way.y, 0}) < 0) first = second = (first + second) / 2;
        }
    }
    for (std::size_t i = 0; i < 2 * count; i++) {
        std::size_t next = (i + 1) % (2 * count);
        shape.AddQuad(sides[0][i], sides[0][next], sides[1][next], sides[1][i]);
        for (int end = 0; end < 2; end++)
            shape.AddQuad(sides[end][i], sides[end][next], caps[end][next], caps[end][i]);
    }
    for (auto& cap : caps)
        for (std::size_t i = 1; i + 1 < 2 * count; i++) shape.AddTriangle(cap[0], cap[i], cap[i + 1]);
    return shape;
}

Shape Kit::Lathe(const std::vector<Vector2>& given, int sides, const Paint& paint, float crease) const {
    std::vector<Vector2> rings = given;
    if (isFar) {
        // Big ones stay as round as they are.
        float widest = std::ranges::max(rings, {}, &Vector2::x).x;
        if (widest < 1) sides = std::min(sides, widest < 0.2f ? 4 : widest < 0.6f ? 6 : 8);
        // Small steps in the outline are not seen.
        for (std::size_t i = 1; i + 1 < rings.size();) {
            Vector2 along = Normalized(rings[i + 1] - rings[i - 1]);
            Vector2 from = rings[i] - rings[i - 1];
            bool isSmall = std::abs(along.x * from.y - along.y * from.x) < std::min(0.16f * widest, 0.08f);
            if (isSmall)
                rings.erase(rings.begin() + std::ptrdiff_t(i));
            else
                i++;
        }
    }
    if (rings.front().x > 0.01f) rings.insert(rings.begin(), {0, rings.front().y});
    if (rings.back().x > 0.01f) rings.push_back({0, rings.back().y});

    Shape shape;
    for (std::size_t ring = 0; ring < rings.size(); ring++)
        for (int side = 0; side < sides; side++) {
            float angle = 2 * pi * float(side) / float(sides);
            Vector2 round{std::cos(angle), std::sin(angle)};
            // Only to tell outside from inside; Smooth makes the final ones.
            Vector2 slope = rings[std::min(ring + 1, rings.size() - 1)] - rings[ring > 0 ? ring - 1 : 0];
            shape.AddCorner({rings[ring].x * round.x, rings[ring].y, rings[ring].x * round.y},
                            Normalized(Vector3{slope.y * round.x, -slope.x, slope.y * round.y}), paint);
        }
    // From afar, a flat end needs no corner in its middle: one of its rim takes that place.
    auto closeFromRim = [&](std::size_t middle, std::size_t rim) {
        if (rings[middle].x > 0 || rings[middle].y != rings[rim].y) return;
        std::size_t count = std::size_t(sides);
        for (std::size_t i = 0; i < count; i++)
            shape.corners[middle * count + i].position = shape.corners[rim * count].position;
    };
    if (isFar) {
        closeFromRim(0, 1);
        closeFromRim(rings.size() - 1, rings.size() - 2);
    }
    for (std::size_t ring = 0; ring + 1 < rings.size(); ring++)
        for (int side = 0; side < sides; side++) {
            std::uint32_t low = std::uint32_t(ring) * std::uint32_t(sides);
            std::uint32_t high = low + std::uint32_t(sides);
            std::uint32_t a = std::uint32_t(side);
            std::uint32_t b = std::uint32_t((side + 1) % sides);
            shape.AddQuad(low + a, low + b, high + b, high + a);
        }
    return shape.Smooth(crease);
}

Shape Kit::Blob(Vector3 radii, int detail, float lumps, float seed, const Paint& paint) const {
    if (isFar) detail = std::max(0, detail - 1);
    // An icosahedron, its faces divided into four as often as wanted.
    float t = (1 + std::sqrt(5.f)) / 2;
    std::vector<Vector3> points = {{-1, t, 0},  {1, t, 0},  {-1, -t, 0}, {1, -t, 0}, {0, -1, t},  {0, 1, t},
                                   {0, -1, -t}, {0, 1, -t}, {t, 0, -1},  {t, 0, 1},  {-t, 0, -1}, {-t, 0, 1}};
    std::vector<std::uint32_t> faces = {0, 11, 5,  0, 5,  1, 0, 1, 7, 0, 7,  10, 0, 10, 11, 1, 5, 9, 5, 11,
                                        4, 11, 10, 2, 10, 7, 6, 7, 1, 8, 3,  9,  4, 3,  4,  2, 3, 2, 6, 3,
                                        6, 8,  3,  8, 9,  4, 9, 5, 2, 4, 11, 6,  2, 10, 8,  6, 7, 9, 8, 1};
    for (Vector3& point : points) point = Normalized(point);
    for (int step = 0; step < detail; step++) {
        std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> middles;
        auto middle = [&](std::uint32_t a, std::uint32_t b) {
            auto [entry, isNew] = middles.try_emplace(std::minmax(a, b), std::uint32_t(points.size()));
            if (isNew) points.push_back(Normalized(points[a] + points[b]));
            return entry->second;
        };
        std::vector<std::uint32_t> finer;
        for (std::size_t i = 0; i < faces.size(); i += 3) {
            std::uint32_t a = faces[i], b = faces[i + 1], c = faces[i + 2];
            std::uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
            finer.insert(finer.end(), {a, ab, ca, b, bc, ab, c, ca, bc, ab, bc, ca});
        }
        faces = std::move(finer);
    }
    Shape shape;
    Vector3 offset{seed * 3.7f, seed * 1.3f, seed * 2.9f};
    for (Vector3 point : points) {
        float size = 1 + lumps * (Noise(point * 1.9f + offset) * 2 - 1);
        shape.AddCorner(point * radii * size, point, paint);
    }
    for (std::size_t i = 0; i < faces.size(); i += 3) shape.AddTriangle(faces[i], faces[i + 1], faces[i + 2]);
    return shape.Smooth(80);
}

Shape Kit::Sweep(const Path& path, const std::vector<Edge>& section) const {
    return Sweep(path, section, 0, path.CountStretches());
}

Shape Kit::Sweep(const Path& path, const std::vector<Edge>& section, int from, int to) const {
    Shape shape;
    for (const Edge& edge : section) {
        Vector2 along = Normalized(edge.to - edge.from);
        std::uint32_t first = std::uint32_t(shape.corners.size());
        for (int station = from; station <= to; station++) {
            Vector3 right = path.Right(station);
            Vector3 normal = Normalized(Normalized(right) * -along.y + Vector3{0, along.x, 0});
            for (Vector2 end : {edge.from, edge.to})
                shape.AddCorner(path.Point(station) + right * end.x + Vector3{0, end.y, 0}, normal,
                                edge.paint);
        }
        for (std::uint32_t i = 0; i < std::uint32_t(to - from); i++)
            shape.AddQuad(first + 2 * i, first + 2 * i + 1, first + 2 * i + 3, first + 2 * i + 2);
    }
    return shape;
}

Shape Kit::Loft(const Hull& hull, float crease) const {
    Shape shape;
    const std::vector<Vector2>& profile = hull.profile;
    float bottom = profile.front().y;
    auto point = [&](const Hull::Section& section, std::size_t index, float side) {
        Vector2 at = profile[index];
        return Vector3{side * at.x * section.width, bottom + (at.y - bottom) * section.height, section.z};
    };
    for (std::size_t i = 0; i + 1 < hull.sections.size(); i++) {
        // Outward is away from a line through the middle.
        float height = (hull.sections[i].height + hull.sections[i + 1].height) / 2;
        float middle = bottom + (profile.back().y - bottom) * height / 2;
        const std::vector<Paint>& paints = hull.paints[std::min(i, hull.paints.size() - 1)];
        for (std::size_t line = 0; line + 1 < profile.size(); line++)
            for (float side : {-1.f, 1.f}) {
                Vector3 a = point(hull.sections[i], line, side);
                Vector3 b = point(hull.sections[i], line + 1, side);
                Vector3 c = point(hull.sections[i + 1], line + 1, side);
                Vector3 d = point(hull.sections[i + 1], line, side);
                Vector3 outward = Cross(c - a, d - b);
                if (Dot(outward, {a.x + c.x, a.y + c.y - 2 * middle, 0}) < 0) outward = -outward;
                shape.AddFace({a, b, c, d}, outward * 1e3f, paints[std::min(line, paints.size() - 1)]);
            }
    }
    auto close = [&](const Hull::Section& section, float toward, const Paint& paint) {
        for (std::size_t line = 0; line + 1 < profile.size(); line++)
            shape.AddFace({point(section, line, -1), point(section, line + 1, -1),
                           point(section, line + 1, 1), point(section, line, 1)},
                          {0, 0, toward}, paint);
    };
    close(hull.sections.front(), -1, hull.rear);
    close(hull.sections.back(), 1, hull.front);
    return shape.Smooth(crease);
}

}  // namespace ModelTool
