#include "game/railway/TrainStartPoint.h"

#include "engine/scene/Transform.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"

const Engine::Type<TrainStartPoint> TrainStartPoint::type{
    "TrainStartPoint",
    Engine::Component::type,
    {{"length", &TrainStartPoint::length},
     {"DrawGizmos", &TrainStartPoint::DrawGizmos, Zelk::OnDrawGizmos{}}}};

void TrainStartPoint::DrawGizmos() {
    Zelk::GizmosDraw gizmos{Engine::Color::Hex(0x0000FF)};
    gizmos.Begin(GetTransform()->LocalToWorld());
    gizmos.DrawCube({0, 0.5f, 0}, {1, 1, length / 2});
    gizmos.End();
}
