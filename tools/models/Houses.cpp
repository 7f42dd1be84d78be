// Houses and what stands out of them.
#include <algorithm>
#include <array>

#include "Openings.h"
#include "Parts.h"
#include "Roof.h"

namespace ModelTool {
namespace {

constexpr float floorHeight = 2.9f;
/// Where walls begin: the top of the stone that they stand on.
constexpr float foot = 0.45f;

/// One side of a house, facing +z, standing at y: divided by storeys, so that lamps and shade lie softly on
/// it.
Shape Wall(const Kit& kit, float wide, float y, float height, const Paint& paint) {
    Shape shape;
    int columns = kit.isFar ? 1 : std::max(2, int(std::lround(wide / 3.2f)) / 2 * 2);
    int rows = kit.isFar ? 1 : std::max(1, int(std::lround(height / floorHeight)));
    auto corner = [&](int column, int row) {
        float x = (float(column) / float(columns) - 0.5f) * wide;
        // The outer corners of a house are a little round.
        float lean = column == 0 ? -0.45f : column == columns ? 0.45f : 0;
        return shape.AddCorner({x, y + height * float(row) / float(rows), 0}, Normalized(Vector3{lean, 0, 1}),
                               paint);
    };
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++)
            shape.AddQuad(corner(column, row), corner(column, row + 1), corner(column + 1, row + 1),
                          corner(column + 1, row));
    return shape;
}

/// A board on a wall, facing +z; its lower edge is centred on the origin. Toward the wall it is round, above
/// and below: a flat side there would be a thin line, often a black one, and from afar dashes.
Shape Board(float wide, float high, float out, const Paint& paint) {
    Shape shape;
    const float round = std::min(0.05f, high / 4);
    const std::array<Vector3, 4> lines = {{{0, 0, 0}, {0, round, out}, {0, high - round, out}, {0, high, 0}}};
    // As many as the gable has, so that the same shade lies on both. Only its upper edge is a little darker,
    // or nobody would see it below a gable of its own paint.
    constexpr int columns = 4;
    for (Vector3 line : lines)
        for (int i = 0; i <= columns; i++)
            shape.AddCorner(line + Vector3{(float(i) / columns - 0.5f) * wide, 0, 0}, Vector3::Forward(),
                            line.y < high ? paint : paint * 0.85f);
    for (std::uint32_t line = 0; line < 3; line++)
        for (std::uint32_t i = 0; i < columns; i++) {
            std::uint32_t first = line * (columns + 1) + i, above = first + columns + 1;
            shape.AddQuad(first, above, above + 1, first + 1);
        }
    for (float side : {-1.f, 1.f}) {
        Vector3 end{side * wide / 2, 0, 0};
        shape.AddFace({end + lines[0], end + lines[1], end + lines[2], end + lines[3]}, {side, 0, 0}, paint);
    }
    return shape;
}

/// The triangle between a wall and its roof, facing +z, with a board at its foot and a little window.
Shape Gable(const Kit& kit, float wide, float rise, const Paint& paint, const Paint& trim,
            const WindowLook& look, bool hasWindow) {
    Shape shape;
    // Only the top lies deep in the shade of the roof.
    std::uint32_t top = shape.AddCorner({0, rise, 0}, Vector3::Forward(), paint);
    constexpr int columns = 4;
    std::uint32_t foot[columns + 1];
    for (int i = 0; i <= columns; i++)
        foot[i] = shape.AddCorner({(float(i) / columns - 0.5f) * wide, 0, 0}, Vector3::Forward(), paint);
    for (int i = 0; i < columns; i++) shape.AddTriangle(foot[i], top, foot[i + 1]);
    shape.Add(kit.isFar ? kit.Panel(wide, 0.24f, trim).At(0, -0.12f, 0.08f)
                        : Board(wide, 0.22f, 0.07f, trim).At(0, -0.11f, 0));
    if (!hasWindow || rise < 2.2f) return shape;
    WindowLook small;
    small.wide = 0.8f;
    small.high = 0.75f;
    small.frame = look.frame;
    return shape.Add(Window(kit, small).At(0, rise * 0.25f, 0));
}

/// Puts windows on one wall, but for where the door is.
void AddWindows(Shape& shape, const Shape& window, float wallLength, float spacing, int floors, float out,
                float turn, float doorAt = 1e9f) {
    int count = std::max(1, int(wallLength / spacing));
    for (int storey = 0; storey < floors; storey++)
        for (int i = 0; i < count; i++) {
            float along = (float(i) - float(count - 1) / 2) * wallLength / float(count);
            if (storey == 0 && std::abs(along - doorAt) < 1.9f) continue;
            shape.Add(window.At(along, 1.35f + float(storey) * floorHeight, out).Turned(0, turn, 0));
        }
}

void AddChimney(Shape& shape, const Kit& kit, Vector3 at, const Paint& paint) {
    shape.Add(kit.Box({0.9f, 2.3f, 0.9f}, 0.06f, paint).At(at.x, at.y, at.z));
    shape.Add(kit.Box({1.14f, 0.24f, 1.14f}, 0.05f, kit["stone"]).At(at.x, at.y + 2.2f, at.z));
    if (kit.isFar) return;
    for (float side : {-0.22f, 0.22f})
        shape.Add(
            kit.Lathe({{0.13f, 0}, {0.16f, 0.36f}}, 6, kit["terracotta"]).At(at.x + side, at.y + 2.4f, at.z));
}

/// Timber on the wall between the storeys and at the corners.
void AddBeams(Shape& shape, const Kit& kit, float wide, float deep, int floors, const Paint& paint) {
    if (kit.isFar) {
        // Only painted on. Beams and braces end at the posts, or all would flicker in one plane.
        constexpr float out = 0.05f, inner = 0.32f;
        for (float turn : {0.f, 90.f, 180.f, 270.f}) {
            bool isFront = turn == 0 || turn == 180;
            float wall = isFront ? wide : deep;
            Shape timber;
            for (float end : {-1.f, 1.f})
                timber.Add(kit.Panel(inner + out, float(floors) * floorHeight, paint)
                               .At(end * (wall - inner + out) / 2, 0.35f, 0));
            for (int storey = 1; storey <= floors; storey++) {
                float y = float(storey) * floorHeight + 0.12f;
                if (storey < floors) timber.Add(kit.Panel(wall - 2 * inner, 0.28f, paint).At(0, y, 0));
                for (float end : {-1.f, 1.f}) {
                    float post = end * (wall / 2 - inner), top = end * (wall / 2 - 1);
                    if (isFront)
                        timber.AddFace({{post, y - 2.45f, 0},
                                        {post, y - 1.8f, 0},
                                        {top + end * 0.1f, y, 0},
                                        {top - end * 0.1f, y, 0}},
                                       Vector3::Forward(), paint);
                }
            }
            shape.Add(timber.At(0, 0, (isFront ? deep : wide) / 2 + out).Turned(0, turn, 0));
        }
        return;
    }
    float height = float(floors) * floorHeight + 0.3f;
    for (float side : {-1.f, 1.f}) {
        for (float end : {-1.f, 1.f})
            shape.Add(kit.Box({0.34f, height - 0.3f, 0.34f}, 0.04f, paint)
                          .At(side * (wide / 2 - 0.1f), 0.35f, end * (deep / 2 - 0.1f)));
        for (int storey = 1; storey <= floors; storey++) {
            float y = float(storey) * floorHeight + 0.12f;
            float turn = side > 0 ? 0 : 180;
            // The uppermost one covers the board below the gable.
            float high = storey == floors ? 0.4f : 0.26f;
            shape.Add(Board(wide, high, 0.09f, paint).At(0, y, deep / 2).Turned(0, turn, 0));
            shape.Add(Board(deep, 0.26f, 0.09f, paint).At(0, y, wide / 2).Turned(0, turn + 90, 0));
            for (float end : {-1.f, 1.f})
                shape.Add(
                    MakeBar(kit, {end * (wide / 2 - 0.2f), y - floorHeight + 0.5f, side * (deep / 2 + 0.01f)},
                            {end * (wide / 2 - 1.0f), y, side * (deep / 2 + 0.01f)}, 0.16f, paint));
        }
    }
}

}  // namespace

