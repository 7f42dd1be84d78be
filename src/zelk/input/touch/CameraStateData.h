#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"
#include "zelk/input/touch/ScreenUnit.h"

namespace Zelk {

/// How a camera saw the world at some moment.
struct CameraStateData {
    Vector3 position;
    Quaternion rotation;
    bool orthographic = false;
    /// Half the height of what an orthographic camera sees, in metres; otherwise its vertical angle, in
    /// degrees.
    float orthographicSize = 40;
    /// Width by height of the picture.
    float aspect = 16 / 9.f;
    Ref<Camera> cam;

    void CopyFrom(Camera& camera);
    /// Leaves `cam` alone, which is the camera that shows the picture.
    void CopyFrom(const VirtualCamera& camera);
    /// Pose and lens.
    void CopyTo(Camera& camera) const;

    /// From the camera, or from its plane when it is orthographic.
    Ray ViewportPointToRay(ViewportPoint point) const;
};

/// On the object of a camera that bends its picture: tells where a point of the bent picture is in the
/// straight one.
struct IViewportPointMap {
    virtual ViewportPoint Map(ViewportPoint point) const = 0;

protected:
    ~IViewportPointMap() = default;
};

}  // namespace Zelk
