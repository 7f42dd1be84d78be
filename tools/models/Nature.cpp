// What grows, floats and walks.
#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

/// Blossoms or fruits as they are seen from afar: dots that lie on every so many of the faces of something
/// green, if those look so much up.
Shape MakeDots(const Shape& green, std::size_t step, float leastUp, float mostUp, float radius,
               const Paint& paint) {
    Shape dots;
    for (std::size_t i = 0; i < green.triangles.size(); i += 3 * step) {
        auto at = [&](std::size_t corner) { return green.corners[green.triangles[i + corner]].position; };
        Vector3 outward = Normalized(Cross(at(1) - at(0), at(2) - at(0)));
        if (outward.y < leastUp || outward.y > mostUp) continue;
        // So far away from the face that it does not flicker through them.
        Vector3 middle = (at(0) + at(1) + at(2)) / 3 + outward * 0.06f;
        Vector3 right = Normalized(Cross(Vector3::Up(), outward)) * radius;
        Vector3 up = Cross(outward, right);
        dots.AddFace({middle - right - up * 0.7f, middle + up, middle + right - up * 0.7f}, outward, paint);
    }
    return dots;
}

}  // namespace

/// A trunk and a crown of three to five lumps.
Shape MakeTree(const Part& part) {
    const Kit& kit = part.kit;
    float high = part.Number("high", 8);
    float seed = part.Number("seed", 1);
    int lumps = std::clamp(part.Count("lumps", 4), 1, 7);
    std::vector<Paint> leaves = part.GetPaints("paint", "leaf");
    const Paint& trunk = kit["trunk"];

    Shape shape;
    shape.Add(kit.Lathe({{high * 0.065f, 0}, {high * 0.042f, high * 0.12f}, {high * 0.036f, high * 0.5f}},
                        kit.isFar ? 5 : 6, trunk));
    float radius = high * 0.29f;
    Shape crown = kit.Blob({radius, radius * 0.94f, radius}, 2, 0.2f, seed, leaves[0]).At(0, high * 0.69f, 0);
    for (int i = 1; i < lumps; i++) {
        float angle = seed * 2.4f + float(i) * 2 * pi / float(lumps - 1) + Random(seed + float(i)) * 0.7f;
        float size = radius * (0.56f + 0.16f * Random(seed * 3 + float(i)));
        float y = high * (0.5f + 0.11f * Random(seed * 5 + float(i)));
        Vector3 at{std::cos(angle) * radius * 0.72f, y, std::sin(angle) * radius * 0.72f};
        if (!kit.isFar && i <= 2)
            shape.Add(MakeBar(kit, {0, high * 0.3f, 0}, {at.x * 0.8f, y, at.z * 0.8f}, high * 0.03f, trunk));
        crown.Add(kit.Blob({size, size * 0.9f, size}, 1, 0.2f, seed + float(i),
                           leaves[std::size_t(i) % leaves.size()])
                      .At(at.x, at.y, at.z));
    }
    crown.Fade(high * 0.32f, high * 0.92f, 0.74f).Tint(0.04f, 0.12f, seed);
    if (part.Has("fruits")) {
        Paint fruits = part.GetPaint("fruits", "red");
        Shape ripe;
        if (kit.isFar) ripe = MakeDots(crown, 4, -0.6f, 0.7f, 0.23f, fruits);
        // On the outside of the crown, where somebody could pick them.
        for (std::size_t i = 0; i < crown.corners.size() && !kit.isFar; i += 7) {
            const Corner& leaf = crown.corners[i];
            if (std::hypot(leaf.position.x, leaf.position.z) < radius * 0.8f) continue;
            ripe.Add(kit.Blob({0.17f, 0.17f, 0.17f}, 1, 0, 1, fruits)
                         .At(leaf.position.x, leaf.position.y, leaf.position.z));
        }
        crown.Add(ripe);
    }
    return shape.Add(crown);
}

