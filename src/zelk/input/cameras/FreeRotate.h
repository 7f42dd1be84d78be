#pragma once

#include "engine/cameras/CameraStep.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Lets a finger turn the virtual camera on its object, all the way round and nearly straight up and down.
class FreeRotate final : public CameraStep {
public:
    static const Type<FreeRotate> type;

    CameraStage Stage() const override { return CameraStage::Aim; }
    void Change(const VirtualCamera& camera, CameraState& state, float dt) override;

    void LookAt(Vector3 point);
    void SetRotation(Quaternion rotation);

private:
    void OnStart() override;

    Vector3 newAngle;  // Degrees; above 0 in x looks down.
};

/// Lets the player look around as soon as the scene is there.
class FreeRotateCamera final : public Component {
public:
    static const Type<FreeRotateCamera> type;

private:
    void OnStart() override;
};

}  // namespace Zelk
