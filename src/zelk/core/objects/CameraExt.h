#pragma once

#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk::CameraExt {

/// At the distance of the camera's near plane.
Vector3 ScreenToWorldPoint(const Camera& camera, Vector2 pos);

// The point of the plane z = 0 that is seen at a point of the screen, or at a share of the picture. Zero when
// the plane is not seen there.
Vector3 ScreenToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos);
Vector3 ViewportToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos);

/// Takes over whether the camera is orthographic, and its size or angle.
void CopyCameraProjectionFrom(Camera& camera, const Camera& from);
/// Half the height that is seen of the plane z = 0, for every kind of camera.
void SetOrthographicSize(Camera& camera, float size);

}  // namespace Zelk::CameraExt
