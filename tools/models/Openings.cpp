// Windows, doors and shop fronts.
#include "Openings.h"

#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

std::optional<Paint> ReadOptionalPaint(const Part& part, const char* word) {
    if (!part.Has(word)) return std::nullopt;
    return part.GetPaint(word, "white");
}

/// Round an opening that lies `depth` behind the front of its frame. The corners' normals lean outward, which
/// looks rounded. Without depth, only the front is there.
void AddFrame(Shape& shape, float wide, float high, float rim, float front, float depth, const Paint& paint) {
    Vector2 inner[4] = {{-wide / 2, 0}, {-wide / 2, high}, {wide / 2, high}, {wide / 2, 0}};
    constexpr Vector2 corners[4] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};
    constexpr Vector2 sides[4] = {{-1, 0}, {0, 1}, {1, 0}, {0, -1}};
    for (int i = 0; i < 4; i++) {
        int next = (i + 1) % 4;
        auto add = [&](int corner, float outward, float z, Vector3 normal) {
            Vector2 at = inner[corner] + corners[corner] * outward;
            return shape.AddCorner({at.x, at.y, z}, Normalized(normal), paint);
        };
        Vector3 out{sides[i].x, sides[i].y, 0};
        Vector3 forward = Vector3::Forward();
        shape.AddQuad(add(i, rim, front, forward + 0.5f * out), add(next, rim, front, forward + 0.5f * out),
                      add(next, 0, front, forward), add(i, 0, front, forward));
        if (depth <= 0) continue;
        shape.AddQuad(add(i, rim, 0, out), add(next, rim, 0, out),
                      add(next, rim, front, out + 0.5f * forward), add(i, rim, front, out + 0.5f * forward));
        shape.AddQuad(add(i, 0, front, -out), add(next, 0, front, -out), add(next, 0, front - depth, -out),
                      add(i, 0, front - depth, -out));
    }
}

}  // namespace

WindowLook ReadWindow(const Part& part) {
    return {.frame = part.GetPaint("frames", "white"),
            .shutters = ReadOptionalPaint(part, "shutters"),
            .flowers = ReadOptionalPaint(part, "flowers")};
}

Shape Window(const Kit& kit, const WindowLook& look) {
    Shape shape;
    float wide = look.wide;
    float high = look.high;
    if (kit.isFar) {
        shape.Add(kit.Panel(wide + 0.34f, high + 0.34f, look.frame).At(0, -0.17f, 0.06f));
        shape.Add(kit.Glass(wide, high).At(0, 0, 0.12f));
        if (look.shutters)
            for (float side : {-1.f, 1.f})
                shape.Add(kit.Panel(wide * 0.5f, high + 0.1f, *look.shutters)
                              .At(side * (wide * 0.75f + 0.2f), 0, 0.08f));
        if (look.flowers) shape.Add(kit.Panel(wide + 0.2f, 0.35f, *look.flowers).At(0, -0.1f, 0.3f));
        return shape;
    }
    AddFrame(shape, wide, high, 0.16f, 0.14f, 0.1f, look.frame);
    shape.Add(kit.Glass(wide, high).At(0, 0, 0.05f));
    // Glazing bars need no ends. In one plane they would flicker where they cross.
    shape.Add(kit.Panel(0.09f, high, look.frame).At(0, 0, 0.11f));
    shape.Add(kit.Panel(wide, 0.09f, look.frame).At(0, high * 0.58f, 0.125f));
    shape.Add(kit.Box({wide + 0.6f, 0.14f, 0.34f}, 0, look.frame).At(0, -0.22f, 0.14f));
    if (look.shutters)
        for (float side : {-1.f, 1.f})
            shape.Add(kit.Box({wide * 0.5f, high + 0.16f, 0.1f}, 0, *look.shutters)
                          .At(side * (wide * 0.75f + 0.2f), -0.05f, 0.05f));
    if (look.flowers) {
        shape.Add(kit.Box({wide + 0.2f, 0.28f, 0.36f}, 0, kit["woodDark"]).At(0, -0.14f, 0.32f));
        for (int i = 0; i < 3; i++) {
            float x = float(i - 1) * (wide + 0.1f) / 3;
            shape.Add(kit.Blob({0.24f, 0.2f, 0.2f}, 0, 0.2f, float(i), i == 1 ? kit["leaf"] : *look.flowers)
                          .At(x, 0.2f, 0.33f));
        }
    }
    return shape;
}

Shape Door(const Kit& kit, const Paint& leaf, const Paint& canopy) {
    Shape shape;
    if (kit.isFar) {
        AddFrame(shape, 1.14f, 2.1f, 0.17f, 0.08f, 0, kit["white"]);
        shape.Add(kit.Panel(1.14f, 2.1f, leaf).At(0, 0, 0.08f));
        shape = shape.At(0, 0.25f, 0);
    } else {
        AddFrame(shape, 1.14f, 2.1f, 0.17f, 0.14f, 0.1f, kit["white"]);
        shape = shape.At(0, 0.25f, 0);
        shape.Add(kit.Panel(1.14f, 2.1f, leaf).At(0, 0.25f, 0.05f));
        shape.Add(kit.Glass(0.6f, 0.55f).At(0, 1.5f, 0.07f));
        shape.Add(kit.Box({0.07f, 0.07f, 0.1f}, 0, kit["yellow"]).At(0.42f, 1.15f, 0.1f));
        shape.Add(kit.Box({0.16f, 0.26f, 0.16f}, 0, kit["lamp"]).At(0.98f, 1.9f, 0.14f));
    }
    shape.Add(kit.Box({2.2f, 0.16f, 1.1f}, 0.06f, canopy).Turned(12, 0, 0).At(0, 2.62f, 0.5f));
    shape.Add(kit.Box({1.8f, 0.25f, 1.1f}, 0.08f, kit["stone"]).At(0, 0, 0.55f));
    return shape;
}

