#pragma once

#include "engine/cameras/CameraState.h"
#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// Does one stage of the work of the virtual camera on its object: CameraFollow the body, CameraComposer the
/// aim, CameraSway the noise. Counts while it is enabled.
class CameraStep : public Component {
public:
    static const Type<CameraStep> type;

    virtual CameraStage Stage() const = 0;
    /// Steps are in seconds; below 0 everything is to be where it belongs at once.
    virtual void Change(const VirtualCamera& camera, CameraState& state, float dt) = 0;
};

/// Can change the picture after each stage of the virtual camera on its object: zooms, shakes, limits. It
/// serves that one camera, so it can keep in its members what it needs for the next picture.
class CameraExtension : public Component {
public:
    static const Type<CameraExtension> type;

    /// Below 0 in `dt` means that nothing is to be damped.
    virtual void AfterStage(const VirtualCamera& camera, CameraStage stage, CameraState& state, float dt) = 0;
};

}  // namespace Engine
