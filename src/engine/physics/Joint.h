#pragma once

#include "engine/math/Vector.h"
#include "engine/physics/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Says where its object is tied to a rigidbody, or to the world when there is none. Rigidbodies go where
/// their transforms go, so it pulls nothing: whoever moves them asks it. For things that fall and swing there
/// is Joint2D.
class Joint : public Component {
public:
    static const Type<Joint> type;

    /// In the space of the connected body. While it is automatic, where the anchor was when the joint was
    /// enabled.
    Vector3 ConnectedAnchor() const { return connectedAnchor; }
    void SetConnectedAnchor(Vector3 newAnchor) { connectedAnchor = newAnchor; }
    void SetConnectedAnchorAutomatic(bool isAutomatic);

    // Saved.
    Vector3 anchor;
    Ref<Rigidbody> connectedBody;

private:
    void OnEnable() override { SetConnectedAnchorAutomatic(autoConfigureConnectedAnchor); }

    // Saved.
    Vector3 connectedAnchor;
    bool autoConfigureConnectedAnchor = true;
};

class SpringJoint final : public Joint {
public:
    static const Type<SpringJoint> type;
};

class ConfigurableJoint final : public Joint {
public:
    static const Type<ConfigurableJoint> type;
};

}  // namespace Engine
