#pragma once

#include <vector>

#include "zelk/geometry/fields/CellFieldRect.h"

namespace Zelk {

/// The velocities of a flow on a grid. A copy of a flow field as VelOnly keeps them as they are while the
/// field goes on:
///
///     VelOnly before = field;
class VelOnly {
public:
    const CellFieldRect& Cells() const { return cellFieldRect; }

    /// Between the cells; zero outside.
    Vector2 Vel4Cells(Vector2 pos) const;
    /// How fast the flow turns there.
    float Vorticity(Vector2 pos) const;
    /// The velocity, and as z how much it drags things around.
    Vector3 GetForce(Vector2 pos) const;

protected:
    explicit VelOnly(const CellFieldRect& cells)
        : cellFieldRect(cells), velCells(std::size_t(cells.CellCount())) {}

    CellFieldRect cellFieldRect;
    std::vector<Vector2> velCells;
};

/// A fluid on a grid that flows round walls, without getting denser anywhere. Push it, and call Update once
/// for each step of 0.005 time units. All cells are worked out in parallel.
class CPUFlowField : public VelOnly {
public:
    CPUFlowField(Vector2 min, Vector2 max, Vector2Int num);

    void Update();

    /// The flow keeps its cells.
    void SetRange(Vector2 min, Vector2 max) { cellFieldRect.SetRange(min, max); }
    /// The higher, the thinner the fluid. 1000 at first.
    void SetRaynoldsNumber(float r) { reynoldsNumber = r; }
    /// What is left of each velocity after a step. 0.99 at first.
    void SetDampingFactor(float v) { dampingFactor = v; }

    // Brushes, strongest in their middle.

    /// Draws the flow to the middle.
    void AddFlowIn(Vector2 pos, float radius, float power);
    void FlowIn(Vector2 pos, float radius, float power) { AddFlowIn(pos, radius, power); }
    void AddFlow(Vector2 pos, float radius, Vector2 power);

    // Walls stay for good.

    void SetBoundary(int index);
    /// A wall that keeps the pressure that is there. Does nothing outside and where a wall is.
    void SetBoundaryTempolary(Vector2 pos);

private:
    enum class Kind : std::uint8_t { Fluid, Wall, TemporaryWall };

    void SetSource();
    void Poisson();
    void MeanPressure();
    void Evolution();

    std::vector<Kind> kindCells;
    std::vector<float> sourceCells;
    std::vector<float> pressureCells;
    std::vector<float> pressureNextCells;
    std::vector<Vector2> velNextCells;
    float reynoldsNumber = 1000;
    float dampingFactor = 0.99f;
};

}  // namespace Zelk