/// Walls, roof, windows all round, a door in front, and a chimney on steep roofs.
Shape MakeHouse(const Part& part) {
    const Kit& kit = part.kit;
    float wide = part.Number("wide", 8);
    float deep = part.Number("deep", 7);
    int floors = std::clamp(part.Count("floors", 1), 1, 4);
    Paint walls = part.GetPaint("walls", "cream");
    bool isSideways = part.Text("ridge", "front") == "side";
    RoofLook roof = ReadRoof(part);
    float height = float(floors) * floorHeight + 0.4f;

    Shape shape;
    shape.Add(kit.Box({wide + 0.35f, foot, deep + 0.35f}, 0.1f, kit["stone"]));
    float across = isSideways ? deep : wide;
    float along = isSideways ? wide : deep;
    WindowLook look = ReadWindow(part);
    // Wings of bigger buildings have neither windows nor a door.
    bool hasWindows = part.Flag("windows", true);
    Paint gables = part.Has("gables") ? part.GetPaint("gables", "") : walls;
    Paint trim = part.Has("beams") ? part.GetPaint("beams", "woodDark") : look.frame;
    Shape body;
    for (float turn : {0.f, 180.f}) {
        body.Add(Wall(kit, across, foot, height - foot, walls).At(0, 0, along / 2).Turned(0, turn, 0));
        body.Add(Wall(kit, along, foot, height - foot, walls).At(0, 0, across / 2).Turned(0, turn + 90, 0));
        if (!roof.isHipped)
            body.Add(Gable(kit, across, roof.rise, gables, trim, look, hasWindows)
                         .At(0, height, along / 2)
                         .Turned(0, turn, 0));
    }
    body.Fade(0, 2.5f, 0.93f);
    roof.wide = across;
    roof.deep = along;
    body.Add(Roof(kit, roof).At(0, height, 0));
    shape.Add(isSideways ? body.At(0, 0, 0, 90) : body);

    Shape front = Window(kit, look);
    look.flowers.reset();
    Shape window = Window(kit, look);
    bool hasDoor = part.Text("entrance", "") != "none";
    float doorAt = hasDoor ? part.Number("door", 0) : 1e9f;
    float gap = part.Has("shutters") ? 3.3f : 2.8f;
    if (hasWindows) {
        AddWindows(shape, front, wide - 0.6f, gap, floors, deep / 2, 0, doorAt);
        AddWindows(shape, window, wide - 0.6f, gap, floors, deep / 2, 180);
        for (float turn : {90.f, -90.f}) AddWindows(shape, window, deep - 0.6f, gap, floors, wide / 2, turn);
        if (hasDoor)
            shape.Add(Door(kit, part.GetPaint("entrance", "blue"), roof.tiles).At(doorAt, 0.1f, deep / 2));
    }
    if (part.Has("beams")) AddBeams(shape, kit, wide, deep, floors, part.GetPaint("beams", "woodDark"));
    if (part.Flag("chimney", roof.rise > 1.6f)) {
        Vector3 at{across * 0.24f, height + roof.rise * 0.45f, along * -0.2f};
        if (isSideways) at = {at.z, at.y, -at.x};
        AddChimney(shape, kit, at, kit["brick"]);
    }
    return shape;
}

