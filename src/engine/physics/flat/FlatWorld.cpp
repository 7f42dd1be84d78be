/*
 * Keeps a Box2D world in step with the scene. Components enter and leave through Add and Remove; a
 * step brings moved objects into Box2D, renews the colliders and joints that need it, lets Box2D
 * run and writes the poses back. A collider hangs on the nearest Rigidbody2D, on its own object or
 * above, that has a Box2D body, or else on the static ground body. Transform versions tell a move
 * from outside apart from one the step made itself. Fixtures and joints carry a pointer to their
 * component, which the contact filter and the destruction callbacks follow.
 */
#include "engine/physics/flat/FlatWorld.h"

#include <box2d/b2_circle_shape.h>
#include <box2d/b2_fixture.h>
#include <box2d/b2_joint.h>
#include <box2d/b2_polygon_shape.h>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/physics/flat/Collider2D.h"
#include "engine/physics/flat/Joint2D.h"
#include "engine/physics/flat/Physics2D.h"
#include "engine/physics/flat/Rigidbody2D.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

/// Things farther away are left alone, until they come back. Also false for what is no number.
bool IsInWorld(Vector2 point) { return std::abs(point.x) < 1e5f && std::abs(point.y) < 1e5f; }

/// Counter-clockwise, in radians: where the object's x axis points.
float AngleOf(const Transform& transform) {
    // Only the part of the axis within the plane counts: an axis that points along y gives a
    // quarter turn, pi / 2.
    Vector3 right = transform.LocalToWorld().Direction(Vector3::Right());
    return std::atan2(right.y, right.x);
}

/// Box2D takes no outline that is thinner than its own tolerance.
bool IsThick(std::span<const b2Vec2> corners) {
    for (std::size_t i = 0; i < corners.size(); i++) {
        b2Vec2 start = corners[i], edge = corners[(i + 1) % corners.size()] - start;
        float length = edge.Length(), width = 0;
        // The cross product over the length is a corner's distance from the line through this
        // edge; the farthest corner gives the width. A box of 2 by 0.001 has a long edge of width
        // 0.001 and fails. An edge without length fails by its length below.
        for (b2Vec2 corner : corners)
            width = std::max(width, std::abs(b2Cross(edge, corner - start)) / length);
        if (!(length > b2_linearSlop && width > b2_linearSlop)) return false;
    }
    // An empty outline skips the loop and is turned down here.
    return corners.size() >= 3 && corners.size() <= b2_maxPolygonVertices;
}

/// Box2D would work it out in floats, and end the program when small things lie far from the middle of their
/// body.
void SetMass(b2Body& body) {
    // The density is 1, so area and mass are the same number. Everything is summed about the
    // origin of the body, not its center of mass, as b2MassData wants it.
    double area = 0, x = 0, y = 0, inertia = 0;
    for (const b2Fixture* fixture = body.GetFixtureList(); fixture; fixture = fixture->GetNext()) {
        if (fixture->GetType() == b2Shape::e_circle) {
            auto& circle = static_cast<const b2CircleShape&>(*fixture->GetShape());
            double part = pi * double(circle.m_radius) * circle.m_radius;
            area += part;
            x += part * circle.m_p.x;
            y += part * circle.m_p.y;
            // The circle's own inertia, plus its mass times the squared distance of its center
            // from the origin.
            inertia += part * (double(circle.m_radius) * circle.m_radius / 2 + circle.m_p.LengthSquared());
            continue;
        }
        auto& polygon = static_cast<const b2PolygonShape&>(*fixture->GetShape());
        for (int i = 0; i < polygon.m_count; i++) {
            b2Vec2 a = polygon.m_vertices[i], b = polygon.m_vertices[(i + 1) % polygon.m_count];
            // Signed area of the triangle between the origin and this edge. Where the origin lies
            // outside, the near edges subtract what the far ones add too much: for the unit square
            // from (1, 0) to (2, 1) the parts are 0, 1, 0.5 and -0.5, in all 1.
            double part = (double(a.x) * b.y - double(a.y) * b.x) / 2;
            area += part;
            x += part * (double(a.x) + b.x) / 3;
            y += part * (double(a.y) + b.y) / 3;
            inertia += part *
                       (double(a.x) * a.x + double(a.x) * b.x + double(b.x) * b.x + double(a.y) * a.y +
                        double(a.y) * b.y + double(b.y) * b.y) /
                       6;
        }
    }
    // A body without any area still needs a mass to move, so it gets 1 at its origin.
    b2MassData mass{1, {0, 0}, 1};
    if (area > 0) mass = {float(area), {float(x / area), float(y / area)}, float(inertia)};
    // Box2D subtracts this amount to get the inertia about the center of mass, and insists that
    // something is left. With mass 1 at distance 100 it is 10000, so the inertia is raised to at
    // least about 10000.1.
    float around = mass.mass * b2Dot(mass.center, mass.center);
    mass.I = std::max(mass.I, around * 1.00001f + 1e-9f);
    body.SetMassData(&mass);
}

