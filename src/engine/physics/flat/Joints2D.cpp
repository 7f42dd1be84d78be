/*
 * Turns the numbers of distance, spring, fixed and relative joints into Box2D joints. Configure
 * first fills in what is automatic from where the objects stand; in a later step the world calls
 * MakeJoint, which puts the numbers into a Box2D definition and passes it to Make to be checked
 * and created. The setters here go through MarkChanged, so on an enabled joint a change runs
 * through both again.
 */
#include "engine/physics/flat/Joints2D.h"

#include <box2d/b2_distance_joint.h>
#include <box2d/b2_motor_joint.h>
#include <box2d/b2_weld_joint.h>

#include <limits>

#include "engine/physics/flat/FlatWorld.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace {

/// Null when a number in it is none.
template <class Definition>
b2Joint* Make(Definition& definition, b2Body& body, b2Body& other, std::initializer_list<float> numbers) {
    // A single NaN, infinity or enormous number spoils the whole sum, so one comparison covers
    // them all; it is negated because NaN compares false. FlatWorld then tries again with the next
    // step.
    float sum = 0;
    for (float number : numbers) sum += std::abs(number);
    if (!(sum < 1e9f)) return nullptr;
    definition.bodyA = &body;
    definition.bodyB = &other;
    return body.GetWorld()->CreateJoint(&definition);
}

}  // namespace

const Type<AnchoredJoint2D> AnchoredJoint2D::type{
    "AnchoredJoint2D",
    Joint2D::type,
    {{"anchor", &AnchoredJoint2D::anchor},
     {"connectedAnchor", &AnchoredJoint2D::connectedAnchor},
     {"autoConfigureConnectedAnchor", &AnchoredJoint2D::autoConfigureConnectedAnchor}}};

void AnchoredJoint2D::SetAnchor(Vector2 newAnchor) {
    anchor = newAnchor;
    MarkChanged();
}

void AnchoredJoint2D::SetConnectedAnchor(Vector2 newAnchor) {
    connectedAnchor = newAnchor;
    MarkChanged();
}

void AnchoredJoint2D::SetConnectedAnchorAutomatic(bool isAutomatic) {
    autoConfigureConnectedAnchor = isAutomatic;
    MarkChanged();
}

void AnchoredJoint2D::Configure() {
    // Puts the connected anchor on the very spot where the own anchor is now, so the joint starts
    // without a pull.
    if (autoConfigureConnectedAnchor) connectedAnchor = ToConnected(WorldAnchor());
}

Vector2 AnchoredJoint2D::WorldAnchor() const {
    return GetTransform()->LocalToWorld().Point({anchor.x, anchor.y, 0}).Xy();
}

const Type<DistanceJoint2D> DistanceJoint2D::type{
    "DistanceJoint2D",
    AnchoredJoint2D::type,
    {{"distance", &DistanceJoint2D::distance},
     {"autoConfigureDistance", &DistanceJoint2D::autoConfigureDistance}}};

void DistanceJoint2D::SetDistance(float newDistance) {
    distance = newDistance;
    MarkChanged();
}

void DistanceJoint2D::SetDistanceAutomatic(bool isAutomatic) {
    autoConfigureDistance = isAutomatic;
    MarkChanged();
}

void DistanceJoint2D::Configure() {
    // This has to come first: the distance is measured to the connected anchor, which may have
    // just been set anew.
    AnchoredJoint2D::Configure();
    if (autoConfigureDistance) distance = Engine::Distance(WorldAnchor(), WorldConnectedAnchor());
}

