#include "game/railway/TrainStartPoint.h"

#include "engine/scene/Transform.h"
#include "zelk/debug/DebugDrawExt.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"

const Engine::Type<TrainStartPoint> TrainStartPoint::type{
    "TrainStartPoint",
    Engine::Component::type,
    {{"length", &TrainStartPoint::length},
     {"DrawGizmos", &TrainStartPoint::DrawGizmos, Zelk::OnDrawGizmos{}}}};

void TrainStartPoint::DrawGizmos() {
    Zelk::GizmosDraw gizmos{Engine::Color::Hex(0x3CDC5A)};
    gizmos.Begin();
    Zelk::DebugDrawExt::DrawWireArrow(gizmos, GetTransform()->Position(), GetTransform()->Forward() * length);
    gizmos.End();
}
