#include "zelk/core/objects/JointExtensions.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Zelk::JointExtensions {
namespace {

Ref<Rigidbody2D> RequireBody(const Ref<SceneObject>& object) {
    Ref<Rigidbody2D> body = object->TryGetComponent<Rigidbody2D>();
    return body ? body : object->AddComponent<Rigidbody2D>();
}

}  // namespace

Ref<SpringJoint2D> ConnectJoint2D(const Ref<SpringJoint2D>& joint, const Ref<SceneObject>& b) {
    EnableAutoConfigure(joint, false);
    joint->SetConnectedBody(RequireBody(b));
    joint->SetAnchor({});
    joint->SetConnectedAnchor({});
    joint->SetDistance(Distance(joint->GetTransform()->Position(), b->GetTransform()->Position()));
    return joint;
}

Ref<RelativeJoint2D> ConnectJoint2D(const Ref<RelativeJoint2D>& joint, const Ref<SceneObject>& b) {
    EnableAutoConfigure(joint, false);
    joint->SetConnectedBody(b->TryGetComponent<Rigidbody2D>());
    return joint;
}

void Detail::ConnectHalfway(AnchoredJoint2D& joint, const Ref<SceneObject>& b) {
    joint.SetConnectedAnchorAutomatic(false);
    joint.SetConnectedBody(RequireBody(b));
    const Transform &here = *joint.GetTransform(), &there = *b->GetTransform();
    Vector3 middle = (here.Position() + there.Position()) / 2;
    middle.z = 0;
    joint.SetAnchor(here.WorldToLocal().Point(middle).Xy());
    joint.SetConnectedAnchor(there.WorldToLocal().Point(middle).Xy());
}

}  // namespace Zelk::JointExtensions