const FrameStep step(FrameMoment::FixedStep, -1, [] { FlatWorld::Get().Step(); });

}  // namespace

b2Vec2 ToBox2D(Vector2 v, const char* function) {
    constexpr float most = 1e6f;
    // Written as a negation because comparisons with NaN are false, so NaN throws as well.
    if (!(std::abs(v.x) <= most && std::abs(v.y) <= most))
        throw ArgumentOutOfRangeError(std::string(function) + ": " + std::to_string(v.x) + ", " +
                                      std::to_string(v.y));
    return ToBox2D(v);
}

Vector2 Physics2D::Gravity() { return FromBox2D(FlatWorld::Get().world.GetGravity()); }

void Physics2D::SetGravity(Vector2 gravity) {
    b2World& world = FlatWorld::Get().world;
    world.SetGravity(ToBox2D(gravity, "Physics2D.SetGravity"));
    // Sleeping bodies are not moved by gravity, and would stay put under the new one.
    for (b2Body* body = world.GetBodyList(); body; body = body->GetNext()) body->SetAwake(true);
}

FlatWorld& FlatWorld::Get() {
    static FlatWorld world;
    return world;
}

FlatWorld::FlatWorld() {
    world.SetContactFilter(this);
    world.SetDestructionListener(this);
    // A body definition is static unless told otherwise, so the ground never moves.
    b2BodyDef still;
    ground = world.CreateBody(&still);
}

void FlatWorld::Add(Rigidbody2D& body) {
    b2BodyDef definition;
    definition.type = b2_dynamicBody;
    body.body = world.CreateBody(&definition);
    SetMass(*body.body);
    // Any version but the present one, so that Follow does not return early and the new body gets
    // its pose.
    body.transformVersion = body.GetTransform()->Version() - 1;
    Follow(body);
    bodies.push_back(&body);
    // Colliders at or below this object may hang on the ground or on a body farther up; once
    // marked, they look for their owner again in the next step.
    body.GetSceneObject()->ForEachComponentInChildren<Collider2D>(
        [](Collider2D& each) { each.MarkChanged(); });
}

void FlatWorld::Remove(Rigidbody2D& body) {
    std::erase(bodies, &body);
    // Its colliders and joints hear of it, and look for another body.
    world.DestroyBody(std::exchange(body.body, nullptr));
}

void FlatWorld::Add(Collider2D& collider) {
    collider.isStale = true;
    colliders.push_back(&collider);
}

void FlatWorld::Remove(Collider2D& collider) {
    std::erase(colliders, &collider);
    Detach(collider);
}

void FlatWorld::Add(Joint2D& joint) { joints.push_back(&joint); }

void FlatWorld::Remove(Joint2D& joint) {
    std::erase(joints, &joint);
    Forget(joint);
}

void FlatWorld::Forget(Joint2D& joint) {
    // Box2D does not report a joint that is destroyed by hand, so the pointer is cleared here.
    if (joint.joint) world.DestroyJoint(std::exchange(joint.joint, nullptr));
}

