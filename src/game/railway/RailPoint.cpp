#include "game/railway/RailPoint.h"

#include "engine/scene/SceneObject.h"
#include "game/railway/Rail.h"
#include "zelk/debug/MemberMarks.h"

using namespace Engine;
using Zelk::CallButton;

const Type<RailPoint> RailPoint::type{"RailPoint",
                                      Component::type,
                                      {{"IsWarp", &RailPoint::IsWarp},
                                       {"widthLeftSide", &RailPoint::widthLeftSide},
                                       {"widthRightSide", &RailPoint::widthRightSide},
                                       {"Add", &RailPoint::Add, CallButton{}},
                                       {"Control0", &RailPoint::Control0, CallButton{}},
                                       {"Control1", &RailPoint::Control1, CallButton{}}}};
const Type<RailControlPoint> RailControlPoint::type{"RailControlPoint", Component::type};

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
