#include "Parts.h"

#include <algorithm>

namespace ModelTool {
namespace {

Shape MakeBox(const Part& part) {
    Shape box = part.kit.Box(part.Vector("size", Vector3::One()), part.Number("bevel", 0.06f),
                             part.GetPaint("paint", "cream"));
    // Planks take the place of its upper side, which would flicker through them from afar.
    return part.Flag("open", false) ? box.LeaveOut(Vector3::Up()) : box;
}

Shape MakePrism(const Part& part) {
    std::vector<Vector2> outline = part.Points("outline", 3);
    float turning = 0;
    for (std::size_t i = 0; i < outline.size(); i++) {
        Vector2 a = outline[(i + 1) % outline.size()] - outline[i];
        Vector2 b = outline[(i + 2) % outline.size()] - outline[(i + 1) % outline.size()];
        float bend = a.x * b.y - a.y * b.x;
        if (bend * turning < 0) part.Fail("the outline must be convex: divide it into several prisms");
        if (bend != 0) turning = bend;
    }
    return part.kit.Prism(outline, part.Number("deep", 1), part.Number("bevel", 0.06f),
                          part.GetPaint("paint", "cream"));
}

Shape MakeLathe(const Part& part) {
    int sides = part.Count("sides", 9);
    if (sides < 3) part.Fail("a lathe needs at least 3 sides");
    return part.kit.Lathe(part.Points("profile", 2), sides, part.GetPaint("paint", "cream"));
}

Shape MakeBlob(const Part& part) {
    return part.kit.Blob(part.Vector("size", Vector3::One()), std::min(part.Count("detail", 1), 3),
                         part.Number("lumps", 0.15f), part.Number("seed", 1), part.GetPaint("paint", "leaf"));
}

Shape MakeSweep(const Part& part) {
    Path path = part.GetPath("path", part.Flag("closed", false)).Divided(part.Number("step", 20));
    return part.kit.Sweep(path, ReadSection(part));
}

Shape MakeLoft(const Part& part) {
    Hull hull;
    const Data* list = part.TryFind("sections");
    if (!list || list->Count() < 2) part.Fail("\"sections\" needs at least two of [z, width, height]");
    for (const Data& item : list->Items()) {
        std::vector<float> numbers = ReadNumbers(item, 3, 3);
        hull.sections.push_back({numbers[0], numbers[1], numbers[2]});
    }
    hull.profile = part.Points("profile", 2);
    hull.paints = {part.GetPaints("paint", "cream")};
    hull.rear = hull.front = hull.paints[0][0];
    return part.kit.Loft(hull);
}

Shape MakeBarPart(const Part& part) {
    return MakeBar(part.kit, part.Vector("from", {}), part.Vector("to", Vector3::Up()),
                   part.Number("thick", 0.1f), part.GetPaint("paint", "dark"));
}

}  // namespace

std::vector<Edge> ReadSection(const Part& part) {
    std::vector<Vector2> profile = part.Points("profile", 2);
    std::vector<Paint> paints = part.GetPaints("paint", "stone");
    std::vector<Edge> section;
    for (std::size_t i = 0; i + 1 < profile.size(); i++)
        section.push_back({profile[i], profile[i + 1], paints[std::min(i, paints.size() - 1)]});
    return section;
}

Shape MakeBar(const Kit& kit, Vector3 from, Vector3 to, float thickness, const Paint& paint) {
    bool isThin = thickness < 0.25f;
    Shape bar = kit.Box({thickness, Distance(from, to), thickness}, isThin ? 0 : thickness * 0.2f, paint);
    if (kit.isFar && isThin) bar.LeaveOut(Vector3::Up()).LeaveOut(-Vector3::Up());
    return bar.Placed(Matrix4x4::Compose(from, Quaternion::FromTo(Vector3::Up(), to - from), Vector3::One()));
}

PartMaker TryFindPart(std::string_view name) {
    static const std::map<std::string_view, PartMaker> makers = {
        {"box", MakeBox},
        {"prism", MakePrism},
        {"lathe", MakeLathe},
        {"blob", MakeBlob},
        {"sweep", MakeSweep},
        {"loft", MakeLoft},
        {"bar", MakeBarPart},
        {"window", MakeWindow},
        {"door", MakeDoor},
        {"roof", MakeRoof},
        {"house", MakeHouse},
        {"block", MakeBlock},
        {"shopfront", MakeShopFront},
        {"awning", MakeAwning},
        {"tree", MakeTree},
        {"pine", MakePine},
        {"bush", MakeBush},
        {"flowers", MakeFlowers},
        {"cloud", MakeCloud},
        {"person", MakePerson},
        {"coach", MakeCoach},
        {"interior", MakeInterior},
        {"ground", MakeGround},
        {"planks", MakePlanks},
        {"track", MakeTrack},
        {"road", MakeRoad},
        {"portal", MakePortal},
    };
    auto found = makers.find(name);
    return found == makers.end() ? nullptr : found->second;
}

}  // namespace ModelTool
