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
/// From one painted thing to the next that lies on it, seen from afar: cameras of layouts tell depth in steps
/// of 4 cm at 250 m.
constexpr float farStep = 0.07f;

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
    // Flat ends meet what bends toward them at 41.7 degrees, and stay sharp: the sun must not shine round
    // there. The nose is round up to here.
    constexpr float crease = 41.5f;
    Hull hull;
    hull.profile = {{0, 0.55f},        {1.25f, 0.55f},   {1.42f, 0.75f},   {halfWide, 1.7f},
                    {halfWide, 1.95f}, {halfWide, 2.2f}, {halfWide, 3.0f}, {1.38f, 3.35f},
                    {1.1f, 3.68f},     {0.6f, 3.85f},    {0, 3.9f}};
    std::vector<Paint> side = {kit["dark"],  paints.lower, paints.lower, paints.stripe, paints.upper,
                               paints.upper, paints.upper, paints.roof,  paints.roof,   paints.roof};
    hull.rear = kit["dark"];
    hull.front = look.nose > 0 ? paints.lower : kit["dark"];

    float noseStart = look.length - look.nose;
    std::vector<Hull::Section> flatEnd = {{0.2f, 0.93f, 0.96f}, {0.5f, 1, 1}};
    if (!kit.isFar) flatEnd.insert(flatEnd.begin() + 1, {0.3f, 0.985f, 0.99f});
    hull.sections = flatEnd;
    // A straight side needs no lines across, but lamps and the sun want some corners to shine on.
    for (int i = 1; i < 4 && !kit.isFar; i++)
        hull.sections.push_back({0.5f + float(i) * (noseStart - 1) / 4, 1, 1});
    if (look.nose == 0) {
        for (; !flatEnd.empty(); flatEnd.pop_back()) {
            hull.sections.push_back(flatEnd.back());
            hull.sections.back().z = look.length - flatEnd.back().z;
        }
        hull.paints = {side};
        return kit.Loft(hull, crease);
    }

    for (std::size_t i = 0; i < hull.sections.size(); i++) hull.paints.push_back(side);
    std::fill(side.begin() + 7, side.end(), paints.upper);
    Paint screen = kit["glass"] * 0.85f;
    screen.window = 0;
    std::vector<float> shares = {0, 0.22f, 0.41f, 0.56f, 0.6f, 0.71f, 0.81f, 0.88f, 0.93f, 0.955f};
    if (kit.isFar) shares = {0, 0.22f, 0.58f, 0.6f, 0.88f, 0.955f};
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
    return kit.Loft(hull, crease);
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
        shape.Add(kit.Glass(wide, high).At(0, 0, farStep));
    } else {
        Shape frameShape = kit.Box({wide + 0.2f, high + 0.2f, 0.08f}, 0.03f, frame);
        shape.Add(WithoutInside(std::move(frameShape), Vector3::Forward()).At(0, -0.1f, 0));
        shape.Add(kit.Glass(wide, high).At(0, 0, 0.055f));
    }
    return shape.Turned(0, 90, 0);
}

/// Paint of what the lamp inside a car shines on.
Paint Lit(Paint paint) {
    paint.glow = 0.24f;
    paint.gloss = 0.05f;
    return paint;
}

/// A round instrument that lies on its back, with a needle that points there.
Shape Dial(const Kit& kit, float radius, float needle) {
    Shape dial =
        kit.Lathe({{radius, 0}, {radius, 0.04f}, {radius * 0.86f, 0.05f}}, 20, Lit(kit["yellow"] * 0.8f));
    dial.Add(kit.Lathe({{radius * 0.84f, 0.04f}, {radius * 0.84f, 0.055f}}, 20, Lit(kit["white"])));
    Paint ink = Lit(kit["dark"]);
    for (int degrees = -120; degrees <= 120; degrees += 40)
        dial.Add(kit.Box({0.014f, 0.004f, radius * 0.2f}, 0, degrees > 60 ? Lit(kit["red"]) : ink)
                     .At(0, 0.055f, radius * 0.66f)
                     .Turned(0, float(degrees), 0));
    dial.Add(kit.Box({0.022f, 0.006f, radius * 0.66f}, 0, Lit(kit["red"]))
                 .At(0, 0.06f, radius * 0.25f)
                 .Turned(0, needle, 0));
    dial.Add(kit.Lathe({{radius * 0.13f, 0.055f}, {radius * 0.13f, 0.075f}}, 10, ink));
    return dial;
}

