#pragma once

#include "engine/physics/Joint.h"
#include "engine/physics/flat/Joints2D.h"
#include "zelk/core/Fwd.h"

// Ties things together as they stand. Each function answers the joint that it was given:
//
//     ConnectJoint2D(car->AddComponent<DistanceJoint2D>(), nextCar)->SetDistance(2);

namespace Zelk::JointExtensions {

/// Middle to middle, at the distance that they have now.
Ref<SpringJoint2D> ConnectJoint2D(const Ref<SpringJoint2D>& joint, const Ref<SceneObject>& b);
/// To the other's body as it is: one without a body leaves the joint at the world.
Ref<RelativeJoint2D> ConnectJoint2D(const Ref<RelativeJoint2D>& joint, const Ref<SceneObject>& b);

namespace Detail {
void ConnectHalfway(AnchoredJoint2D& joint, const Ref<SceneObject>& b);
}
/// At the point halfway between the two.
template <std::derived_from<AnchoredJoint2D> T>
Ref<T> ConnectJoint2D(const Ref<T>& joint, const Ref<SceneObject>& b) {
    Detail::ConnectHalfway(*joint, b);
    return joint;
}

/// Whether the joint finds out by itself what it can: anchors, distance, offset.
template <class T>
Ref<T> EnableAutoConfigure(const Ref<T>& joint, bool b) {
    if constexpr (std::derived_from<T, DistanceJoint2D>) joint->SetDistanceAutomatic(b);
    if constexpr (std::derived_from<T, RelativeJoint2D>)
        joint->SetOffsetAutomatic(b);
    else
        joint->SetConnectedAnchorAutomatic(b);
    return joint;
}

}  // namespace Zelk::JointExtensions
