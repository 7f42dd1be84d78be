// Car bodies.
#include <algorithm>

#include "Parts.h"

namespace ModelTool {
namespace {

constexpr float halfWide = 1.45f;

struct CoachLook {
    float length = 20;
    /// Zero for cars with two flat ends.
    float nose = 0;
    /// How much is left of width and height at the tip, and how late the nose bends.
    float tip = 0.62f;
    float roundness = 3.2f;
    Paint upper;
    Paint stripe;
    Paint lower;
    Paint roof;
};

Shape Body(const Kit& kit, const CoachLook& look) {
    Hull hull;
    hull.profile = {{0, 0.55f},        {1.25f, 0.55f},   {1.42f, 0.75f},   {halfWide, 1.7f},
                    {halfWide, 1.95f}, {halfWide, 2.2f}, {halfWide, 3.0f}, {1.38f, 3.35f},
                    {1.1f, 3.68f},     {0.6f, 3.85f},    {0, 3.9f}};
    std::vector<Paint> side = {kit["dark"], look.lower, look.lower, look.stripe, look.upper,
                               look.upper,  look.upper, look.roof,  look.roof,   look.roof};
    hull.rear = kit["dark"];
    hull.front = look.nose > 0 ? look.lower : kit["dark"];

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
    std::fill(side.begin() + 7, side.end(), look.upper);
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

/// A pane in a frame that stands out a little; on the right side, facing +x.
Shape Pane(const Kit& kit, float wide, float high, const Paint& frame) {
    Shape shape;
    if (kit.isFar) {
        shape.Add(kit.Panel(wide, high, kit["glass"]).At(0, 0, 0.05f));
    } else {
        shape.Add(kit.Box({wide + 0.2f, high + 0.2f, 0.08f}, 0.03f, frame).At(0, -0.1f, 0));
        shape.Add(kit.Panel(wide, high, kit["glass"]).At(0, 0, 0.055f));
    }
    return shape.Turned(0, 90, 0);
}

}  // namespace

/// The body of a train car: its rear end at the origin, rails at height 0, its front toward +z.
Shape MakeCoach(const Part& part) {
    const Kit& kit = part.kit;
    CoachLook look;
    look.length = part.Number("long", look.length);
    look.nose = part.Number("nose", 0);
    look.tip = part.Number("tip", look.tip);
    look.roundness = part.Number("roundness", look.roundness);
    look.upper = part.GetPaint("upper", "ivory");
    look.lower = part.GetPaint("lower", "red");
    look.stripe = part.GetPaint("stripe", "white");
    look.roof = part.GetPaint("roof", "roofGrey");
    if (look.length < 6 || look.nose < 0 || look.nose > look.length - 4 || look.tip < 0.1f || look.tip > 1 ||
        look.roundness < 0.5f)
        part.Fail("a car of these sizes cannot be built");
    int windows = std::max(1, part.Count("windows", look.nose > 0 ? 7 : 8));
    std::vector<float> doors = part.Numbers("doors", 0);
    Paint doorPaint = part.GetPaint("door", "white");
    Paint frame = part.GetPaint("frames", "white");

    Shape shape = Body(kit, look);
    float start = 1.5f;
    float end = look.length - (look.nose > 0 ? look.nose + 0.5f : 1.5f);
    float step = (end - start) / float(windows);
    for (int i = 0; i < windows; i++) {
        float z = start + (float(i) + 0.5f) * step;
        bool isDoor = std::ranges::find(doors, float(i + 1)) != doors.end();
        for (float side : {-1.f, 1.f}) {
            Shape place;
            if (isDoor) {
                if (kit.isFar)
                    place.Add(kit.Panel(1.4f, 2.35f, doorPaint).Turned(0, 90, 0).At(0.03f, 0.8f, 0));
                else
                    place.Add(kit.Box({0.1f, 2.35f, 1.4f}, 0.04f, doorPaint).At(0, 0.8f, 0));
                for (float half : {-0.34f, 0.34f})
                    place.Add(kit.Panel(0.5f, 0.95f, kit["glass"]).Turned(0, 90, 0).At(0.06f, 2, half));
                if (!kit.isFar)
                    place.Add(kit.Panel(0.05f, 2.2f, kit["dark"]).Turned(0, 90, 0).At(0.055f, 0.88f, 0));
            } else {
                place.Add(Pane(kit, step - 0.7f, 0.86f, frame).At(0, 2.07f, 0));
            }
            shape.Add(place.At(halfWide, 0, 0).Turned(0, side > 0 ? 0 : 180, 0).At(0, 0, z));
        }
    }
    shape.Add(kit.Box({2.2f, 0.5f, look.length - 3.5f}, 0.1f, kit["dark"]).At(0, 0.3f, look.length / 2));
    return shape;
}

}  // namespace ModelTool