void FlatWorld::Step() {
    if (bodies.empty()) return;
    // The order matters: colliders are placed relative to their bodies, so the bodies come first,
    // and a spring is tuned to the masses that the colliders give, so the joints come last.
    for (Rigidbody2D* body : bodies) Follow(*body);
    for (Collider2D* collider : colliders) Update(*collider);
    for (Joint2D* joint : joints) Update(*joint);
    // 8 rounds of solving for velocities and 3 for positions.
    world.Step(Time::FixedStep(), 8, 3);
    for (Rigidbody2D* body : bodies) MoveTransform(*body);
}

/// Somebody may have put the object elsewhere.
void FlatWorld::Follow(Rigidbody2D& body) {
    const Transform& transform = *body.GetTransform();
    if (transform.Version() == body.transformVersion) return;
    body.transformVersion = transform.Version();
    Vector2 position = transform.Position().Xy();
    float angle = AngleOf(transform);
    bool isInWorld = IsInWorld(position) && std::isfinite(angle);
    // Outside the world the body keeps its last good pose and is only switched off, until a later
    // change of the transform brings it back.
    if (isInWorld) body.body->SetTransform(ToBox2D(position), angle);
    body.body->SetEnabled(isInWorld);
    body.body->SetAwake(true);
}

void FlatWorld::MoveTransform(Rigidbody2D& body) {
    if (!body.body->IsAwake() || !body.body->IsEnabled()) return;
    Transform& transform = *body.GetTransform();
    Vector2 position = FromBox2D(body.body->GetPosition());
    // The transform keeps its last pose within the world, and Follow enables the body again when
    // the object is moved back.
    if (!IsInWorld(position)) return body.body->SetEnabled(false);
    // Whatever else it is turned by stays.
    float turn = Degrees(body.body->GetAngle() - AngleOf(transform));
    transform.SetPose({position.x, position.y, transform.Position().z},
                      Normalized(Quaternion::AngleAxis(turn, Vector3::Forward()) * transform.Rotation()));
    // Taken after writing, or the next Follow would mistake this for a move from outside and wake
    // the body each step.
    body.transformVersion = transform.Version();
}

void FlatWorld::Update(Collider2D& collider) {
    const Transform& transform = *collider.GetTransform();
    if (!collider.isStale && collider.transformVersion == transform.Version()) return;
    collider.transformVersion = transform.Version();
    Rigidbody2D* owner = nullptr;
    for (const Transform* each = &transform; each && !owner; each = each->Parent().Get()) {
        owner = each->GetSceneObject()->TryGetComponent<Rigidbody2D>().Get();
        // A Rigidbody2D that has no Box2D body at the moment is passed over, and the search goes
        // on above it.
        if (owner && !owner->body) owner = nullptr;
    }
    const b2Body& body = owner ? *owner->body : *ground;
    bool hasMoved = false;
    for (int i = 0; i < 3; i++) {
        // The points (0, 0), (1, 0) and (0, 1) of the collider, seen from the body, hold its whole
        // flat placement, with scale and skew.
        Vector3 point{i == 1 ? 1.f : 0.f, i == 2 ? 1.f : 0.f, 0};
        Vector2 place = FromBox2D(body.GetLocalPoint(ToBox2D(transform.LocalToWorld().Point(point).Xy())));
        // The tolerance grows with the distance, as rounding does: 0.0101 at 100 from the body.
        // The stored place is replaced only when it is exceeded, so slow shifts add up until they
        // count.
        if (Distance(place, collider.place[i]) < 0.0001f * (1 + Length(place))) continue;
        collider.place[i] = place;
        hasMoved = true;
    }
    // Mostly it has only moved along with its body.
    if (collider.isStale || hasMoved) Attach(collider, owner);
}