/// Where the driver sits: instruments on a board that leans toward him, and a lever at his right hand.
Shape DriversDesk(const Kit& kit) {
    Paint wood = Lit(kit["wood"]), cream = Lit(kit["cream"]), steel = Lit(kit["steel"]),
          ink = Lit(kit["dark"]);
    Shape board = kit.Box({2.3f, 0.12f, 0.78f}, 0.04f, wood);
    board.Add(kit.Box({2.12f, 0.03f, 0.62f}, 0.01f, Lit(kit["board"])).At(0, 0.11f, 0));
    board.Add(Dial(kit, 0.22f, 35).At(0, 0.13f, 0.02f));
    board.Add(Dial(kit, 0.15f, -50).At(-0.43f, 0.13f, 0.06f));
    board.Add(Dial(kit, 0.15f, -95).At(0.43f, 0.13f, 0.06f));
    // Signals, and a row of switches below each small dial.
    const char* signals[] = {"leafLight", "yellow", "redLight"};
    for (int i = 0; i < 3; i++) {
        Paint lamp = Lit(kit[signals[i]]);
        if (i == 0) lamp.glow = 0.8f;
        board.Add(kit.Lathe({{0.05f, 0}, {0.05f, 0.03f}, {0.03f, 0.055f}}, 10, lamp)
                      .At(-0.66f - 0.12f * float(i), 0.14f, 0.16f));
        for (float side : {-1.f, 1.f})
            board.Add(kit.Box({0.045f, 0.07f, 0.03f}, 0.01f, cream)
                          .Turned(i == 1 ? -25 : 25, 0, 0)
                          .At(side * (0.43f + 0.1f * float(i - 1)), 0.13f, -0.2f));
    }
    // When the train is due, on a card.
    board.Add(kit.Box({0.3f, 0.01f, 0.22f}, 0, Lit(kit["white"])).At(-0.86f, 0.145f, -0.14f));
    for (int i = 0; i < 4; i++)
        board.Add(kit.Box({i % 2 ? 0.16f : 0.22f, 0.004f, 0.016f}, 0, i == 0 ? Lit(kit["red"]) : ink)
                      .At(i % 2 ? -0.89f : -0.86f, 0.155f, -0.07f - 0.045f * float(i)));
    // Forward is faster.
    board.Add(kit.Box({0.1f, 0.02f, 0.46f}, 0, ink).At(0.82f, 0.135f, 0));
    board.Add(kit.Lathe({{0.035f, 0}, {0.03f, 0.2f}}, 8, steel)
                  .Add(kit.Lathe({{0.03f, 0.2f}, {0.075f, 0.24f}, {0.075f, 0.3f}, {0.03f, 0.34f}}, 12,
                                 Lit(kit["red"])))
                  .Turned(12, 0, 0)
                  .At(0.82f, 0.14f, 0.04f));

    Shape desk = kit.Box({2.3f, 1.05f, 0.5f}, 0.05f, wood * 0.8f).At(0, 0.95f, 0.1f);
    desk.Add(board.Turned(-24, 0, 0).At(0, 2, 0));
    return desk;
}

/// What faces the lamp along the ceiling shines most. The lamp stays as it is.
void LightFromCeiling(Shape& shape, float height) {
    for (Corner& corner : shape.corners) {
        if (corner.paint.glow >= 1) continue;
        Vector3 toLamp = Normalized(Vector3{-corner.position.x, height - corner.position.y, 0});
        corner.paint.glow *= 0.35f + 0.65f * std::max(Dot(corner.normal, toLamp), 0.f);
    }
}

/// The room in a car, with what stands there. All of it faces inward.
class Interior {
public:
    explicit Interior(const Part& part)
        : kit(part.kit),
          look(part),
          wall(Lit(part.GetPaint("walls", "butter"))),
          seat(Lit(part.GetPaint("seats", "red"))),
          door(Lit(part.GetPaint("door", "wood"))),
          panel(Lit(part.GetPaint("panels", "wood"))),
          floor(Lit(kit["paving"]) * 0.8f),
          front(look.bays.back().Front() + (look.nose > 0 ? 0.2f : 0.9f)) {}

    Shape Make() {
        // With a line of corners along the aisle, or it would be as dark as what lies beside the seats.
        for (float side : {-half, half})
            AddFace({0, floorHeight, back}, {side, floorHeight, back}, {side, floorHeight, front},
                    {0, floorHeight, front}, Vector3::Up(), floor);
        if (kit.isFar) return std::move(shape);
        AddRoom();
        AddEnds();
        if (look.nose > 0) AddCab();
        LightFromCeiling(shape, ceiling);
        return std::move(shape);
    }

private:
    void AddFace(Vector3 a, Vector3 b, Vector3 c, Vector3 d, Vector3 normal, const Paint& paint) {
        shape.AddFace({a, b, c, d}, normal, paint);
    }

