#include "zelk/input/cameras/CollisionChecker.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

constexpr float radius = 0.35f;
/// What he bumps his head against stays before the eyes: a camera sees nothing that is nearer than this.
constexpr float headroom = 0.15f;

unsigned Ground() {
    static const CachedLayerMask mask{"Default", "Train", "Parts"};
    return mask.Mask();
}
/// What keeps the walker away from the trains, and what is so near to them that nothing may stand there.
const CachedLayerName& Rails() {
    static const CachedLayerName name("RailCollider2");
    return name;
}
unsigned NearRails() {
    static const CachedLayerMask mask{"RailColliderNear"};
    return mask.Mask();
}

std::optional<Vector3> FindGround(Vector3 from, float length) {
    auto hit = Physics::Raycast({from, -Vector3::Up()}, {.layers = Ground(), .length = length});
    return hit ? std::optional(hit->point) : std::nullopt;
}

bool HasRails(Vector3 place) {
    constexpr float reach = 4, width = 0.5f;
    Vector3 up = Vector3::Up() * reach;
    return Physics::OverlapAny(Solid::Capsule(place - up, place + up, width), {.layers = Rails().Mask()});
}

/// From the front.
int CountSurfaces(Ray ray, float length) {
    int count = 0;
    while (auto hit = Physics::Raycast(ray, {.layers = Ground(), .length = length})) {
        constexpr float beyond = 1e-3f;
        ray.origin = ray.At(hit->distance + beyond);
        length -= hit->distance + beyond;
        count++;
    }
    return count;
}

Vector3 Flat(Vector3 v) { return Normalized(Vector3{v.x, 0, v.z}); }

/// A little thinner than what walks, so that it does not touch what has stopped that.
Solid BodyAt(Vector3 feet, float height) {
    constexpr float thinner = 0.02f;
    Vector3 up = Vector3::Up();
    return Solid::Capsule(feet + up * radius, feet + up * std::max(height - radius, radius),
                          radius - thinner);
}

}  // namespace

const Type<CollisionChecker> CollisionChecker::type{
    "Zelk::CollisionChecker", CameraExtension::type, {}, {.onePerObject = true}};

void CollisionChecker::Init(float height, bool isFloating) {
    floating = isFloating;
    eyeHeight = height;
    static const CachedLayerName player("Player");
    if (!floating && player.Name() >= 0) GetSceneObject()->SetLayer(player.Name());
    controller = RequireComponent<CharacterController>(this);
    controller->SetRadius(radius);
    controller->SetHeight(height + headroom);
    controller->SetCenter({0, (headroom - height) / 2, 0});
    // A stair of the toy world.
    constexpr float highestStep = 0.45f;
    controller->SetStepHeight(highestStep);
}

// Where it stands.

Vector3 CollisionChecker::FootPoint() const { return GetTransform()->Position() - Vector3::Up() * eyeHeight; }

void CollisionChecker::SetFootPoint(Vector3 point) {
    GetTransform()->SetPosition(point + Vector3::Up() * eyeHeight);
    eyesBehind = 0;
}

bool CollisionChecker::IsGround() const {
    return FindGround(FootPoint() + Vector3::Up() * 0.5f, 0.6f).has_value();
}

bool CollisionChecker::IsGrounded() const { return controller->IsGrounded(); }

void CollisionChecker::Land() {
    if (auto ground = FindGround(FootPoint() + Vector3::Up() * 0.5f, 1000)) SetFootPoint(*ground);
}

// How it moves.

void CollisionChecker::Move(Vector3 motion) {
    if (warping) return;
    // Who already stands beside the rails when the walk begins is not pushed away from them.
    unsigned rails = Rails().Mask();
    bool isBeside =
        !floating && Physics::OverlapAny(BodyAt(FootPoint(), controller->Height()), {.layers = rails});
    controller->SetPassedLayers(floating ? ~0u : isBeside ? rails : 0);

    bool wasGrounded = IsGrounded();
    Vector3 before = GetTransform()->Position();
    touched = nullptr;
    controller->Move(motion);
    Vector3 moved = GetTransform()->Position() - before;
    if (wasGrounded && IsGrounded()) {
        constexpr float most = 0.5f;
        eyesBehind = std::clamp(eyesBehind - moved.y, -most, most);
    }
    if (isBeside) touched = FindRails();
    if (!touched) return;
    Vector3 across = WayAcross(*touched->GetTransform());
    if (isBeside) GetTransform()->SetPosition(before + moved - across * std::max(Dot(moved, across), 0.f));
    // Beside them one can also walk along.
    constexpr float least = 0.3f;
    if (Dot(across, Flat(motion)) > least) Cross(across);
}