b2Joint* DistanceJoint2D::MakeJoint(b2Body& body, b2Body& other) const {
    b2DistanceJointDef definition;
    definition.localAnchorA = body.GetLocalPoint(ToBox2D(WorldAnchor()));
    definition.localAnchorB = other.GetLocalPoint(ToBox2D(WorldConnectedAnchor()));
    // Equal limits make a stiff rod. A distance of 0 or less becomes b2_linearSlop.
    definition.length = definition.minLength = definition.maxLength = std::max(distance, b2_linearSlop);
    if (Frequency() > 0) {
        // A spring must be free to give way, so the limits are opened and only the stiffness draws
        // it back to its length.
        definition.minLength = 0;
        definition.maxLength = std::numeric_limits<float>::max();
        // Works from the masses of both bodies, which therefore have to be set before the joint is
        // made.
        b2LinearStiffness(definition.stiffness, definition.damping, Frequency(), DampingRatio(), &body,
                          &other);
    }
    return Make(definition, body, other,
                {definition.localAnchorA.x, definition.localAnchorA.y, definition.localAnchorB.x,
                 definition.localAnchorB.y, definition.length, definition.stiffness, definition.damping});
}

const Type<SpringJoint2D> SpringJoint2D::type{
    "SpringJoint2D",
    DistanceJoint2D::type,
    {{"frequency", &SpringJoint2D::frequency}, {"dampingRatio", &SpringJoint2D::dampingRatio}}};

const Type<FixedJoint2D> FixedJoint2D::type{"FixedJoint2D", AnchoredJoint2D::type};

b2Joint* FixedJoint2D::MakeJoint(b2Body& body, b2Body& other) const {
    b2WeldJointDef definition;
    definition.localAnchorA = body.GetLocalPoint(ToBox2D(WorldAnchor()));
    definition.localAnchorB = other.GetLocalPoint(ToBox2D(WorldConnectedAnchor()));
    // The weld keeps the angle the bodies have when it is made: with this one at 10 degrees and
    // the other at 40, a difference of 30, held in radians. A joint made anew takes the angle of
    // that moment.
    definition.referenceAngle = other.GetAngle() - body.GetAngle();
    return Make(definition, body, other,
                {definition.localAnchorA.x, definition.localAnchorA.y, definition.localAnchorB.x,
                 definition.localAnchorB.y});
}

const Type<RelativeJoint2D> RelativeJoint2D::type{
    "RelativeJoint2D",
    Joint2D::type,
    {{"linearOffset", &RelativeJoint2D::linearOffset},
     {"angularOffset", &RelativeJoint2D::angularOffset},
     {"maxForce", &RelativeJoint2D::maxForce},
     {"maxTorque", &RelativeJoint2D::maxTorque},
     {"autoConfigureOffset", &RelativeJoint2D::autoConfigureOffset}}};

void RelativeJoint2D::SetOffsetAutomatic(bool isAutomatic) {
    autoConfigureOffset = isAutomatic;
    MarkChanged();
}

void RelativeJoint2D::Configure() {
    if (!autoConfigureOffset) return;
    Vector3 way = GetTransform()->Position(), right = GetTransform()->Right();
    if (ConnectedBody()) {
        const Transform& other = *ConnectedBody()->GetTransform();
        Quaternion back = other.Rotation().Inverse();
        // Position and rotation only, without the scale that ToConnected would apply, because
        // Box2D bodies have none. From another body at (2, 0) that is turned by 90 degrees, an
        // object at (2, 3) is at (3, 0).
        way = back * (way - other.Position());
        right = back * right;
    }
    linearOffset = way.Xy();
    angularOffset = Degrees(std::atan2(right.y, right.x));
}

b2Joint* RelativeJoint2D::MakeJoint(b2Body& body, b2Body& other) const {
    b2MotorJointDef definition;
    definition.linearOffset = ToBox2D(linearOffset);
    definition.angularOffset = Radians(angularOffset);
    // A negative limit counts as 0, with which the motor does not push at all.
    definition.maxForce = std::max(maxForce, 0.f);
    definition.maxTorque = std::max(maxTorque, 0.f);
    // The bodies are swapped, because a motor joint measures the offset of its second body in the
    // space of its first, and here that space is the connected body's.
    return Make(definition, other, body,
                {linearOffset.x, linearOffset.y, angularOffset, definition.maxForce, definition.maxTorque});
}

}  // namespace Engine
