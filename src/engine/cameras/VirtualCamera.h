#pragma once

#include <vector>

#include "engine/cameras/CameraState.h"
#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// A place to look from. It draws nothing by itself: the CameraBrain shows the picture of the one that
/// matters most. Any number of them may be active.
///
/// Its transform is its pose, and may be written directly. With a look-at target it turns towards it; with
/// steps on its object (CameraFollow and others) it moves by itself, after the late updates. All of that ends
/// up in the transform again, except for what trembles and shakes.
///
/// Active ones move along whether they are shown or not, so a cut to them needs no settling.
class VirtualCamera final : public Component {
public:
    static const Type<VirtualCamera> type;

    /// Those that are active and enabled, in the order in which they became so.
    static const std::vector<VirtualCamera*>& Enabled();

    /// The last picture that was worked out.
    const CameraState& State() const { return state; }
    /// Works out the picture now, as if `dt` seconds had passed: a few seconds settle all that is damped, 0
    /// takes over what others have changed, and below 0 nothing is damped.
    void Update(float dt);

    // Saved.
    /// The highest one is shown; among equals the one that was activated last.
    int priority = 10;
    Ref<Transform> follow;
    Ref<Transform> lookAt;
    CameraLens lens;

private:
    friend class CameraBrain;
    /// Update in the course of things: nothing is damped after an activation.
    void Advance(float dt) { Update(hasSettled ? dt : -1); }
    void Run(CameraStage stage, float dt);
    void OnEnable() override;
    void OnDisable() override;

    // This run only.
    CameraState state;
    bool hasSettled = false;
    std::vector<Ref<CameraStep>> steps;  // Found anew in each update.
    std::vector<Ref<CameraExtension>> extensions;
};

}  // namespace Engine