void CollisionChecker::OnControllerHit(const Ref<Component>& collider) {
    if (collider->GetSceneObject()->Layer() == Rails().Name()) touched = collider;
}

Ref<Component> CollisionChecker::FindRails() const {
    Ref<Collider> nearest;
    Physics::OverlapAll(BodyAt(FootPoint(), controller->Height()), {&nearest, 1},
                        {.layers = NearRails(), .hitsTriggers = true});
    return nearest;
}

Vector3 CollisionChecker::WayAcross(const Transform& rails) const {
    Vector3 across = Flat(rails.Right());
    return Dot(across, rails.Position() - FootPoint()) < 0 ? -across : across;
}

void CollisionChecker::Cross(Vector3 way) {
    std::optional<Vector3> place = FindPlaceBeyond(way);
    if (!place) return;

    constexpr float drop = 1.5f;
    *place += Vector3::Up() * drop;
    constexpr double pause = 1;
    if (prevTime >= 0 && Time::UnscaledNow() - prevTime <= pause) return SetFootPoint(*place);
    prevTime = Time::UnscaledNow();
    // Whoever reaches for a key or a stick meanwhile means it.
    SceneTransitionManager::Instance()->Execute("Warp")->LetTouchesThrough();
    warping = true;
    StartTaskEndingWith(this, [this, to = *place] { return Warp(to); });
}

Task<> CollisionChecker::Warp(Vector3 place) {
    co_await WaitFrames(2);  // The old picture is there to cover it.
    SetFootPoint(place);
    warping = false;
}

std::optional<Vector3> CollisionChecker::FindPlaceBeyond(Vector3 way) const {
    constexpr float step = 0.25f, sky = 1000, reach = 4, detour = 12, gap = 20;
    float farthest = 750, edge = 0;
    std::optional<Vector3> onTop;
    // A world ends where there is nothing for a while.
    for (float gone = 2 * step; gone < std::min(farthest, edge + gap); gone += step) {
        Vector3 place = FootPoint() + way * gone;
        bool hasRails = HasRails(place);
        std::optional<Vector3> top;
        if (!hasRails) top = FindGround(place + Vector3::Up() * sky, 10 * sky);
        if (hasRails || top) edge = gone;
        if (!top) continue;
        std::optional<Vector3> ground = FindGround(place + Vector3::Up() * reach, 2 * reach);
        if (ground && IsFree(*ground)) return ground;
        // What stands there is gone round, unless it is a hill. What lies far below is beside the world.
        if (!onTop && !HasRails(*top) && top->y > FootPoint().y - reach) {
            onTop = top;
            farthest = gone + detour;
        }
    }
    return onTop;
}

bool CollisionChecker::IsFree(Vector3 place) const {
    constexpr float sky = 1000, lowest = 0.1f;
    Vector3 feet = place + Vector3::Up() * lowest;
    if (HasRails(place) || Physics::OverlapAny(BodyAt(feet, controller->Height()), {.layers = Ground()}))
        return false;
    // Below a roof there is as much to come out of as to go into, but not inside of a house.
    return CountSurfaces({feet + Vector3::Up() * sky, -Vector3::Up()}, sky) ==
           CountSurfaces({feet, Vector3::Up()}, sky);
}

void CollisionChecker::AfterStage(const VirtualCamera& /*camera*/, CameraStage stage, CameraState& state,
                                  float dt) {
    if (stage != CameraStage::Aim) return;
    constexpr float seconds = 0.25f;
    eyesBehind -= Damped(eyesBehind, seconds, dt);
    state.positionCorrection.y += eyesBehind;
}

}  // namespace Zelk