/// A fir of three or more skirts, each turned a little.
Shape MakePine(const Part& part) {
    const Kit& kit = part.kit;
    float high = part.Number("high", 9);
    float seed = part.Number("seed", 1);
    int skirts = std::clamp(part.Count("skirts", 4), 2, 6);
    Paint needles = part.GetPaint("paint", "pine");
    // Most of the trunk is hidden.
    Shape shape =
        kit.Lathe({{high * 0.045f, 0}, {high * 0.036f, high * 0.3f}}, kit.isFar ? 4 : 6, kit["trunk"]);
    for (int i = 0; i < skirts; i++) {
        float share = float(i) / float(skirts);
        float y = high * (0.17f + 0.7f * share);
        float radius = high * (0.25f - 0.18f * share);
        float top = std::min(high, y + high * (0.8f / float(skirts) + 0.16f));
        std::vector<Vector2> rings = {{radius * 0.5f, y + radius * 0.16f},
                                      {radius, y},
                                      {radius * 0.9f, y + radius * 0.2f},
                                      {radius * 0.36f, Mix(y, top, 0.72f)},
                                      {0.01f, top}};
        if (kit.isFar) rings = {{radius, y}, {0, top}};
        Shape skirt = kit.Lathe(rings, 9, needles, 50);
        // Boughs: every other point of the rim hangs lower.
        for (Corner& corner : skirt.corners) {
            float out = std::hypot(corner.position.x, corner.position.z) / radius;
            float turn = std::atan2(corner.position.z, corner.position.x);
            if (out > 0.8f) corner.position.y += high * 0.016f * std::sin(turn * 4.5f + seed);
            // From afar its underside is a line of single pixels, which would be dots if it were dark.
            if (kit.isFar && corner.normal.y < -0.5f)
                corner.normal = Normalized(Vector3{corner.position.x, 0.3f * radius, corner.position.z});
        }
        skirt.Fade(y - 0.3f, Mix(y, top, 0.8f), 0.74f).Tint(0.05f, 0.1f, seed + float(i));
        shape.Add(skirt.At(0, 0, 0, float(i) * 23 + seed * 40));
    }
    return shape;
}

/// One to five lumps close to the ground, with blossoms if wanted.
Shape MakeBush(const Part& part) {
    const Kit& kit = part.kit;
    float size = part.Number("size", 1);
    float seed = part.Number("seed", 1);
    int lumps = std::clamp(part.Count("lumps", 1), 1, 5);
    Paint leaves = part.GetPaint("paint", "leaf");
    Shape shape;
    for (int i = 0; i < lumps; i++) {
        float radius = size * (i == 0 ? 1 : 0.6f + 0.2f * Random(seed + float(i)));
        float angle = seed + float(i) * 2.3f;
        float away = i == 0 ? 0 : size * 0.95f;
        shape.Add(kit.Blob({radius, radius * 0.78f, radius}, 1, 0.22f, seed + float(i) * 1.7f, leaves)
                      .At(std::cos(angle) * away, radius * 0.42f, std::sin(angle) * away));
    }
    shape.Fade(0, size, 0.72f).Tint(0.04f, 0.1f, seed);
    if (part.Has("blossoms")) {
        Paint blossoms = part.GetPaint("blossoms", "blossom");
        if (kit.isFar) shape.Add(MakeDots(shape, 1, 0.15f, 0.9f, 0.17f, blossoms));
        for (int i = 0; i < 9 && !kit.isFar; i++) {
            float angle = float(i) * 2.4f + seed;
            float up = 0.35f + 0.55f * Random(seed + float(i) * 3);
            float out = std::sqrt(1 - up * up);
            Vector3 normal{std::cos(angle) * out, up, std::sin(angle) * out};
            shape.Add(
                kit.Blob({0.13f, 0.11f, 0.13f}, 0, 0, 1, blossoms)
                    .At(normal.x * size * 1.02f, size * (0.42f + normal.y * 0.78f), normal.z * size * 1.02f));
        }
    }
    return shape;
}

/// A patch of small flowers of one or several colours.
Shape MakeFlowers(const Part& part) {
    const Kit& kit = part.kit;
    float radius = part.Number("radius", 3);
    float seed = part.Number("seed", 1);
    int count = part.Count("count", 24);
    std::vector<Paint> paints = part.GetPaints("paint", "yellow");
    Shape shape;
    for (int i = 0; i < count; i++) {
        if (kit.isFar && i % 2) continue;
        float angle = float(i) * 2.39996f + seed;
        float away =
            radius * std::sqrt((float(i) + 0.5f) / float(count)) * (0.85f + 0.3f * Random(seed + float(i)));
        float high = 0.28f + 0.24f * Random(seed * 7 + float(i));
        Vector3 at{std::cos(angle) * away, high, std::sin(angle) * away * 0.7f};
        const Paint& petals = paints[i % 5 == 0 ? paints.size() - 1 : std::size_t(i) % paints.size()];
        float size = (0.23f + 0.1f * Random(seed * 3 + float(i))) * (kit.isFar ? 1.2f : 1);
        // A shallow cup of four petals round a bright middle, on a stalk. Three are enough from afar.
        std::uint32_t middle = shape.AddCorner(at, Vector3::Up(), petals * 0.82f);
        std::uint32_t rim[4];
        int sides = kit.isFar ? 3 : 4;
        for (int side = 0; side < sides; side++) {
            float turn = angle + float(side) * 2 * pi / float(sides);
            Vector3 out{std::cos(turn), 0, std::sin(turn)};
            rim[side] = shape.AddCorner(at + out * size + Vector3{0, size * 0.45f, 0}, Vector3::Up(), petals);
        }
        for (int side = 0; side < sides; side++)
            shape.AddTriangle(middle, rim[side], rim[(side + 1) % sides]);
        for (float side : {-1.f, 1.f})
            shape.AddFace({{at.x - 0.05f, 0, at.z}, {at.x + 0.05f, 0, at.z}, at}, {0, 0.4f, side},
                          kit["grassDark"]);
    }
    return shape;
}

