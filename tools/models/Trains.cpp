// Car bodies.
#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

constexpr float halfWide = 1.45f;

/// A stretch of both sides between two posts, with a window or a door.
struct Bay {
    float middle = 0;
    float wide = 0;
    bool isDoor = false;

    float Back() const { return middle - wide / 2; }
    float Front() const { return middle + wide / 2; }
    float WindowWide() const { return wide - 0.7f; }
};

constexpr float sill = 2.07f;
constexpr float windowHigh = 0.86f;

struct CoachLook {
    float length = 20;
    /// Zero for cars with two flat ends.
    float nose = 0;
    /// How much is left of width and height at the tip, and how late the nose bends.
    float tip = 0.62f;
    float roundness = 3.2f;
    std::vector<Bay> bays;

    explicit CoachLook(const Part& part) {
        length = part.Number("long", length);
        nose = part.Number("nose", 0);
        tip = part.Number("tip", tip);
        roundness = part.Number("roundness", roundness);
        if (length < 6 || nose < 0 || nose > length - 4 || tip < 0.1f || tip > 1 || roundness < 0.5f)
            part.Fail("a car of these sizes cannot be built");
        int windows = std::max(1, part.Count("windows", nose > 0 ? 7 : 8));
        std::vector<float> doors = part.Numbers("doors", 0);
        float start = 1.5f;
        float end = length - (nose > 0 ? nose + 0.5f : 1.5f);
        float step = (end - start) / float(windows);
        for (int i = 0; i < windows; i++)
            bays.push_back({start + (float(i) + 0.5f) * step, step,
                            std::ranges::find(doors, float(i + 1)) != doors.end()});
    }
};

struct CoachPaints {
    Paint upper;
    Paint stripe;
    Paint lower;
    Paint roof;
};

Shape Body(const Kit& kit, const CoachLook& look, const CoachPaints& paints) {
    Hull hull;
    hull.profile = {{0, 0.55f},        {1.25f, 0.55f},   {1.42f, 0.75f},   {halfWide, 1.7f},
                    {halfWide, 1.95f}, {halfWide, 2.2f}, {halfWide, 3.0f}, {1.38f, 3.35f},
                    {1.1f, 3.68f},     {0.6f, 3.85f},    {0, 3.9f}};
    std::vector<Paint> side = {kit["dark"],  paints.lower, paints.lower, paints.stripe, paints.upper,
                               paints.upper, paints.upper, paints.roof,  paints.roof,   paints.roof};
    hull.rear = kit["dark"];
    hull.front = look.nose > 0 ? paints.lower : kit["dark"];

    float noseStart = look.length - look.nose;
    hull.sections = {{0.2f, 0.93f, 0.96f}, {0.5f, 1, 1}};
    if (!kit.isFar) hull.sections.insert(hull.sections.begin() + 1, {0.3f, 0.985f, 0.99f});
    // A straight side needs no lines across, but lamps and the sun want some corners to shine on.
    for (int i = 1; i < 4 && !kit.isFar; i++)
        hull.sections.push_back({0.5f + float(i) * (noseStart - 1) / 4, 1, 1});
    if (look.nose == 0) {
        hull.sections.insert(hull.sections.end(), {{look.length - 0.5f, 1, 1},
                                                   {look.length - 0.3f, 0.985f, 0.99f},
                                                   {look.length - 0.2f, 0.93f, 0.96f}});
        hull.paints = {side};
        return kit.Loft(hull);
    }

    for (std::size_t i = 0; i < hull.sections.size(); i++) hull.paints.push_back(side);
    std::fill(side.begin() + 7, side.end(), paints.upper);
    Paint screen = kit["glass"] * 0.85f;
    screen.window = 0;
    std::vector<float> shares = {0, 0.22f, 0.41f, 0.56f, 0.6f, 0.71f, 0.81f, 0.88f, 0.93f, 0.955f};
    if (kit.isFar) shares = {0, 0.22f, 0.58f, 0.6f, 0.81f, 0.955f};
    for (float share : shares) {
        // The tip is a little flat.
        float left = 1 - std::pow(share / 0.955f, look.roundness);
        hull.sections.push_back({noseStart + share * look.nose,
                                 look.tip + (1 - look.tip) * std::pow(left, 0.62f),
                                 look.tip - 0.02f + (1.02f - look.tip) * std::pow(left, 0.75f)});
        // Windows of the cab beside the driver, then the windscreen across the front.
        std::vector<Paint> here = side;
        if (share > 0.2f && share < 0.5f) here[5] = kit["glass"];
        if (share > 0.59f) here[9] = screen;
        if (share > 0.59f && share < 0.87f) std::fill(here.begin() + 5, here.begin() + 9, screen);
        hull.paints.push_back(here);
    }
    return kit.Loft(hull);
}