void FlatWorld::Attach(Collider2D& collider, Rigidbody2D* owner) {
    Detach(collider);
    collider.isStale = false;
    Vector2 origin = collider.place[0], right = collider.place[1] - origin, up = collider.place[2] - origin;
    b2Body& body = owner ? *owner->body : *ground;
    auto add = [&](const b2Shape& shape) {
        b2FixtureDef definition;
        definition.shape = &shape;
        definition.friction = 0.4f;
        definition.restitution = 0.1f;
        definition.userData.pointer = reinterpret_cast<std::uintptr_t>(&collider);
        collider.fixtures.push_back(body.CreateFixture(&definition));
    };
    for (const Collider2D::Piece& piece : collider.MakePieces()) {
        std::vector<b2Vec2> corners;
        bool isInWorld = true;
        for (Vector2 corner : piece.corners) {
            // With origin (3, 0), right (2, 0) and up (0, 1), the corner (0.5, 0.5) lands at (4,
            // 0.5).
            Vector2 place = origin + right * corner.x + up * corner.y;
            isInWorld &= IsInWorld(place);
            corners.push_back(ToBox2D(place));
        }
        // Only this piece is left out; the others still become fixtures.
        if (!isInWorld) continue;
        if (corners.size() == 1) {
            b2CircleShape circle;
            circle.m_p = corners[0];
            circle.m_radius = piece.radius * std::max(Length(right), Length(up));
            if (circle.m_radius > b2_linearSlop && circle.m_radius < 1e5f) add(circle);
        } else if (IsThick(corners)) {
            b2PolygonShape polygon;
            // Set puts the corners in counter-clockwise order itself, so mirrored outlines work,
            // and SetMass relies on that order for positive areas.
            polygon.Set(corners.data(), int(corners.size()));
            add(polygon);
        }
    }
    // The fixtures have the default density of 0, so the mass has to come from here.
    if (owner) SetMass(body);
}

void FlatWorld::Detach(Collider2D& collider) {
    // The list is emptied first, since Box2D reports no fixture that is destroyed by hand.
    for (b2Fixture* fixture : std::exchange(collider.fixtures, {})) {
        b2Body* body = fixture->GetBody();
        body->DestroyFixture(fixture);
        if (body != ground) SetMass(*body);
    }
}

void FlatWorld::Update(Joint2D& joint) {
    if (joint.joint) return;
    Ref<Rigidbody2D> own = joint.GetSceneObject()->TryGetComponent<Rigidbody2D>();
    if (!own || !own->body) return;
    b2Body* other = ground;
    // One that has been destroyed leaves the joint loose, and does not tie it to the world.
    if (joint.connectedBody.Id() != 0) other = joint.connectedBody ? joint.connectedBody->body : nullptr;
    // Box2D cannot join a body to itself. A joint that is not made here is tried again with each
    // step.
    if (!other || other == own->body) return;
    joint.joint = joint.MakeJoint(*own->body, *other);
    if (joint.joint) joint.joint->GetUserData().pointer = reinterpret_cast<std::uintptr_t>(&joint);
}

bool FlatWorld::ShouldCollide(b2Fixture* a, b2Fixture* b) {
    auto colliderOf = [](b2Fixture* fixture) {
        // Attach sets this pointer on each fixture it makes, so it is never null here.
        return reinterpret_cast<Collider2D*>(fixture->GetUserData().pointer);
    };
    return !colliderOf(a)->Ignores(*colliderOf(b));
}

// Called when Box2D destroys a joint along with one of its bodies. With the pointer cleared,
// Update makes a new joint once both bodies are there again.
void FlatWorld::SayGoodbye(b2Joint* joint) {
    reinterpret_cast<Joint2D*>(joint->GetUserData().pointer)->joint = nullptr;
}

void FlatWorld::SayGoodbye(b2Fixture* fixture) {
    Collider2D& collider = *reinterpret_cast<Collider2D*>(fixture->GetUserData().pointer);
    std::erase(collider.fixtures, fixture);
    // The body under the fixture is going away, so the next step has to find another owner.
    collider.isStale = true;
}

}  // namespace Engine
