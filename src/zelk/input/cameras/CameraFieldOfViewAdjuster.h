#pragma once

#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Has the camera on its object see more or less, depending on the shape of the screen: two shapes are given,
/// and all others lie on the line through them.
class CameraFieldOfViewAdjuster final : public Component {
public:
    static const Type<CameraFieldOfViewAdjuster> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    float ValueFor(float aspect) const;

    // Saved. Values are in degrees, or half the height in metres of an orthographic camera.
    float width0 = 1920;
    float height0 = 1080;
    float fieldOfView0 = 60;
    float width1 = 1080;
    float height1 = 1920;
    float fieldOfView1 = 90;

    // This run only: how much others have zoomed an orthographic camera.
    float originalOrthographicSize = 0;
    float scale = 1;
};

}  // namespace Zelk
