#pragma once

#include "zelk/ui/lists/ScrollContentCore.h"

namespace Zelk {

/// How a tile lies in its list: over how many lanes, and how wide it is for its height.
struct IVariableTileLayoutElement {
    virtual ~IVariableTileLayoutElement() = default;
    virtual int Occupation() const = 0;
    virtual float Aspect() const = 0;
};

/// The same as a component to be set in scenes. An occupation of 0 means all lanes.
class VariableTileLayoutCell final : public Component, public IVariableTileLayoutElement {
public:
    static const Type<VariableTileLayoutCell> type;
    int Occupation() const override { return occupation; }
    float Aspect() const override { return aspect; }
    void Set(int newOccupation, float newAspect);

private:
    int occupation = 1;
    float aspect = 1;
};

/// Tiles of different sizes in lanes, each where the list is shortest so far, so that they fit together
/// without gaps.
class VariableTileLayoutGroup final : public ScrollContentCore {
public:
    static const Type<VariableTileLayoutGroup> type;

    enum class Corner : unsigned char { UpperLeft, UpperRight, LowerLeft, LowerRight };
    enum class Constraint : unsigned char { Flexible, FixedColumnCount, FixedRowCount };

    Vector2 Spacing() const { return spacing; }
    void SetSpacing(Vector2 newSpacing);
    float CellSize() const { return cellSize; }
    void SetCellSize(float size);
    Corner StartCorner() const { return startCorner; }
    void SetStartCorner(Corner corner);
    float ContentSize() const;

private:
    struct Grid {
        int lanes = 1;
        int limit = 1;  // Of cells along the list.
    };

    float PlaceChildren() override;
    float UnitSize() const;
    Grid GridFor(float unit) const;
    bool IsFarSide() const;

    // Saved.
    Corner startCorner = Corner::UpperLeft;
    float cellSize = 100;  // Of a square that is one lane wide.
    Vector2 spacing{8, 8};
    Constraint constraint = Constraint::Flexible;
    int constraintCount = 0;
    bool autoCellSize = false;  // As many lanes as the constraint count fill the list.
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Zelk::VariableTileLayoutGroup::Corner>
    Engine::enumerationNames<Zelk::VariableTileLayoutGroup::Corner>{
        {{"UpperLeft", Zelk::VariableTileLayoutGroup::Corner::UpperLeft},
         {"UpperRight", Zelk::VariableTileLayoutGroup::Corner::UpperRight},
         {"LowerLeft", Zelk::VariableTileLayoutGroup::Corner::LowerLeft},
         {"LowerRight", Zelk::VariableTileLayoutGroup::Corner::LowerRight}}};
template <>
inline const Engine::EnumerationNames<Zelk::VariableTileLayoutGroup::Constraint>
    Engine::enumerationNames<Zelk::VariableTileLayoutGroup::Constraint>{
        {{"Flexible", Zelk::VariableTileLayoutGroup::Constraint::Flexible},
         {"FixedColumnCount", Zelk::VariableTileLayoutGroup::Constraint::FixedColumnCount},
         {"FixedRowCount", Zelk::VariableTileLayoutGroup::Constraint::FixedRowCount}}};