Shape MakeWindow(const Part& part) {
    WindowLook look = ReadWindow(part);
    look.wide = part.Number("wide", look.wide);
    look.high = part.Number("high", look.high);
    return Window(part.kit, look);
}

Shape MakeDoor(const Part& part) {
    return Door(part.kit, part.GetPaint("paint", "blue"), part.GetPaint("canopy", "brick"));
}

/// Big panes and a door, as wide as wanted, with a shining sign above.
Shape MakeShopFront(const Part& part) {
    const Kit& kit = part.kit;
    float wide = part.Number("wide", 6);
    Paint frame = part.GetPaint("frames", "white");
    Paint sign = part.GetPaint("sign", "brick");
    sign.glow = std::max(sign.glow, 0.15f);
    Shape shape;
    int panes = std::max(2, int(std::lround((wide - 1.3f) / 1.5f)));
    float pane = (wide - 1.3f) / float(panes);
    int door = panes / 2;
    for (int i = 0; i <= panes; i++) {
        float x = -wide / 2 + (float(i) + 0.5f) * pane + (i > door ? 1.3f - pane : 0);
        if (i == door) x = -wide / 2 + float(i) * pane + 0.65f;
        bool isDoor = i == door;
        float width = (isDoor ? 1.3f : pane) - 0.16f;
        float low = isDoor ? 0.2f : 0.7f;
        Shape opening;
        if (!kit.isFar) AddFrame(opening, width - 0.1f, 2.5f - low, 0.13f, 0.14f, 0.1f, frame);
        opening.Add(kit.Glass(width - 0.1f, 2.5f - low).At(0, 0, kit.isFar ? 0.12f : 0.05f));
        if (isDoor && !kit.isFar)
            opening.Add(kit.Box({0.07f, 0.5f, 0.1f}, 0, kit["yellow"]).At(width / 2 - 0.2f, 0.8f, 0.08f));
        shape.Add(opening.At(x, low, 0));
    }
    if (kit.isFar) shape.Add(kit.Panel(wide, 2.5f, frame).At(0, 0.2f, 0.06f));
    shape.Add(kit.Box({wide * 0.78f, 0.66f, 0.2f}, 0.08f, sign).At(0, 3.26f, 0.08f));
    shape.Add(kit.Box({wide * 0.78f - 0.3f, 0.3f, 0.06f}, 0.02f, kit["white"]).At(0, 3.44f, 0.19f));
    shape.Add(kit.Box({1.6f, 0.22f, 0.8f}, 0.06f, kit["stone"])
                  .At(-wide / 2 + float(door) * pane + 0.65f, 0, 0.4f));
    return shape;
}

/// Striped cloth that slopes to the front, with an edge that hangs down.
Shape MakeAwning(const Part& part) {
    const Kit& kit = part.kit;
    float wide = part.Number("wide", 4);
    float deep = part.Number("deep", 1.5f);
    std::vector<Paint> paints = part.GetPaints("paint", "brick");
    if (paints.size() == 1) paints.push_back(kit["white"]);
    float fall = deep * 0.42f;
    Shape shape;
    int stripes = std::max(2, int(std::lround(wide / 0.62f)));
    for (int i = 0; i < stripes; i++) {
        float left = (float(i) / float(stripes) - 0.5f) * wide;
        float right = (float(i + 1) / float(stripes) - 0.5f) * wide;
        const Paint& paint = paints[std::size_t(i) % paints.size()];
        Vector3 top{0, 1, 0.4f};
        shape.AddFace({{left, 0, 0}, {right, 0, 0}, {right, -fall, deep}, {left, -fall, deep}}, top, paint);
        float middle = (left + right) / 2;
        float low = -fall - 0.3f;
        Vector3 front{0, 0.2f, 1};
        if (kit.isFar)
            shape.AddFace({{left, -fall, deep}, {right, -fall, deep}, {right, low, deep}, {left, low, deep}},
                          front, paint);
        else
            shape.AddFace({{left, -fall, deep},
                           {right, -fall, deep},
                           {right, low + 0.1f, deep},
                           {middle, low - 0.04f, deep},
                           {left, low + 0.1f, deep}},
                          front, paint);
    }
    Paint shade = paints[0] * 0.75f;
    shape.AddFace({{-wide / 2, -0.03f, 0},
                   {wide / 2, -0.03f, 0},
                   {wide / 2, -fall - 0.03f, deep - 0.02f},
                   {-wide / 2, -fall - 0.03f, deep - 0.02f}},
                  {0, -1, -0.4f}, shade);
    for (float side : {-1.f, 1.f}) {
        float x = side * wide / 2;
        shape.AddFace({{x, 0, 0}, {x, -fall, deep}, {x, -fall - 0.22f, deep}, {x, -0.22f, 0}}, {side, 0, 0},
                      paints[0]);
    }
    return shape;
}

}  // namespace ModelTool
