#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Knows which camera shows the game now. While there is no such camera, between scenes or behind a
/// transition, a camera of its own shows the UI on black, so that something is always drawn. Main thread
/// only.
class CameraHolder final : public Component {
public:
    static const Type<CameraHolder> type;
    static const Ref<CameraHolder>& Instance();

    /// The game's camera, or the stand-in. Null only before the holder exists.
    static const Ref<Camera>& Main();
    /// The stand-in.
    static Ref<Camera> Dummy();

    /// Chooses anew. Call it after switching the game's camera on or off.
    static void Set();
    /// The game's camera: the one with the tag "MainCamera", otherwise that of the virtual cameras. Null when
    /// neither is switched on.
    static Ref<Camera> Get();

private:
    void OnCreate() override;
    void OnUpdate() override;

    // While the camera moves, the game wants all frames that the display can show.
    Vector3 prevPosition;
    Quaternion prevRotation{0, 0, 0, 0};
    std::shared_ptr<IControlToken> framerateHandle;
};

}  // namespace Zelk
