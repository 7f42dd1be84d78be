/*
 * Turns the child points of a rail into paths measured by length and answers questions about them.
 * Init runs once: it samples the closed middle line into baseInterp, from which MakeTrack derives
 * the two tracks in infos. GetPos, IsWarp and SearchMostNearPoint call Init themselves, so they
 * work before OnCreate has run. OnCreate also lays three rows of collision boxes along the middle
 * line; they are no children of the rail, so OnDestroy removes them.
 */
#include "game/railway/Rail.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "game/railway/RailPoint.h"
#include "game/railway/TrainController.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"

using namespace Engine;
using Zelk::CachedLayerName;
using Zelk::CallButton;

const Type<Rail> Rail::type{"Rail",
                            Component::type,
                            {{"number", &Rail::number},
                             {"StartCamera", &Rail::StartCamera},
                             {"between", &Rail::between},
                             {"IsDubleTruck", &Rail::IsDubleTruck},
                             {"InverseDirection", &Rail::InverseDirection},
                             {"railWidth", &Rail::railWidth},
                             {"railNearWidth", &Rail::railNearWidth},
                             {"Align", &Rail::Align, CallButton{}},
                             {"DrawGizmos", &Rail::DrawGizmos, Zelk::OnDrawGizmos{}}}};

namespace {

// A cubic curve from p0 to p3, pulled towards the two points between. Unlike the next function it
// does not clamp t, so the caller keeps it within 0 to 1.
Vector3 GetPointBz3(Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3, float t) {
    float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

// Mixes twice: at t = 0.5 the result is a quarter of p0, half of p1 and a quarter of p2.
Vector3 GetPointBz2(Vector3 p0, Vector3 p1, Vector3 p2, float t) {
    t = Clamp01(t);
    return Mix(Mix(p0, p1, t), Mix(p1, p2, t), t);
}

// Warp and widths come from the point where a stretch begins and hold for all its samples.
RailInterpPoint Sample(const Ref<RailPoint>& point, Vector3 position) {
    return {point, position, point->IsWarp, point->IsWarp, point->widthRightSide, point->widthLeftSide};
}

}  // namespace

void Rail::OnCreate() {
    Init();
    // A width of 0 or less stands for the default, here 10 and for the near row 3.5. The gap
    // between the tracks is added to either.
    float wide = between + (railWidth > 0 ? railWidth : 10);
    MakeCollition("RailColliderNear", true, between + (railNearWidth > 0 ? railNearWidth : 3.5f));
    MakeCollition("RailCollider", true, wide);
    MakeCollition("RailCollider2", false, wide);
}

void Rail::OnDestroy() {
    for (const Ref<SceneObject>& object : collisions) Destroy(object);
}

void Rail::Align() {
    for (int i = 0; i < GetTransform()->ChildCount(); i++)
        GetTransform()->Child(i)->GetSceneObject()->SetName(std::to_string(i));
}

void Rail::Init() {
    if (init) return;
    // Set before the work, so a rail without points throws once and later calls return at once.
    init = true;
    Align();
    std::vector<Ref<RailPoint>> points;
    for (Transform* child : GetTransform()->Children())
        points.push_back(&child->GetSceneObject()->GetComponent<RailPoint>());
    if (points.empty())
        throw InvalidOperationError("The rail \"" + GetSceneObject()->Name() + "\" has no points.");

    // The remainder closes the ring: of four points, the last stretch leads from 3 back to 0.
    for (std::size_t i = 0; i < points.size(); i++) AddStretch(points[i], points[(i + 1) % points.size()]);
    // The first point is added again at the end, or the length would lack the way from the last
    // sample back to the start.
    baseInterp.Add(Sample(points[0], points[0]->GetTransform()->Position()));
    for (int n : {0, 1}) infos[n].interp = MakeTrack(n);
}

void Rail::AddStretch(const Ref<RailPoint>& from, const Ref<RailPoint>& to) {
    Vector3 p = from->GetTransform()->Position(), q = to->GetTransform()->Position();
    Ref<Transform> control = from->GetControl(0), control2 = from->GetControl(1);
    // Without a control point the stretch is straight. Its start is enough, because the next
    // stretch adds the other end.
    if (!control) {
        baseInterp.Add(Sample(from, p));
        return;
    }
    // About one sample for each metre.
    Vector3 c = control->Position(), c2 = control2 ? control2->Position() : Vector3();
    float chord = Distance(p, q);
    // Counts by the straight distance, not along the curve. A chord of 10.5 gives m from 0 to 10
    // and t up to about 0.95; the end itself is left to the next stretch.
    for (int m = 0; float(m) < chord; m++) {
        float t = float(m) / chord;
        baseInterp.Add(Sample(from, control2 ? GetPointBz3(p, c, c2, q, t) : GetPointBz2(p, c, q, t)));
    }
}

/// The track lies to the left of its own direction, and the other one, which runs the other way, beside it.
RailInterp Rail::MakeTrack(int n) const {
    RailInterp track;
    float length = baseInterp.Length();
    if (length <= 0) return track;
    // The two tracks always get opposite signs. With number 2, track 0 runs along the middle line
    // and track 1 against it, and InverseDirection swaps them.
    float way = ((n + number) % 2 == 0) != InverseDirection ? 1 : -1;
    float aside = IsDubleTruck ? between / 2 : 0;
    for (int c = 0;; c++) {
        // One sample for each metre, and the last one exactly at the length: 10.5 gives 0 to 10
        // and then 10.5. Against the line the distances are negative, so Evaluate has to go round
        // the ring.
        float along = std::min(float(c), length) * way;
        RailInterpPoint sample = baseInterp.Evaluate(along);
        Vector3 step = baseInterp.PositionAt(along + way) - sample.pos;
        // Without a direction there is no telling which side is left, so such a sample is dropped.
        if (::Length(step) > 0.001f) {
            // The step points the other way for the other track, so the same formula moves the two
            // apart, each by half of between.
            sample.pos += Cross(Normalized(step), Vector3::Up()) * aside;
            sample.nextwarp = sample.warp;
            track.Add(sample);
        }
        if (float(c) >= length) return track;
    }
}

Vector3 Rail::GetPos(int n, float t) {
    Init();
    return infos[n].interp.PositionAt(t);
}

bool Rail::IsWarp(int n, float t) {
    Init();
    return infos[n].interp.IsWarpAt(t);
}

float Rail::GetR(int n, float t1, float t2) {
    Vector3 here = GetPos(n, t1);
    // Compares the way to t2 with the last 10 metres before t1. Arriving along z and leaving along
    // -x gives 90, a turn to the left.
    Vector3 leaving = GetPos(n, t2) - here, arriving = here - GetPos(n, t1 - 10);
    float lengths = std::sqrt(SquaredLength(leaving) * SquaredLength(arriving));
    // Points that coincide have no direction between them and would lead to a division by zero.
    if (lengths < 1e-15f) return 0;
    // Rounding can push the quotient just past 1, where acos gives no number; hence the clamp.
    float turn = Degrees(std::acos(std::clamp(Dot(leaving, arriving) / lengths, -1.f, 1.f)));
    return Dot(Cross(leaving, arriving), Vector3::Up()) >= 0 ? turn : -turn;
}

float Rail::SearchMostNearPoint(int n, Vector3 pos) {
    Init();
    float nearest = 0, nearestDistance = std::numeric_limits<float>::infinity();
    // Tries 0, 5 and 10 on a track of 12 metres. Squared distances are enough to compare, and of
    // equal ones the first stays. An empty track gives 0.
    for (float t = 0; t < GetLength(n); t += 5) {
        float distance = SquaredLength(GetPos(n, t) - pos);
        if (distance >= nearestDistance) continue;
        nearest = t;
        nearestDistance = distance;
    }
    return nearest;
}

/// A row of boxes along the rail, a few metres each, in the rail's own scene.
void Rail::MakeCollition(std::string_view layer, bool trigger, float width) {
    Ref<SceneObject> root = SceneObject::Create("RailCollisions");
    GetSceneObject()->GetScene()->Take(root);
    collisions.push_back(root);
    for (float t = 0; t < baseInterp.Length();) {
        RailInterpPoint p = baseInterp.Evaluate(t);
        // Within a warp no box is laid; small steps of 0.1 find where it ends.
        if (p.warp && p.nextwarp) {
            t += 0.1f;
            continue;
        }
        // A box ends where the width changes.
        float step = 3;
        RailInterpPoint q = baseInterp.Evaluate(t + step);
        // Shortens the box by 0.1 at a time until the widths at both ends agree. The lower limit
        // of 0.5 makes sure that t moves on.
        while (std::abs(p.widthLeftSide - q.widthLeftSide) > 0.1f ||
               std::abs(p.widthRightSide - q.widthRightSide) > 0.1f) {
            step -= 0.1f;
            if (step < 0.5f) {
                step = 0.5f;
                break;
            }
            q = baseInterp.Evaluate(t + step);
        }
        t += step;

        Vector3 direction = Normalized(q.pos - p.pos);
        Vector3 leftward = Normalized(Cross(direction, Vector3::Up()));
        float half = width / 2;
        // A side width above 0 limits its own side only. With a width of 10, 2 on the right and 0
        // on the left, the box reaches 2 to the right and 5 to the left, so it is 7 wide and its
        // middle moves 1.5 leftward.
        float right = p.widthRightSide > 0 ? std::min(half, p.widthRightSide) : half;
        float left = p.widthLeftSide > 0 ? std::min(half, p.widthLeftSide) : half;
        Ref<SceneObject> object = SceneObject::Create("Collision", root->GetTransform());
        const Ref<Transform>& transform = object->GetTransform();
        transform->SetPose(p.pos, Quaternion::LookRotation(direction));
        Vector3 middle = (p.pos + q.pos) / 2 + leftward * ((left - right) / 2);
        Ref<BoxCollider> box = object->AddComponent<BoxCollider>();
        box->SetCenter(transform->WorldToLocal().Point(middle) + Vector3{0, 2.5f, 0});
        // With its middle raised by 2.5 and a height of 6, the box reaches from 0.5 below the rail
        // to 5.5 above. The extra metre of length lets neighbours overlap, so that bends leave no
        // gaps.
        box->SetSize({left + right, 6, Distance(p.pos, q.pos) + 1});
        box->SetTrigger(trigger);
    }
    int layerNumber = CachedLayerName(layer).Name();
    // Comes after the loop, because only boxes that exist by now can take on the layer.
    if (layerNumber >= 0) root->SetLayerRecursively(layerNumber);
}

/// Both tracks, without what trains jump over.
void Rail::DrawGizmos() {
    Zelk::GizmosDraw gizmos{Color::Hex(0xFFD23C)};
    constexpr float step = 2;
    gizmos.Begin();
    // Without a double track both ways lie on the same line, so one is enough.
    for (int n = 0; n < (IsDubleTruck ? 2 : 1); n++)
        for (float t = 0; t < GetLength(n); t += step)
            if (!IsWarp(n, t)) gizmos.DrawLine(GetPos(n, t), GetPos(n, std::min(t + step, GetLength(n))));
    gizmos.End();
}
