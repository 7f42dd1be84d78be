#include "engine/physics/Joint.h"

#include "engine/physics/Rigidbody.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<Joint> Joint::type{"Joint",
                              Component::type,
                              {{"anchor", &Joint::anchor},
                               {"connectedBody", &Joint::connectedBody},
                               {"connectedAnchor", &Joint::connectedAnchor},
                               {"autoConfigureConnectedAnchor", &Joint::autoConfigureConnectedAnchor}}};
const Type<SpringJoint> SpringJoint::type{"SpringJoint", Joint::type};
const Type<ConfigurableJoint> ConfigurableJoint::type{"ConfigurableJoint", Joint::type};

void Joint::SetConnectedAnchorAutomatic(bool isAutomatic) {
    autoConfigureConnectedAnchor = isAutomatic;
    if (!isAutomatic) return;
    connectedAnchor = GetTransform()->LocalToWorld().Point(anchor);
    if (connectedBody) connectedAnchor = connectedBody->GetTransform()->WorldToLocal().Point(connectedAnchor);
}

}  // namespace Engine
