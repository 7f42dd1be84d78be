#include "zelk/input/cameras/OutsideEye.h"

#include <algorithm>
#include <utility>

#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "zelk/core/lookups/CachedLayerMask.h"

namespace Zelk {
namespace {

constexpr float tolerance = 1e-3f;

unsigned Solids() {
    static const CachedLayerMask layers{"Default", "Parts"};
    return layers.Mask();
}

bool IsInside(Vector3 place) { return Physics::IsInside(place, Solids()); }

/// For an eye, with some room around it.
bool IsFree(Vector3 from, Vector3 to) {
    constexpr float room = 0.4f;
    Vector3 way = to - from;
    QueryOptions options{.layers = Solids(), .length = Length(way) + room};
    // The ball leaves out what it touches already.
    return !Physics::RaycastAny({from, way}, options) &&
           !Physics::CastAny(Solid::Sphere(from, room), way, options);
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
    return found;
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

Vector3 OutsideEye::Toward() const {
    // Along the ground, the way out of a hill would be endless.
    constexpr float flattest = -0.15f;
    Vector3 toward = rotation * held;
    return Normalized(Vector3{toward.x, std::min(toward.y, flattest), toward.z});
}

void OutsideEye::Put(Vector3 newPlace, float newDistance) {
    place = chosen = lastChosen = newPlace;
    distance = newDistance;
    held = Vector3::Forward();
    way.clear();
    // There it stays, whatever is right before it.
    if (!IsInside(place)) way = {place};
}

Vector3 OutsideEye::TakeHold(Vector3 direction, const Function<Vector3(Ray)>& find) {
    constexpr float same = 2e-3f;
    Vector3 seen = rotation.Inverse() * Normalized(direction), toPoint = heldPoint - chosen;
    bool isHeld = chosen != place && Distance(seen, held) < same &&
                  Length(Cross(toPoint, Toward())) < same * Length(toPoint);
    if (isHeld) return heldPoint;
    // On its way round something, the eye goes on.
    Vector3 aside = chosen - place;
    bool isOnWay = std::abs(Dot(aside, Toward())) < 0.99f * Length(aside);
    held = seen;
    if (!isOnWay) chosen = place + Toward() * (aside.y / Toward().y);
    return heldPoint = find({isOnWay ? chosen : place, direction});
}

void OutsideEye::Hold(Vector3 point, Vector3 direction) {
    heldPoint = point;
    held = rotation.Inverse() * Normalized(direction);
}

void OutsideEye::Go(Vector3 newPlace, Vector3 newChosen, Hand hand) {
    chosen = newChosen;
    way.clear();
    Vector3 toward = Toward() * Distance(place, newPlace);
    // Before a wall the eye slides nearer or farther, so that what a finger holds stays below it.
    for (float back : {0.f, 1.f, -1.f, 2.f, -2.f, 4.f, -4.f}) {
        if (back != 0 && hand == Hand::Stick) return;
        Vector3 there = newPlace - toward * back;
        if (IsFree(place, there)) {
            place = there;
            return;
        }
    }
}

bool OutsideEye::IsOpen(Vector3 there) const {
    constexpr float room = 0.5f;
    if (Physics::OverlapAny(Solid::Sphere(there, room), {.layers = Solids()}) || IsInside(there))
        return false;
    // Right before a wall one sees nothing else. A post may be there.
    constexpr float enough = 6;
    int hidden = 0;
    for (float side : {-0.3f, 0.f, 0.3f})
        hidden += Physics::RaycastAny({there, rotation * Vector3{side, 0, 1}},
                                      {.layers = Solids(), .length = std::min(0.7f * distance, enough)});
    return hidden < 2;
}

std::optional<float> OutsideEye::FindWayOut(Vector3 from, bool isAhead) const {
    constexpr float farthest = 300, finest = 0.02f;
    Vector3 toward = Toward();
    auto isOpen = [&](float back) { return IsOpen(from - toward * back); };
    auto isReached = [&](float back) { return isAhead || !FindWay(place, from - toward * back).empty(); };
    if (isOpen(0) && isReached(0)) return 0;
    std::optional<float> found;
    float before = 0;
    for (float far = 0.5f; far < (found ? 2 * *found : farthest);
         before = std::exchange(far, far * 1.1f + 0.5f))
        for (float back : {-far, far}) {
            if (back < -distance / 2) continue;
            // Rather where the eye can go straight.
            bool isStraight = IsFree(place, from - toward * back);
            if ((!isStraight && (found || back < 0)) || !isOpen(back)) continue;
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

Vector3 OutsideEye::FindRoom(Vector3 velocity, Hand hand) const {
    Vector3 toward = Toward();
    std::optional<float> back = FindWayOut(chosen, false);
    if (!back) return place;
    // Who zooms goes along that line already, and ends before the ground.
    constexpr float same = 0.1f;
    if (Length(Cross(velocity, toward)) < same * Length(velocity)) velocity = {};
    // In time, and not only at the wall. A stick goes on longer than a finger.
    const float latest = hand == Hand::Stick ? 1.6f : 0.3f;
    for (float seconds : {0.15f, 0.3f, 0.6f, 0.9f, 1.2f, 1.6f}) {
        if (velocity == Vector3() || seconds > latest) break;
        float later = FindWayOut(chosen + velocity * seconds, true).value_or(0);
        Vector3 there = chosen - toward * later;
        if (later > *back && IsFree(place, there) && IsOpen(there)) back = later;
    }
    return chosen - toward * *back;
}

void OutsideEye::Update(float seconds, Hand hand, bool keepsMiddle) {
    Vector3 moved = chosen - std::exchange(lastChosen, chosen);
    bool isStill = Length(moved) < tolerance, isThere = !way.empty() && place == way.back();
    if (seconds <= 0 || (isStill && isThere)) return;
    if (isStill && keepsMiddle) {
        held = Vector3::Forward();
        lastChosen = chosen = place + Toward() * ((chosen.y - place.y) / Toward().y);
    }
    if (!isStill || way.empty()) way = FindWay(place, FindRoom(isStill ? Vector3() : moved / seconds, hand));
    if (way.empty()) way = {place};
    if (isStill && keepsMiddle && way.size() > 1) return;
    place = Approach(seconds, hand);
    // What lies ahead counts only on the way.
    if (!isStill) way.clear();
}

Vector3 OutsideEye::Approach(float seconds, Hand hand) {
    float left = 0;
    Vector3 last = place;
    for (Vector3 corner : way) left += Distance(std::exchange(last, corner), corner);
    constexpr float perSecond = 6, startsWithin = 0.2f, quick = 5;
    // No finger waits for what it holds.
    const float quickest = distance * (hand == Hand::Stick ? 1.5f : way.size() > 1 ? quick : 2.5f);
    speed = std::min(speed + quickest * seconds / startsWithin, quickest);
    float step = std::max(std::min(left * (1 - std::exp(-perSecond * seconds)), speed * seconds), tolerance);
    speed = step / seconds;
    if (hand == Hand::Finger && way.size() == 1) {
        // First to where it is below the finger again. From there on, it stays so.
        Vector3 toward = Toward(), whole = way.front() - place;
        float along = Dot(whole, toward);
        Vector3 side = whole - toward * along;
        float share = std::min(quick * distance * seconds / std::max(Length(side), tolerance), 1.f);
        Vector3 next = place + side * share + toward * std::clamp(along, -step, step);
        if (IsFree(place, next)) return next;
    }
    // Through a porch or between two trees at once.
    constexpr float longest = 6;
    for (float more = 0; more < longest; more += 0.2f) {
        std::vector<Vector3> rest = way;
        Vector3 next = GoAlong(rest, place, step + more);
        if (IsInside(next)) continue;
        way = std::move(rest);
        return next;
    }
    // Out of something at once, but never into it.
    return IsInside(place) ? way.back() : place;
}

}  // namespace Zelk