/// Cotton wool. Lit softly from everywhere.
Shape MakeCloud(const Part& part) {
    const Kit& kit = part.kit;
    float wide = part.Number("wide", 26);
    float seed = part.Number("seed", 1);
    int lumps = std::clamp(part.Count("lumps", 5), 1, 12);
    Paint paint = part.GetPaint("paint", "cloud");
    Shape shape;
    // The biggest lump in the middle, smaller ones to either side in turn.
    float reach[2] = {0, 0};
    float radius = wide * 0.27f;
    for (int i = 0; i < lumps; i++) {
        float side = i % 2 ? 1 : -1;
        float& x = reach[i % 2];
        if (i > 0) x += radius * 0.78f;
        float size = radius * (0.92f + 0.16f * Random(seed + float(i)));
        float z = i == 0 ? 0 : (Random(seed * 3 + float(i)) - 0.5f) * wide * 0.14f;
        // Clouds are always far away, and big.
        int detail = (i == 0 ? 2 : 1) + (kit.isFar && i < 3 ? 1 : 0);
        shape.Add(kit.Blob({size, size * 0.72f, size * 0.85f}, detail, 0.1f, seed + float(i), paint)
                      .At(side * x, size * 0.4f, z));
        if (i == 0) reach[0] = reach[1] = radius * 0.25f;
        if (i % 2 == 0) radius *= 0.74f;
    }
    // A flat belly, as real clouds have.
    for (Corner& corner : shape.corners) {
        if (corner.position.y < 0) corner.position.y *= 0.25f;
        corner.normal = Normalized(corner.normal * 0.6f + Vector3{0, 0.9f, 0});
    }
    return shape;
}

/// The same figure as it is seen from 25 m on, where it is still 60 pixels high: everything is in its place,
/// with as few sides as possible.
Shape MakePersonFromAfar(const Part& part) {
    // Outlines stay as they are given here.
    Kit kit(part.kit.GetPaints(), false);
    Paint coat = part.GetPaint("coat", "red");
    Paint trousers = part.GetPaint("trousers", "slate");
    Paint skin = part.GetPaint("skin", "skin");
    Paint hair = part.GetPaint("hair", "woodDark");
    bool hasSkirt = part.Flag("skirt", false);
    constexpr float round = 75;
    Shape shape;
    for (float side : {-1.f, 1.f}) {
        float x = side * (hasSkirt ? 0.12f : 0.11f);
        shape.Add(MakeBar(kit, {x, 0.05f, 0}, {x, hasSkirt ? 0.4f : 0.85f, 0}, hasSkirt ? 0.13f : 0.19f,
                          hasSkirt ? skin : trousers));
        shape.Add(kit.Prism({{-0.1f, 0}, {0.21f, 0}, {0.04f, 0.14f}}, 0.18f, 0, kit["dark"])
                      .At(side * 0.12f, 0, 0, -90));
        // The hand is where the sleeve ends.
        Vector3 shoulder{side * 0.25f, 1.2f, 0}, hand{side * 0.37f, 0.72f, 0.06f};
        // Arms have an edge toward the body. A whole side would be dark there, and show as single pixels.
        auto addArm = [&](Vector3 from, Vector3 to, float half, const Paint& paint) {
            Shape arm = kit.Prism({{side * half, half}, {side * half, -half}, {-side * half, 0}},
                                  Distance(from, to), 0, paint);
            // Light goes softly round the other sides, which are as thin when seen from the front.
            for (Corner& corner : arm.corners)
                if (std::abs(corner.normal.z) < 0.5f)
                    corner.normal =
                        Normalized(corner.normal * 0.4f + Vector3{side, corner.position.y / half, 0});
            shape.Add(arm.Turned(-90, 0, 0),
                      Matrix4x4::Compose((from + to) / 2, Quaternion::FromTo(Vector3::Up(), to - from),
                                         Vector3::One()));
        };
        addArm(hand, shoulder, 0.065f, coat);
        addArm(hand + (hand - shoulder) * 0.24f, hand, 0.06f, skin);
        // An eye.
        shape.AddFace({{side * 0.085f - 0.04f, 1.5f, 0.235f},
                       {side * 0.085f + 0.04f, 1.5f, 0.235f},
                       {side * 0.085f, 1.585f, 0.235f}},
                      Vector3::Forward(), kit["dark"]);
    }
    if (hasSkirt) shape.Add(kit.Lathe({{0.35f, 0.32f}, {0.2f, 0.85f}}, 6, trousers, round));
    shape.Add(kit.Lathe({{0.26f, 0.66f}, {0.29f, 1.12f}, {0, 1.4f}}, 6, coat, round));
    // Hair covers the half of the head that is up and behind. Both are open where they meet, or a dark rim
    // would show there.
    Shape head =
        kit.Lathe({{0, -0.25f}, {0.19f, -0.16f}, {0.245f, 0}}, 6, skin, round).LeaveOut(Vector3::Up());
    head.Add(kit.Lathe({{0.245f, 0}, {0.21f, 0.2f}, {0, 0.32f}}, 6, hair, round).LeaveOut(-Vector3::Up()));
    head = head.Turned(-45, 0, 0).At(0, 1.55f, 0);
    if (part.Has("hat")) {
        Paint hat = part.GetPaint("hat", "dark");
        for (Corner& corner : head.corners) corner.position.y = std::min(corner.position.y, 1.69f);
        shape.Add(kit.Lathe({{0.34f, 1.67f}, {0, 1.8f}}, 6, hat, round));
        shape.Add(kit.Lathe({{0.22f, 1.7f}, {0.18f, 1.93f}}, 6, hat, round));
    }
    // What looks down is not seen from there.
    return shape.Add(head).LeaveOut(-Vector3::Up());
}