/// Without what faces into the car, where people look out.
Shape WithoutInside(Shape shape, Vector3 outward) {
    std::vector<std::uint32_t> left;
    for (std::size_t i = 0; i < shape.triangles.size(); i += 3)
        if (Dot(shape.corners[shape.triangles[i]].normal, outward) > -0.9f)
            left.insert(left.end(), &shape.triangles[i], &shape.triangles[i] + 3);
    shape.triangles = std::move(left);
    return shape;
}

/// A pane in a frame that stands out a little; on the right side, facing +x.
Shape Pane(const Kit& kit, float wide, float high, const Paint& frame) {
    Shape shape;
    if (kit.isFar) {
        shape.Add(kit.Glass(wide, high).At(0, 0, 0.05f));
    } else {
        Shape frameShape = kit.Box({wide + 0.2f, high + 0.2f, 0.08f}, 0.03f, frame);
        shape.Add(WithoutInside(std::move(frameShape), Vector3::Forward()).At(0, -0.1f, 0));
        shape.Add(kit.Glass(wide, high).At(0, 0, 0.055f));
    }
    return shape.Turned(0, 90, 0);
}

/// What faces the lamp along the ceiling shines most. The lamp stays as it is.
void LightFromCeiling(Shape& shape, float height) {
    for (Corner& corner : shape.corners) {
        if (corner.paint.glow >= 1) continue;
        Vector3 toLamp = Normalized(Vector3{-corner.position.x, height - corner.position.y, 0});
        corner.paint.glow *= 0.35f + 0.65f * std::max(Dot(corner.normal, toLamp), 0.f);
    }
}

}  // namespace

/// The body of a train car: its rear end at the origin, rails at height 0, its front toward +z.
Shape MakeCoach(const Part& part) {
    const Kit& kit = part.kit;
    CoachLook look(part);
    CoachPaints paints{part.GetPaint("upper", "ivory"), part.GetPaint("stripe", "white"),
                       part.GetPaint("lower", "red"), part.GetPaint("roof", "roofGrey")};
    Paint doorPaint = part.GetPaint("door", "white");
    Paint frame = part.GetPaint("frames", "white");

    Shape shape = Body(kit, look, paints);
    for (const Bay& bay : look.bays)
        for (float side : {-1.f, 1.f}) {
            Shape place;
            if (bay.isDoor) {
                if (kit.isFar)
                    place.Add(kit.Panel(1.4f, 2.35f, doorPaint).Turned(0, 90, 0).At(0.03f, 0.8f, 0));
                else
                    place.Add(WithoutInside(kit.Box({0.1f, 2.35f, 1.4f}, 0.04f, doorPaint), Vector3::Right())
                                  .At(0, 0.8f, 0));
                for (float half : {-0.34f, 0.34f})
                    place.Add(kit.Glass(0.5f, 0.95f).Turned(0, 90, 0).At(0.06f, 2, half));
                place.Add(kit.Panel(kit.isFar ? 0.1f : 0.05f, 2.2f, kit[kit.isFar ? "steel" : "dark"])
                              .Turned(0, 90, 0)
                              .At(kit.isFar ? 0.065f : 0.055f, 0.88f, 0));
            } else {
                place.Add(Pane(kit, bay.WindowWide(), windowHigh, frame).At(0, sill, 0));
            }
            shape.Add(place.At(halfWide, 0, 0).Turned(0, side > 0 ? 0 : 180, 0).At(0, 0, bay.middle));
        }
    shape.Add(kit.Box({2.2f, 0.5f, look.length - 3.5f}, 0.1f, kit["dark"]).At(0, 0.3f, look.length / 2));
    return shape;
}

