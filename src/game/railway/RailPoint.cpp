#include "game/railway/RailPoint.h"

#include "engine/scene/SceneObject.h"
#include "game/railway/Rail.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"

using namespace Engine;
using Zelk::CallButton;
using Zelk::GizmosDraw;
using Zelk::OnDrawGizmos;

const Type<RailPoint> RailPoint::type{"RailPoint",
                                      Component::type,
                                      {{"IsWarp", &RailPoint::IsWarp},
                                       {"widthLeftSide", &RailPoint::widthLeftSide},
                                       {"widthRightSide", &RailPoint::widthRightSide},
                                       {"Add", &RailPoint::Add, CallButton{}},
                                       {"Control0", &RailPoint::Control0, CallButton{}},
                                       {"Control1", &RailPoint::Control1, CallButton{}},
                                       {"DrawGizmos", &RailPoint::DrawGizmos, OnDrawGizmos{}}}};
const Type<RailControlPoint> RailControlPoint::type{
    "RailControlPoint", Component::type, {{"DrawGizmos", &RailControlPoint::DrawGizmos, OnDrawGizmos{}}}};

namespace {

constexpr float newStretch = 10;

void AddControl(const Ref<Transform>& point, std::string_view name, Vector3 position) {
    Ref<SceneObject> control = SceneObject::Create(name, point);
    control->AddComponent<RailControlPoint>();
    control->GetTransform()->SetPosition(position);
}

}  // namespace

Ref<Transform> RailPoint::GetControl(int index) const {
    return index < GetTransform()->ChildCount() ? GetTransform()->Child(index) : nullptr;
}

Ref<RailPoint> RailPoint::Neighbour(int step) const {
    Ref<Transform> rail = GetTransform()->Parent();
    if (!rail) return nullptr;
    int count = rail->ChildCount();
    int index = (GetTransform()->SiblingIndex() + step + count) % count;
    return rail->Child(index)->GetSceneObject()->TryGetComponent<RailPoint>();
}

Vector3 RailPoint::GetDir() const {
    if (Ref<Rail> rail = GetSceneObject()->TryGetComponentInParents<Rail>()) rail->Align();
    Ref<RailPoint> before = Prev();
    return before ? Normalized(GetTransform()->Position() - before->GetTransform()->Position()) : Vector3();
}

void RailPoint::Add() {
    Vector3 position = GetTransform()->Position() + GetDir() * newStretch;
    Ref<SceneObject> point = SceneObject::Create(GetSceneObject()->Name(), GetTransform()->Parent());
    point->AddComponent<RailPoint>();
    point->GetTransform()->SetPosition(position);
    point->GetTransform()->SetSiblingIndex(GetTransform()->SiblingIndex() + 1);
}

void RailPoint::Control0() {
    if (!GetControl(0))
        AddControl(GetTransform(), "Control0", GetTransform()->Position() + GetDir() * newStretch);
}

void RailPoint::Control1() {
    Ref<RailPoint> next = Next();
    if (GetControl(1) || !next) return;
    AddControl(GetTransform(), "Control1", next->GetTransform()->Position() - GetDir() * newStretch);
    GetTransform()->Child(GetTransform()->ChildCount() - 1)->SetSiblingIndex(1);
}

void RailPoint::DrawGizmos() {
    GizmosDraw gizmos{Color::Hex(0xFF8C28)};
    gizmos.Begin();
    gizmos.DrawCube(GetTransform()->Position(), Vector3::One());
    gizmos.End();
}

/// Tied to its point by a line.
void RailControlPoint::DrawGizmos() {
    GizmosDraw gizmos{Color::Hex(0x50C8FF)};
    gizmos.Begin();
    gizmos.DrawSphere(GetTransform()->Position(), 0.5f);
    if (Ref<Transform> point = GetTransform()->Parent())
        gizmos.DrawLine(GetTransform()->Position(), point->Position());
    gizmos.End();
}