/// A wooden figure with painted clothes, 1.75 m tall.
Shape MakePerson(const Part& part) {
    const Kit& kit = part.kit;
    if (kit.isFar) return MakePersonFromAfar(part);
    Paint coat = part.GetPaint("coat", "red");
    Paint trousers = part.GetPaint("trousers", "slate");
    Paint skin = part.GetPaint("skin", "skin");
    Paint hair = part.GetPaint("hair", "woodDark");
    bool hasSkirt = part.Flag("skirt", false);
    Shape shape;
    if (hasSkirt) {
        shape.Add(kit.Lathe({{0.34f, 0.32f}, {0.2f, 0.85f}}, 8, trousers));
        for (float side : {-1.f, 1.f})
            shape.Add(kit.Lathe({{0.08f, 0}, {0.07f, 0.4f}}, 5, skin).At(side * 0.12f, 0, 0));
    } else {
        for (float side : {-1.f, 1.f})
            shape.Add(kit.Lathe({{0.11f, 0.06f}, {0.13f, 0.8f}}, 6, trousers).At(side * 0.12f, 0, 0));
    }
    for (float side : {-1.f, 1.f}) {
        shape.Add(kit.Box({0.17f, 0.1f, 0.3f}, 0, kit["dark"]).At(side * 0.12f, 0, 0.05f));
        shape.Add(MakeBar(kit, {side * 0.25f, 1.2f, 0}, {side * 0.37f, 0.72f, 0.06f}, 0.13f, coat));
        shape.Add(kit.Blob({0.08f, 0.08f, 0.08f}, 0, 0, 1, skin).At(side * 0.38f, 0.68f, 0.07f));
    }
    shape.Add(kit.Lathe({{0.23f, 0.66f}, {0.27f, 0.8f}, {0.27f, 1.1f}, {0.2f, 1.26f}, {0.05f, 1.35f}}, 8,
                        coat, 70));
    shape.Add(kit.Blob({0.23f, 0.25f, 0.23f}, 1, 0, 1, skin).At(0, 1.55f, 0));
    for (float side : {-1.f, 1.f})
        shape.Add(kit.Blob({0.027f, 0.04f, 0.02f}, 0, 0, 1, kit["dark"]).At(side * 0.085f, 1.53f, 0.205f));
    if (part.Has("hat")) {
        Paint hat = part.GetPaint("hat", "dark");
        shape.Add(kit.Lathe({{0.33f, 1.66f}, {0.32f, 1.7f}, {0.21f, 1.72f}, {0.19f, 1.9f}, {0.12f, 1.94f}}, 9,
                            hat));
    }
    // Hair: a cap a little bigger than the head, further back.
    Shape cap = kit.Blob({0.25f, 0.25f, 0.25f}, 1, 0, 1, hair).At(0, 1.6f, -0.05f);
    // It ends in the brim of a hat.
    return shape.Add(part.Has("hat") ? cap.Within({-1, 0, -1}, {1, 1.69f, 1}, hair) : cap);
}

}  // namespace ModelTool