/// What one sees in a car: walls with holes where the body of the same words has its panes, benches, lamps,
/// and a driver's desk in the nose. All of it faces inward, so from outside it does not show.
Shape MakeInterior(const Part& part) {
    const Kit& kit = part.kit;
    CoachLook look(part);
    auto lit = [](Paint paint) {
        paint.glow = 0.24f;
        paint.gloss = 0.05f;
        return paint;
    };
    Paint wall = lit(part.GetPaint("walls", "butter"));
    Paint seat = lit(part.GetPaint("seats", "red"));
    Paint door = lit(part.GetPaint("door", "wood"));
    Paint panel = lit(part.GetPaint("panels", "wood"));
    Paint metal = lit(kit["steel"]), dark = lit(kit["dark"] * 1.25f), handle = lit(kit["white"]);
    constexpr float half = 1.3f, floorHeight = 0.95f, wallTop = 3.2f, ceiling = 3.55f;
    float back = 0.6f, front = look.bays.back().Front() + (look.nose > 0 ? 0.2f : 0.9f);

    Shape shape;
    auto flat = [&](Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normal, const Paint& paint) {
        shape.AddFace({a, b, c, d}, normal, paint);
    };
    flat({-half, floorHeight, back}, {half, floorHeight, back}, {half, floorHeight, front},
         {-half, floorHeight, front}, Vector3::Up(), lit(kit["paving"]) * 0.8f);
    if (kit.isFar) return shape;

    for (float side : {-1.f, 1.f}) {
        Vector3 inward{-side, 0, 0};
        auto piece = [&](float from, float to, float low, float high, const Paint& paint) {
            if (to - from < 0.01f) return;
            float x = side * half;
            flat({x, low, from}, {x, low, to}, {x, high, to}, {x, high, from}, inward, paint);
        };
        piece(back, look.bays.front().Back(), floorHeight, wallTop, wall);
        piece(look.bays.back().Front(), front, floorHeight, wallTop, wall);
        for (const Bay& bay : look.bays) {
            if (bay.isDoor) {
                piece(bay.Back(), bay.middle - 0.7f, floorHeight, wallTop, wall);
                piece(bay.middle + 0.7f, bay.Front(), floorHeight, wallTop, wall);
                piece(bay.middle - 0.7f, bay.middle + 0.7f, floorHeight, 2, door);
                piece(bay.middle - 0.7f, bay.middle - 0.59f, 2, 2.95f, door);
                piece(bay.middle - 0.09f, bay.middle + 0.09f, 2, 2.95f, door);
                piece(bay.middle + 0.59f, bay.middle + 0.7f, 2, 2.95f, door);
                piece(bay.middle - 0.7f, bay.middle + 0.7f, 2.95f, wallTop, door);
                continue;
            }
            float paneBack = bay.middle - bay.WindowWide() / 2, paneFront = bay.middle + bay.WindowWide() / 2;
            piece(bay.Back(), bay.Front(), floorHeight, sill, panel);
            piece(bay.Back(), paneBack, sill, sill + windowHigh, wall);
            piece(paneFront, bay.Front(), sill, sill + windowHigh, wall);
            piece(bay.Back(), bay.Front(), sill + windowHigh, wallTop, wall);
            float x = side * (half - 0.28f);
            shape.Add(kit.Box({0.56f, 0.16f, bay.wide - 0.06f}, 0.05f, seat).At(x, 1.36f, bay.middle));
            shape.Add(kit.Box({0.5f, 0.38f, bay.wide}, 0, panel * 0.7f).At(x, floorHeight, bay.middle));
            shape.Add(kit.Box({0.14f, 0.5f, bay.wide - 0.06f}, 0.05f, seat)
                          .Turned(0, 0, side * -8)
                          .At(side * (half - 0.1f), 1.5f, bay.middle));
            // Handles to hold on to, for tall and for small people.
            for (float place : {-0.3f, 0.3f}) {
                Vector3 top{side * 0.75f, 2.95f, bay.middle + place * bay.wide};
                Vector3 low = top - Vector3::Up() * (place > 0 ? 0.25f : 0.35f);
                Vector3 across{0.08f, 0, 0}, down{0, -0.13f, 0};
                shape.Add(MakeBar(kit, top, low, 0.025f, handle));
                shape.Add(MakeBar(kit, low, low + down - across, 0.03f, handle));
                shape.Add(MakeBar(kit, low, low + down + across, 0.03f, handle));
                shape.Add(MakeBar(kit, low + down - across, low + down + across, 0.03f, handle));
            }
        }
        Vector3 slope = Normalized(Vector3{-side * 0.6f, -1, 0});
        flat({side * half, wallTop, back}, {side * half, wallTop, front}, {side * 0.7f, ceiling, front},
             {side * 0.7f, ceiling, back}, slope, wall * 1.03f);
        shape.Add(MakeBar(kit, {side * 0.75f, 2.95f, back}, {side * 0.75f, 2.95f, front}, 0.05f, metal));
    }
    Vector3 down{0, -1, 0};
    flat({-0.7f, ceiling, back}, {0.7f, ceiling, back}, {0.7f, ceiling, front}, {-0.7f, ceiling, front}, down,
         wall * 1.05f);
    flat({-0.14f, ceiling - 0.02f, back + 0.8f}, {0.14f, ceiling - 0.02f, back + 0.8f},
         {0.14f, ceiling - 0.02f, front - 0.8f}, {-0.14f, ceiling - 0.02f, front - 0.8f}, down, kit["lamp"]);

    // Both ends, each with a door.
    for (float end : {back, front}) {
        Vector3 inward{0, 0, end == back ? 1.f : -1.f};
        auto piece = [&](float wide, float low, float high, float step, const Paint& paint) {
            float z = end + inward.z * step;
            flat({-wide, low, z}, {wide, low, z}, {wide, high, z}, {-wide, high, z}, inward, paint);
        };
        piece(half, floorHeight, wallTop, 0, wall);
        piece(0.7f, wallTop, ceiling, 0, wall);
        piece(0.48f, floorHeight, 2.9f, 0.02f, door);
        piece(0.3f, 2, 2.75f, 0.03f, kit["carGlass"]);
    }

    // The driver's place: a desk, and the frame of the windscreen.
    if (look.nose > 0) {
        float desk = look.length - look.nose / 2;
        shape.Add(kit.Box({2, 1, 0.6f}, 0.08f, dark).At(0, 1.15f, desk));
        shape.Add(kit.Box({0.7f, 0.12f, 0.3f}, 0.04f, metal).At(-0.35f, 2.12f, desk - 0.05f));
        shape.Add(kit.Lathe({{0.04f, 0}, {0.04f, 0.16f}, {0.08f, 0.18f}, {0.08f, 0.26f}}, 8, lit(kit["red"]))
                      .At(0.5f, 2.12f, desk - 0.1f));
        for (float side : {-1.f, 1.f})
            shape.Add(
                MakeBar(kit, {side * 0.95f, 2.1f, desk}, {side * 0.8f, 3.3f, desk - 0.7f}, 0.06f, dark));
        shape.Add(MakeBar(kit, {-0.85f, 3.3f, desk - 0.7f}, {0.85f, 3.3f, desk - 0.7f}, 0.08f, dark));
    }
    LightFromCeiling(shape, ceiling);
    return shape;
}

}  // namespace ModelTool