/// A town house with a flat roof: storeys of windows, a cornice and something on the roof.
Shape MakeBlock(const Part& part) {
    const Kit& kit = part.kit;
    float wide = part.Number("wide", 8);
    float deep = part.Number("deep", 7);
    int floors = std::clamp(part.Count("floors", 2), 1, 6);
    Paint trim = part.GetPaint("trim", "white");
    float height = float(floors) * floorHeight + 0.5f;

    Shape shape;
    shape.Add(kit.Box({wide + 0.35f, foot, deep + 0.35f}, 0.1f, kit["stone"]));
    Paint paint = part.GetPaint("walls", "cream");
    for (float turn : {0.f, 180.f}) {
        shape.Add(Wall(kit, wide, foot, height - foot, paint).At(0, 0, deep / 2).Turned(0, turn, 0));
        shape.Add(Wall(kit, deep, foot, height - foot, paint).At(0, 0, wide / 2).Turned(0, turn + 90, 0));
    }
    shape.Fade(foot, 2.5f, 0.93f);
    // A parapet round the roof. From afar it ends with the cornice below it: a step would be a line of dots.
    shape.Add(kit.Box({wide + 0.5f, 0.3f, deep + 0.5f}, 0.1f, trim).At(0, height, 0));
    float thick = kit.isFar ? 0.4f : 0.3f, out = (thick - 0.3f) / 2, low = kit.isFar ? 0.3f : 0.25f;
    for (float side : {-1.f, 1.f}) {
        shape.Add(kit.Box({wide + 2 * thick - 0.3f, 0.8f - low, thick}, 0.07f, trim)
                      .At(0, height + low, side * (deep / 2 + out)));
        shape.Add(
            kit.Box({thick, 0.8f - low, deep}, 0.07f, trim).At(side * (wide / 2 + out), height + low, 0));
    }
    shape.Add(kit.Box({wide, 0.1f, deep}, 0, kit["stone"]).At(0, height + 0.24f, 0));
    shape.Add(kit.Box({1.3f, 1, 1.3f}, 0.1f, kit["steel"]).At(wide * 0.2f, height + 0.3f, deep * -0.15f));
    shape.Add(kit.Box({1.8f, 1.7f, 1.6f}, 0.08f, paint).At(wide * -0.22f, height + 0.3f, deep * -0.2f));
    shape.Add(kit.Box({2.1f, 0.18f, 1.9f}, 0.05f, trim).At(wide * -0.22f, height + 1.95f, deep * -0.2f));
    // From afar, a thinner line between the storeys would be dots.
    Shape line = kit.Box({wide + 0.2f, kit.isFar ? 0.22f : 0.16f, deep + 0.2f}, 0.04f, trim);
    if (kit.isFar) line.LeaveOut(Vector3::Up()).LeaveOut(-Vector3::Up());
    for (int storey = 1; storey < floors; storey++)
        shape.Add(line.At(0, float(storey) * floorHeight + 0.3f, 0));
    // The ground floor's front is left free for a shop.
    WindowLook look = ReadWindow(part);
    Shape front;
    AddWindows(front, Window(kit, look), wide - 0.6f, 2.7f, floors - 1, deep / 2, 0);
    look.flowers.reset();
    Shape window = Window(kit, look);
    shape.Add(front.At(0, floorHeight, 0));
    AddWindows(shape, window, wide - 0.6f, 2.7f, floors, deep / 2, 180);
    for (float turn : {90.f, -90.f}) AddWindows(shape, window, deep - 0.6f, 3, floors, wide / 2, turn);
    return shape;
}

}  // namespace ModelTool
