// How the map's camera stays out of houses, trees and hills.
#include "zelk/input/cameras/MapCameraState.h"

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/input/gamepad/InputMonitor.h"

namespace Zelk {
namespace {

QueryOptions Within(float length) {
    static const CachedLayerMask solid{"Default", "Parts"};
    return {.layers = solid.Mask(), .length = length};
}

/// For an eye, with some room around it.
bool IsFree(Vector3 from, Vector3 to) {
    constexpr float room = 0.4f;
    Vector3 way = to - from;
    float length = Length(way) + room;
    // The ball leaves out what it touches already.
    return !Physics::RaycastAny({from, way}, Within(length)) &&
           !Physics::CastAny(Solid::Sphere(from, room), way, Within(length));
}

/// Things are met from outside only: a wall between a place and what is seen from there is around the place.
bool IsInside(Vector3 place) {
    constexpr float farthest = 1000, edge = 1e-3f;
    constexpr Vector3 ways[]{
        {0, 1, 0}, {1, 0.2f, 0.3f}, {-0.3f, 0.2f, 1}, {-1, 0.2f, -0.3f}, {0.3f, 0.2f, -1}};
    // Not all of them are closed everywhere.
    constexpr int enough = 2;
    int walls = 0;
    for (Vector3 way : ways) {
        std::optional<CastHit> seen = Physics::Raycast({place, way}, Within(farthest));
        float length = seen ? seen->distance - edge : farthest;
        walls += Physics::RaycastAny({place + Normalized(way) * length, -way}, Within(length));
        if (walls == enough) return true;
    }
    return false;
}

/// The shortest way there, around a corner or two of what stands between. Empty when there is none.
std::vector<Vector3> FindWay(Vector3 eye, Vector3 goal) {
    if (IsFree(eye, goal)) return {goal};
    constexpr Vector3 ways[]{{0, 1, 0}, {1, 0, 0},  {-1, 0, 0}, {0, 0, 1}, {0, 0, -1},
                             {1, 1, 0}, {-1, 1, 0}, {0, 1, 1},  {0, 1, -1}};
    std::vector<Vector3> found;
    float shortest = std::numeric_limits<float>::infinity();
    for (Vector3 way : ways)
        for (float far : {2.f, 4.f, 8.f, 16.f}) {
            Vector3 corner = eye + way * far, above{goal.x, std::max(corner.y, goal.y), goal.z};
            float there = Distance(eye, corner);
            if (there + Distance(corner, goal) >= shortest) continue;
            if (!IsFree(eye, corner)) break;
            for (Vector3 next : {goal, above}) {
                float whole = there + Distance(corner, next) + Distance(next, goal);
                if (whole >= shortest || !IsFree(corner, next) || !IsFree(next, goal)) continue;
                shortest = whole;
                found = {corner, next, goal};
            }
        }
    if (!found.empty()) return found;
    // From below eaves, first away from them.
    for (Vector3 way : ways)
        for (float far : {1.f, 3.f})
            for (float over : {3.f, 10.f}) {
                Vector3 corner = eye + way * far;
                float height = std::max(corner.y, goal.y) + over;
                Vector3 up{corner.x, height, corner.z}, above{goal.x, height, goal.z};
                if (IsFree(eye, corner) && IsFree(corner, up) && IsFree(up, above) && IsFree(above, goal))
                    return {corner, up, above, goal};
            }
    return {};
}

/// Answers where the eye is after that step. The corners behind it go.
Vector3 GoAlong(std::vector<Vector3>& way, Vector3 eye, float step) {
    while (way.size() > 1 && Distance(eye, way.front()) <= step) {
        step -= Distance(eye, way.front());
        eye = way.front();
        way.erase(way.begin());
    }
    float length = Distance(eye, way.front());
    return length > step ? Mix(eye, way.front(), step / length) : way.front();
}

}  // namespace

Vector3 MapCameraState::TakeHold(Ray ray, const Function<Vector3(Ray)>& find) {
    const Ref<Transform>& place = Camera()->GetTransform();
    Vector3 direction = place->Rotation().Inverse() * Normalized(ray.direction);
    Vector3 way = heldPoint - (place->Position() + aside);
    constexpr float same = 2e-3f;
    bool isHeld = aside != Vector3() && Distance(direction, held) < same &&
                  Length(Cross(way, Toward())) < same * Length(way);
    if (isHeld) return heldPoint;
    // On its way round something, the camera goes on.
    bool isOnWay = std::abs(Dot(aside, Toward())) < 0.99f * Length(aside);
    held = direction;
    if (isOnWay)
        ray.origin += aside;
    else
        aside = Toward() * (aside.y / Toward().y);
    return heldPoint = find(ray);
}

Vector3 MapCameraState::TakeMiddle() {
    return TakeHold(Parent()->GetWorldRay(), [this](Ray) { return UpdateLookAtCenterPos(); });
}

Vector3 MapCameraState::Toward() const {
    // Along the ground, the way out of a hill would be endless.
    constexpr float flattest = -0.15f;
    Vector3 toward = Camera()->GetTransform()->Rotation() * held;
    return Normalized(Vector3{toward.x, std::min(toward.y, flattest), toward.z});
}

void MapCameraState::Go(Vector3 position) {
    const Ref<Transform>& place = Camera()->GetTransform();
    Vector3 before = place->Position();
    Vector3 next = before, toward = Toward() * Distance(before, position);
    // Before a wall the camera slides nearer or farther, so that what a finger holds stays below it.
    for (float back : {0.f, 1.f, -1.f, 2.f, -2.f, 4.f, -4.f}) {
        if (back != 0 && InputMonitor::Instance()->IsGamePadMode()) break;
        Vector3 there = position - toward * back;
        if (back < 0 && Distance(there, heldPoint) < nearness / 2) continue;
        if (!IsFree(before, there) || IsInside(there)) continue;
        next = there;
        break;
    }
    aside += position - next;
    shown += next - before;
    isSettled = false;
    wayThere.clear();
    place->SetPosition(next);
}

void MapCameraState::StayHere() {
    Ray view = Parent()->GetWorldRay();
    aside = {};
    held = Vector3::Forward();
    shown = lastChosen = view.origin;
    nearness = Distance(view.origin, Parent()->FindPointInView().value_or(GroundInView()));
    wayThere.clear();
    isSettled = !IsInside(view.origin);
}

bool MapCameraState::IsOpen(Vector3 eye) const {
    constexpr float room = 0.5f;
    if (Physics::OverlapAny(Solid::Sphere(eye, room), Within(room)) || IsInside(eye)) return false;
    // Right before a wall one sees nothing else. A post may be there.
    constexpr float enough = 6;
    const Transform& place = *Camera()->GetTransform();
    int hidden = 0;
    for (float side : {-0.3f, 0.f, 0.3f})
        hidden += Physics::RaycastAny({eye, place.Forward() + place.Right() * side},
                                      Within(std::min(0.7f * nearness, enough)));
    return hidden < 2;
}

std::optional<float> MapCameraState::FindWayOut(Vector3 chosen, Way way) const {
    constexpr float farthest = 300, finest = 0.02f;
    Vector3 eye = Camera()->GetTransform()->Position(), toward = Toward();
    auto isOpen = [&](float back) { return IsOpen(chosen - toward * back); };
    const bool isStraightOnly = way == Way::Straight;
    auto isReached = [&](float back) {
        return way == Way::Unknown || !FindWay(eye, chosen - toward * back).empty();
    };
    if (!isStraightOnly && isOpen(0) && isReached(0)) return 0;
    std::optional<float> found;
    float before = 0;
    for (float far = 0.5f; far < (found ? 2 * *found : farthest);
         before = std::exchange(far, far * 1.1f + 0.5f))
        for (float back : {-far, far}) {
            if (back < -nearness / 2) continue;
            // Rather where the camera can go straight.
            bool isStraight = IsFree(eye, chosen - toward * back);
            if ((!isStraight && (isStraightOnly || found || back < 0)) || !isOpen(back)) continue;
            // Not into a room without a door.
            if (!isStraight && !isReached(back)) continue;
            float inside = std::copysign(before, back);
            while (std::abs(back - inside) > finest) {
                float middle = (inside + back) / 2;
                (isOpen(middle) && (isStraight || isReached(middle)) ? back : inside) = middle;
            }
            found = back;
            if (isStraight) return found;
        }
    return found;
}

void MapCameraState::StayOutside() {
    const Ref<Transform>& place = Camera()->GetTransform();
    constexpr float tolerance = 1e-3f;
    if (Distance(place->Position(), shown) > tolerance) StayHere();
    Vector3 eye = place->Position(), chosen = eye + aside;
    Vector3 way = chosen - std::exchange(lastChosen, chosen);
    bool isStill = Length(way) < tolerance;
    float dt = Time::UnscaledDelta();
    if (dt <= 0 || (isStill && isSettled)) return;

    bool hasCentre = centerPosResetCountdown > 0;
    bool keepsMiddle = isStill && !hasCentre && InputMonitor::Instance()->IsGamePadMode();
    if (keepsMiddle) {
        // There is the player's pin. It stays where it is when he lets go of the stick.
        held = Vector3::Forward();
        aside = Toward() * (aside.y / Toward().y);
        lastChosen = chosen = eye + aside;
    }
    if (!isStill || wayThere.empty())
        wayThere = FindWay(eye, FindRoom(chosen, isStill ? Vector3() : way / dt));
    if (wayThere.empty()) {
        // Such as into a porch.
        std::optional<float> back = FindWayOut(chosen, Way::Straight);
        wayThere = {back ? chosen - Toward() * *back : eye};
    }
    if (keepsMiddle && wayThere.size() > 1) return;
    Vector3 next = Approach();
    isSettled = isStill && next == wayThere.back();
    // What lies ahead counts only on the way.
    if (!isStill || next == wayThere.back()) wayThere.clear();
    aside = chosen - next;
    place->SetPosition(shown = next);
}

Vector3 MapCameraState::FindRoom(Vector3 chosen, Vector3 velocity) const {
    Vector3 eye = Camera()->GetTransform()->Position(), toward = Toward();
    std::optional<float> back = FindWayOut(chosen);
    if (!back) return eye;
    // Who zooms goes along that line already, and ends before the ground.
    constexpr float same = 0.1f;
    if (Length(Cross(velocity, toward)) < same * Length(velocity)) velocity = {};
    // In time, and not only at the wall. A stick goes on longer than a finger.
    const float latest = InputMonitor::Instance()->IsGamePadMode() ? 1.6f : 0.3f;
    for (float seconds : {0.15f, 0.3f, 0.6f, 0.9f, 1.2f, 1.6f}) {
        if (velocity == Vector3() || seconds > latest) break;
        float later = FindWayOut(chosen + velocity * seconds, Way::Unknown).value_or(0);
        Vector3 there = chosen - toward * later;
        if (later > *back && IsFree(eye, there) && IsOpen(there)) back = later;
    }
    return chosen - toward * *back;
}

Vector3 MapCameraState::Approach() {
    Vector3 eye = Camera()->GetTransform()->Position();
    float near = std::max(nearness, 3.f), dt = Time::UnscaledDelta();
    float left = 0;
    Vector3 last = eye;
    for (Vector3 corner : wayThere) left += Distance(std::exchange(last, corner), corner);
    constexpr float perSecond = 6, startsWithin = 0.2f, least = 1e-3f, quick = 5;
    bool isHeld = !InputMonitor::Instance()->IsGamePadMode();
    // No finger waits for what it holds.
    const float quickest = !isHeld ? 1.5f : wayThere.size() > 1 ? quick : 2.5f;
    speed = std::min(speed + quickest * near * dt / startsWithin, quickest * near);
    float step = std::max(std::min(left * (1 - std::exp(-perSecond * dt)), speed * dt), least);
    speed = step / dt;
    if (isHeld && wayThere.size() == 1) {
        // First to where it is below the finger again. From there on, it stays so.
        Vector3 toward = Toward(), way = wayThere.front() - eye;
        float along = Dot(way, toward);
        Vector3 side = way - toward * along;
        float share = std::min(quick * near * dt / std::max(Length(side), least), 1.f);
        Vector3 next = eye + side * share + toward * std::clamp(along, -step, step);
        if (IsFree(eye, next) && !IsInside(next)) return next;
    }
    // Through a porch or between two trees at once.
    constexpr float longest = 6;
    for (float more = 0; more < longest; more += 0.2f) {
        std::vector<Vector3> rest = wayThere;
        Vector3 next = GoAlong(rest, eye, step + more);
        if (IsInside(next)) continue;
        wayThere = std::move(rest);
        return next;
    }
    // Out of something at once, but never into it.
    return IsInside(eye) ? wayThere.back() : eye;
}

}  // namespace Zelk
