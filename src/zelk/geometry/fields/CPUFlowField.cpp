/*
 * Moves an incompressible fluid on by fixed steps in time and space, whatever rectangle the grid
 * covers. Update derives from the velocities how much they would pile up, relaxes the pressure
 * that counters this, centres it around 0 and lets it push the velocities. Poisson and Evolution
 * read one array, write a second and then swap the two, so that cells can be worked out in any
 * order on many threads. Walls are never given a new velocity, so both velocity arrays must hold
 * zero there.
 */
#include "zelk/geometry/fields/CPUFlowField.h"

#include <atomic>

#include "zelk/core/tasks/ParallelJob.h"

namespace Zelk {
namespace {

constexpr float dt = 0.005f;
/// Between neighbouring cells, however large they are on the screen.
constexpr float dx = 0.05f;
/// Of walls, and of cells that no fluid surrounds.
constexpr float pressure0 = 1;
/// In each direction. Beyond it, steps of this length would overshoot more and more.
constexpr float fastest = dx / dt / 4;
/// Rows that one processor does at once.
constexpr int batch = 16;

/// Calls `work(cell, left, right, down, up)` for each cell, on all processors. At a border, the cell itself
/// stands for the neighbour that it lacks.
template <class Work>
void ForEachCell(Vector2Int cellNum, const Work& work) {
    // Rows run at the same time, so `work` may write only to its own cell and must not write what
    // it reads from neighbours.
    ParallelJob::For(0, cellNum.y, batch, [&](int y) {
        int first = y * cellNum.x, last = first + cellNum.x - 1;
        int down = y > 0 ? -cellNum.x : 0, up = y < cellNum.y - 1 ? cellNum.x : 0;
        for (int cell = first; cell <= last; cell++)
            work(cell, cell > first ? cell - 1 : cell, cell < last ? cell + 1 : cell, cell + down, cell + up);
    });
}

}  // namespace

Vector2 VelOnly::Vel4Cells(Vector2 pos) const {
    Vector2 velocity;
    cellFieldRect.Access4Cells(
        pos, [&](int cell, float share) { velocity += velCells[std::size_t(cell)] * share; });
    return velocity;
}

float VelOnly::Vorticity(Vector2 pos) const {
    Vector2 step = cellFieldRect.Step(), invStep = cellFieldRect.InvStep();
    Vector2 aside{step.x, 0}, above{0, step.y};
    // Positive where the flow turns counterclockwise, with y upward.
    return (Vel4Cells(pos - above).x - Vel4Cells(pos + above).x) * invStep.y -
           (Vel4Cells(pos - aside).y - Vel4Cells(pos + aside).y) * invStep.x;
}

Vector3 VelOnly::GetForce(Vector2 pos) const {
    Vector2 step = cellFieldRect.Step(), invStep = cellFieldRect.InvStep(), velocity = Vel4Cells(pos);
    // The turning again, but only from the point and its neighbours to the left and below. That
    // takes three lookups, where Vel4Cells and Vorticity together would take five.
    return {velocity.x, velocity.y,
            (Vel4Cells(pos - Vector2{0, step.y}).x - velocity.x) * invStep.y -
                (Vel4Cells(pos - Vector2{step.x, 0}).y - velocity.y) * invStep.x};
}

// New cells are Fluid, the kind with the number 0. All pressures start equal, so a fluid at rest
// stays at rest.
CPUFlowField::CPUFlowField(Vector2 min, Vector2 max, Vector2Int num)
    : VelOnly(CellFieldRect(min, max, num)),
      kindCells(velCells.size()),
      sourceCells(velCells.size()),
      pressureCells(velCells.size(), pressure0),
      pressureNextCells(velCells.size()),
      velNextCells(velCells.size()) {}

void CPUFlowField::AddFlowIn(Vector2 pos, float radius, float power) {
    cellFieldRect.AccessCells({pos, radius}, [&](int cell, Vector2 place, float lensq) {
        float distance = std::sqrt(lensq);
        // The middle itself has no direction to be drawn in, and dividing by its distance would
        // give NaN.
        if (kindCells[std::size_t(cell)] != Kind::Fluid || distance == 0) return;
        // A unit vector toward the middle, weakening evenly outward: at a quarter of the radius,
        // 0.75 of the power is added.
        velCells[std::size_t(cell)] += (pos - place) / distance * power * (1 - distance / radius);
    });
}

void CPUFlowField::AddFlow(Vector2 pos, float radius, Vector2 power) {
    cellFieldRect.AccessCells({pos, radius}, [&](int cell, Vector2, float lensq) {
        // A velocity given to a wall would stay, as Evolution passes over walls, and would leak
        // into the cells around it.
        if (kindCells[std::size_t(cell)] != Kind::Fluid) return;
        velCells[std::size_t(cell)] += power * (1 - std::sqrt(lensq) / radius);
    });
}

void CPUFlowField::SetBoundary(int index) {
    cellFieldRect.CheckIndex(index);
    kindCells[std::size_t(index)] = Kind::Wall;
    pressureCells[std::size_t(index)] = pressure0;
    // Evolution swaps the two arrays without writing to walls, so a velocity left in either would
    // come back every other step.
    velCells[std::size_t(index)] = velNextCells[std::size_t(index)] = {};
}

void CPUFlowField::SetBoundaryTempolary(Vector2 pos) {
    Vector2Int place = cellFieldRect.DivisionI(pos);
    if (cellFieldRect.IsOutOfRange(place)) return;
    std::size_t cell = std::size_t(cellFieldRect.IndexOf(place));
    if (kindCells[cell] != Kind::Fluid) return;
    kindCells[cell] = Kind::TemporaryWall;
    velCells[cell] = velNextCells[cell] = {};
}

void CPUFlowField::Update() {
    SetSource();
    Poisson();
    MeanPressure();
    Evolution();
}

/// By how much the fluid would pile up.
void CPUFlowField::SetSource() {
    const Kind* kind = kindCells.data();
    const Vector2* velocity = velCells.data();
    float* source = sourceCells.data();
    ForEachCell(cellFieldRect.CellNum(), [=](int cell, int left, int right, int down, int up) {
        if (kind[cell] != Kind::Fluid) return;
        Vector2 x = (velocity[right] - velocity[left]) * (1 / (2 * dx));
        Vector2 y = (velocity[up] - velocity[down]) * (1 / (2 * dx));
        // The right side of the pressure equation. The products stem from the flow carrying itself
        // along; the last term is the divergence, to be undone within one step, hence 1 / dt. If
        // only x velocities change, by 0.01 from cell to cell, x.x is 0.2 and the source 0.04 - 40
        // = -39.96.
        source[cell] = x.x * x.x + 2 * x.y * y.x + y.y * y.y - (x.x + y.y) * (1 / dt);
    });
}

/// The pressure that keeps it from doing so, found step by step.
void CPUFlowField::Poisson() {
    const Kind* kind = kindCells.data();
    const float* source = sourceCells.data();
    // Sweeps go on from the pressure of the last step, so what ten of them leave undone is
    // improved in the next. They stop early once no fluid cell changes by more than 0.001.
    for (int sweep = 0; sweep < 10; sweep++) {
        std::atomic<bool> goesOn = false;
        // Fetched anew in each sweep, because the swap below exchanges the arrays.
        const float* pressure = pressureCells.data();
        float* next = pressureNextCells.data();
        ForEachCell(cellFieldRect.CellNum(), [=, &goesOn](int cell, int left, int right, int down, int up) {
            if (kind[cell] == Kind::Fluid) {
                // A Jacobi step: the new pressure is the mean of the four neighbours plus a
                // quarter of dx * dx * source. With equal pressures all around, a source of 40
                // raises it by 0.0025 * 40 / 4 = 0.025.
                float correction = (pressure[down] + pressure[left] + pressure[right] + pressure[up] -
                                    4 * pressure[cell] + dx * dx * source[cell]) *
                                   0.25f;
                next[cell] = pressure[cell] + correction;
                // Relaxed order is enough: the flag only ever turns true and guards no other data.
                if (std::abs(correction) > 0.001f) goesOn.store(true, std::memory_order_relaxed);
                return;
            }
            // A wall takes the mean pressure of the fluid beside it, so with one such neighbour
            // there is no difference that would push fluid into or out of it. A wall at the border
            // finds itself as a neighbour and skips that.
            float sum = 0, count = 0;
            for (int neighbour : {right, left, up, down}) {
                if (kind[neighbour] != Kind::Fluid) continue;
                sum += pressure[neighbour];
                count++;
            }
            next[cell] = count > 0 ? sum / count : pressure0;
        });
        std::swap(pressureCells, pressureNextCells);
        if (!goesOn) break;
    }
}

/// Only differences count, and they must not drift away.
void CPUFlowField::MeanPressure() {
    // A float would lose small pressures in the sum over a large grid.
    double sum = 0;
    int count = 0;
    for (std::size_t cell = 0; cell < kindCells.size(); cell++) {
        if (kindCells[cell] != Kind::Fluid) continue;
        sum += pressureCells[cell];
        count++;
    }
    if (count == 0) return;
    float mean = float(sum / count);
    // Walls do not count in the mean but are shifted too, or the differences between them and the
    // fluid would change.
    for (float& pressure : pressureCells) pressure -= mean;
}

/// The velocities after the step: what friction, the flow itself and the pressure make of them.
void CPUFlowField::Evolution() {
    const Vector2Int num = cellFieldRect.CellNum();
    const int width = num.x, count = cellFieldRect.CellCount();
    const Kind* kind = kindCells.data();
    const Vector2* velocity = velCells.data();
    const float* pressure = pressureCells.data();
    Vector2* next = velNextCells.data();
    // For a Reynolds number of 1000 this is 1 / (0.0025 * 1000) = 0.4. The number must not be 0.
    const float friction = 1 / (dx * dx * reynoldsNumber), damping = dampingFactor;
    ForEachCell(num, [=](int cell, int left, int right, int down, int up) {
        if (kind[cell] != Kind::Fluid) return;
        // The neighbours' neighbours; those at a border stand for what is beyond.
        int x = cell % width;
        int left2 = x >= 2 ? cell - 2 : left, right2 = x < width - 2 ? cell + 2 : right;
        int down2 = cell >= 2 * width ? cell - 2 * width : down;
        int up2 = cell < count - 2 * width ? cell + 2 * width : up;

        Vector2 v = velocity[cell], l = velocity[left], r = velocity[right], d = velocity[down],
                u = velocity[up];
        Vector2 l2 = velocity[left2], r2 = velocity[right2], d2 = velocity[down2], u2 = velocity[up2];
        Vector2 diffusion = (l + r + d + u - v * 4) * friction;
        // The Kawamura-Kuwahara scheme. The first bracket is the slope over five cells, the second
        // a fourth difference that smooths ripples, whichever way the flow goes. Where values rise
        // by 1 per cell they give 12 and 0, and the factor 1 / (12 * dx) below turns that into a
        // slope of 1 / dx.
        Vector2 alongX =
            (l2 - l * 8 + r * 8 - r2) * v.x + (l2 - l * 4 + v * 6 - r * 4 + r2) * (3 * std::abs(v.x));
        Vector2 alongY =
            (d2 - d * 8 + u * 8 - u2) * v.y + (d2 - d * 4 + v * 6 - u * 4 + u2) * (3 * std::abs(v.y));
        Vector2 push{pressure[right] - pressure[left], pressure[up] - pressure[down]};
        Vector2 after =
            (v + (diffusion - (alongX + alongY) * (1 / (12 * dx)) - push * (1 / (2 * dx))) * dt) * damping;
        // The limit is 0.05 / 0.005 / 4 = 2.5, with which the flow crosses a quarter of a cell in
        // a step.
        next[cell] = {std::clamp(after.x, -fastest, fastest), std::clamp(after.y, -fastest, fastest)};
    });
    std::swap(velCells, velNextCells);
}

}  // namespace Zelk
