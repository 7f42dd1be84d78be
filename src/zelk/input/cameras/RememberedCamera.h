#pragma once

#include "engine/cameras/Fwd.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {

/// What a virtual camera was like before the player got it: where it stood on what carries it, what it looked
/// at, and how far it was zoomed.
class RememberedCamera {
public:
    RememberedCamera() = default;
    explicit RememberedCamera(const Ref<VirtualCamera>& camera);

    /// It is like that again, as often as one likes. Does nothing when it has gone.
    void GiveBack() const;

private:
    Ref<VirtualCamera> camera;
    TransformState place;
    Ref<Transform> lookAt;
    float zoomScale = 1;
};

}  // namespace Zelk
