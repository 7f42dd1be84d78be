#include "zelk/input/cameras/OutsideEye.h"

#include <algorithm>
#include <utility>

#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "zelk/core/lookups/CachedLayerMask.h"

namespace Zelk {
namespace {

unsigned Solids() {
    static const CachedLayerMask layers{"Default", "Parts"};
    return layers.Mask();
}

/// Nothing is above that place, with some room around it.
bool HasSky(Vector3 place) {
    constexpr float room = 0.5f, sky = 200;
    return !Physics::CastAny(Solid::Sphere(place + Vector3::Up() * sky, room), -Vector3::Up(),
                             {.layers = Solids(), .length = sky});
}

/// For an eye, with some room around it.
bool IsFree(Vector3 from, Vector3 to) {
    constexpr float room = 0.4f;
    Vector3 way = to - from;
    float length = Length(way);
    // The ball leaves out what it touches already.
    return !Physics::RaycastAny({from, way}, {.layers = Solids(), .length = length + room}) &&
           !Physics::CastAny(Solid::Sphere(from, room), way, {.layers = Solids(), .length = length});
}

/// Straight, or else up, over what stands between, and down.
std::vector<Vector3> FindWay(Vector3 eye, Vector3 goal) {
    if (IsFree(eye, goal)) return {goal};
    for (float up : {0.f, 1.f, 2.f, 4.f, 8.f, 16.f, 32.f}) {
        Vector3 corner = eye + Vector3::Up() * up, above{goal.x, std::max(corner.y, goal.y), goal.z};
        if (IsFree(eye, corner) && IsFree(corner, above) && IsFree(above, goal)) return {corner, above, goal};
    }
    // Something else has put it below a roof.
    return {goal};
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

void OutsideEye::Put(Vector3 newPlace, Vector3 newToward) {
    place = chosen = newPlace;
    toward = newToward;
    way = {place};
}

void OutsideEye::Hold(Vector3 direction) {
    constexpr float same = 2e-3f;
    if (Distance(direction, toward) < same) return;
    toward = direction;
    // On its way round something, the eye goes on.
    Vector3 shown = way.empty() ? place : way.back();
    chosen = shown + toward * ((chosen.y - shown.y) / toward.y);
}

void OutsideEye::Go(const Function<Vector3(Vector3)>& moved, Vector3 newToward) {
    chosen = moved(chosen);
    toward = newToward;
    Vector3 next = moved(place);
    if (HasSky(next) && IsFree(place, next)) place = next;
    way.clear();
}

void OutsideEye::Update(float seconds) {
    if (seconds <= 0 || (!way.empty() && place == way.back())) return;
    if (way.empty()) way = FindWay(place, FindRoom());
    // Calmly, but no finger waits for what it holds.
    constexpr float perSecond = 6, startsWithin = 0.2f;
    float left = 0;
    Vector3 last = place;
    for (Vector3 corner : way) left += Distance(std::exchange(last, corner), corner);
    // As far in a second as it is from what it sees: from higher up, that is as calm.
    const float quickest = Far(place);
    speed = std::min({speed + quickest * seconds / startsWithin, quickest, left * perSecond});
    constexpr float least = 1e-3f;
    place = GoAlong(way, place, std::max(speed * seconds, least));
}

float OutsideEye::Far(Vector3 from) const {
    constexpr float least = 2;
    return std::max(from.y, least) / -toward.y;
}

bool OutsideEye::IsOpen(Vector3 there) const {
    if (!HasSky(there)) return false;
    // Right before a wall one sees nothing else. A post may be there.
    constexpr float enough = 4.8f;
    Vector3 aside = Normalized(Cross(Vector3::Up(), toward));
    int hidden = 0;
    for (float side : {-0.3f, 0.f, 0.3f})
        hidden += Physics::RaycastAny({there, toward + aside * side},
                                      {.layers = Solids(), .length = std::min(0.7f * Far(there), enough)});
    return hidden < 2;
}

Vector3 OutsideEye::FindRoom() const {
    constexpr float farthest = 300, finest = 0.02f;
    auto isOpen = [&](float back) { return IsOpen(chosen - toward * back); };
    if (isOpen(0)) return chosen;
    float inside = 0, back = 0.5f;
    while (!isOpen(back)) {
        if (back > farthest) return place;
        inside = std::exchange(back, back * 1.1f + 0.5f);
    }
    while (back - inside > finest) {
        float middle = (inside + back) / 2;
        (isOpen(middle) ? back : inside) = middle;
    }
    return chosen - toward * back;
}

}  // namespace Zelk