    /// Both sides, with benches below the windows, and the ceiling.
    void AddRoom() {
        Paint metal = Lit(kit["steel"]), handle = Lit(kit["white"]);
        for (float side : {-1.f, 1.f}) {
            Vector3 inward{-side, 0, 0};
            auto piece = [&](float from, float to, float low, float high, const Paint& paint) {
                if (to - from < 0.01f) return;
                float x = side * half;
                AddFace({x, low, from}, {x, low, to}, {x, high, to}, {x, high, from}, inward, paint);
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
                float paneBack = bay.middle - bay.WindowWide() / 2,
                      paneFront = bay.middle + bay.WindowWide() / 2;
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
            AddFace({side * half, wallTop, back}, {side * half, wallTop, front},
                    {side * 0.7f, ceiling, front}, {side * 0.7f, ceiling, back}, slope, wall * 1.03f);
            shape.Add(MakeBar(kit, {side * 0.75f, 2.95f, back}, {side * 0.75f, 2.95f, front}, 0.05f, metal));
        }
        AddFace({-0.7f, ceiling, back}, {0.7f, ceiling, back}, {0.7f, ceiling, front},
                {-0.7f, ceiling, front}, -Vector3::Up(), wall * 1.05f);
        AddFace({-0.14f, ceiling - 0.02f, back + 0.8f}, {0.14f, ceiling - 0.02f, back + 0.8f},
                {0.14f, ceiling - 0.02f, front - 0.8f}, {-0.14f, ceiling - 0.02f, front - 0.8f},
                -Vector3::Up(), kit["lamp"]);
    }

    /// Each with a door.
    void AddEnds() {
        for (float end : {back, front}) {
            Vector3 inward{0, 0, end == back ? 1.f : -1.f};
            auto piece = [&](float wide, float low, float high, float step, const Paint& paint) {
                float z = end + inward.z * step;
                AddFace({-wide, low, z}, {wide, low, z}, {wide, high, z}, {-wide, high, z}, inward, paint);
            };
            piece(half, floorHeight, wallTop, 0, wall);
            piece(0.7f, wallTop, ceiling, 0, wall);
            for (float side : {-1.f, 1.f})
                shape.AddFace(
                    {{side * 0.7f, wallTop, end}, {side * half, wallTop, end}, {side * 0.7f, ceiling, end}},
                    inward, wall);
            piece(0.48f, floorHeight, 2.9f, 0.02f, door);
            piece(0.3f, 2, 2.75f, 0.03f, kit["carGlass"]);
        }
    }

    /// Low walls below its windows, and the driver's place.
    void AddCab() {
        float desk = look.length - look.nose / 2, cabFront = desk + 0.3f;
        // Where the nose is already narrower.
        constexpr float halfFront = 1.2f;
        for (float side : {-1.f, 1.f})
            AddFace({0, floorHeight, front}, {side * half, floorHeight, front},
                    {side * halfFront, floorHeight, cabFront}, {0, floorHeight, cabFront}, Vector3::Up(),
                    floor);
        AddFace({-0.9f, 3.45f, front}, {0.9f, 3.45f, front}, {0.8f, 3.3f, desk - 0.6f},
                {-0.8f, 3.3f, desk - 0.6f}, -Vector3::Up(), wall);
        for (float side : {-1.f, 1.f}) {
            float x = side * half;
            AddFace({x, floorHeight, front}, {side * halfFront, floorHeight, cabFront},
                    {side * halfFront, 2.05f, cabFront}, {x, 2.05f, front}, {-side, 0, 0}, panel);
            shape.Add(MakeBar(kit, {x, 2.08f, front}, {side * 1.05f, 2.08f, cabFront}, 0.07f, wall));
            shape.Add(MakeBar(kit, {side * 1.02f, 2.1f, desk + 0.1f}, {side * 0.85f, 3.3f, desk - 0.6f},
                              0.08f, wall));
        }
        shape.Add(MakeBar(kit, {-0.9f, 3.3f, desk - 0.6f}, {0.9f, 3.3f, desk - 0.6f}, 0.1f, wall));
        shape.Add(DriversDesk(kit).At(0, 0, desk));
    }

    const Kit& kit;
    CoachLook look;
    Paint wall, seat, door, panel, floor;
    static constexpr float half = 1.3f, floorHeight = 0.95f, wallTop = 3.2f, ceiling = 3.55f;
    static constexpr float back = 0.6f;
    float front;

    Shape shape;
};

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
                    place.Add(kit.Panel(1.4f, 2.35f, doorPaint).Turned(0, 90, 0).At(farStep, 0.8f, 0));
                else
                    place.Add(WithoutInside(kit.Box({0.1f, 2.35f, 1.4f}, 0.04f, doorPaint), Vector3::Right())
                                  .At(0, 0.8f, 0));
                for (float half : {-0.34f, 0.34f})
                    place.Add(
                        kit.Glass(0.5f, 0.95f).Turned(0, 90, 0).At(kit.isFar ? 2 * farStep : 0.06f, 2, half));
                place.Add(kit.Panel(kit.isFar ? 0.1f : 0.05f, 2.2f, kit[kit.isFar ? "steel" : "dark"])
                              .Turned(0, 90, 0)
                              .At(kit.isFar ? 2 * farStep : 0.055f, 0.88f, 0));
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
Shape MakeInterior(const Part& part) { return Interior(part).Make(); }

}  // namespace ModelTool
