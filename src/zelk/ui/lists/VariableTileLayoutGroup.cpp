#include "zelk/ui/lists/VariableTileLayoutGroup.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<VariableTileLayoutCell> VariableTileLayoutCell::type{
    "Zelk::VariableTileLayoutCell",
    Component::type,
    {{"_Occupation", &VariableTileLayoutCell::occupation}, {"_Aspect", &VariableTileLayoutCell::aspect}}};

const Type<VariableTileLayoutGroup> VariableTileLayoutGroup::type{
    "Zelk::VariableTileLayoutGroup",
    ScrollContentCore::type,
    {{"startCorner", &VariableTileLayoutGroup::startCorner},
     {"cellSize", &VariableTileLayoutGroup::cellSize},
     {"spacing", &VariableTileLayoutGroup::spacing},
     {"constraint", &VariableTileLayoutGroup::constraint},
     {"constraintCount", &VariableTileLayoutGroup::constraintCount},
     {"autoCellSize", &VariableTileLayoutGroup::autoCellSize}}};

namespace {

/// Among equal lanes the first one wins by so much for each lane.
constexpr float preference = 0.001f;

struct Tile {
    int occupation = 1;
    float aspect = 1;
};

Tile TileOf(const RectTransform& child) {
    const SceneObject& object = *child.GetSceneObject();
    if (Ref<IVariableTileLayoutElement> element = object.TryGetComponent<IVariableTileLayoutElement>())
        return {element->Occupation(), element->Aspect()};
    Vector2 size = child.Size();
    if (object.TryGetComponent<LayoutItem>()) {
        size = {Layout::WishOf(object, Axis::Horizontal).preferred,
                Layout::WishOf(object, Axis::Vertical).preferred};
        return {1, size.x > 0 && size.y > 0 ? size.x / size.y : 1};
    }
    return {1, size.x != 0 && size.y != 0 ? size.x / size.y : 0};
}

/// How many cells of that size fit.
int Fitting(float room, float cell, float gap) {
    if (cell + gap <= 0) return std::numeric_limits<int>::max();
    return int(std::clamp((room + gap + 0.001f) / (cell + gap), 1.f, 1e6f));
}

}  // namespace

void VariableTileLayoutCell::Set(int newOccupation, float newAspect) {
    occupation = newOccupation;
    aspect = newAspect;
    if (Ref<Transform> list = GetTransform()->Parent()) Layout::Mark(list);
}

void VariableTileLayoutGroup::SetSpacing(Vector2 newSpacing) {
    spacing = newSpacing;
    Mark();
}
void VariableTileLayoutGroup::SetCellSize(float size) {
    cellSize = size;
    Mark();
}
void VariableTileLayoutGroup::SetStartCorner(Corner corner) {
    startCorner = corner;
    Mark();
}
float VariableTileLayoutGroup::ContentSize() const { return GetRect().Size().y; }

bool VariableTileLayoutGroup::IsFarSide() const {
    return (IsVerticalScroll() ? int(startCorner) % 2 : int(startCorner) / 2) == 1;
}

float VariableTileLayoutGroup::UnitSize() const {
    if (!autoCellSize) return cellSize;
    int lanes = std::max(constraintCount, 1);
    return (Room(Direction().CrossAxis()) - Direction().GetCrs(spacing) * float(lanes - 1)) / float(lanes);
}

VariableTileLayoutGroup::Grid VariableTileLayoutGroup::GridFor(float unit) const {
    if (unit <= 0) return {};
    int columns = Fitting(Room(Axis::Horizontal), unit, spacing.x);
    int rows = Fitting(Room(Axis::Vertical), unit, spacing.y);
    if (constraint != Constraint::Flexible) {
        int given = std::max(constraintCount, 1);
        int others = int(std::ceil(float(Children().size()) / float(given) - 0.001f));
        bool isColumns = constraint == Constraint::FixedColumnCount;
        columns = isColumns ? given : others;
        rows = isColumns ? others : given;
    }
    int lanes = IsVerticalScroll() ? columns : rows;
    // More lanes than that would only cost time.
    return {std::clamp(lanes, 1, 1000), IsVerticalScroll() ? rows : columns};
}

float VariableTileLayoutGroup::PlaceChildren() {
    ScrollDirectionOp direction = Direction();
    float unit = UnitSize(), gap = direction.GetCrs(spacing), gapAlong = direction.GetDir(spacing);
    Grid grid = GridFor(unit);
    int lanes = grid.lanes, count = int(Children().size());
    int cellsAlong = std::max(1, std::min(grid.limit, (count + lanes - 1) / lanes));
    float startAcross = StartOffset(direction.CrossAxis(), (unit + gap) * float(lanes) - gap);
    float startAlong = StartOffset(direction.axis, (unit + gapAlong) * float(cellsAlong) - gapAlong) -
                       direction.GetDir0(Padding());

    std::vector<float> filled(std::size_t(lanes), 0.f);
    float end = 0;
    for (const Ref<RectTransform>& child : Children()) {
        Tile tile = TileOf(*child);
        int span = std::min(tile.occupation, lanes);
        if (span < 1) span = lanes;
        int lane = 0;
        float lower = std::numeric_limits<float>::max();
        for (int at = 0; at + span <= lanes; at++) {
            float top = *std::max_element(filled.begin() + at, filled.begin() + at + span) -
                        preference * float(lanes - 1 - at);
            if (top >= lower) continue;
            lower = top;
            lane = at;
        }
        float across = unit * float(span) + gap * float(span - 1);
        float along = tile.aspect > 0 ? across * direction.GetAspect(tile.aspect) : 0;
        end = std::max(end, lower + along);
        std::fill_n(filled.begin() + lane, span, lower + along + gapAlong);

        SetTopLeftSize(*child, direction.NewVec(along, across));
        int place = IsFarSide() ? lanes - span - lane : lane;
        PlaceAt(*child, lower, startAcross + (unit + gap) * float(place), end, startAlong);
    }
    return end;
}

}  // namespace Zelk
