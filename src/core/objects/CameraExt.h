#pragma once

#include "core/Fwd.h"
#include "engine/math/Vector.h"
#include "engine/rendering/Fwd.h"

namespace Zelk::CameraExt {

/// As far from the camera as its near plane.
Vector3 ScreenToWorldPoint(const Camera& camera, Vector2 pos);

// Where one sees the plane z = 0 at a point of the screen, or at a share of the picture. Zero when one does
// not see it there.
Vector3 ScreenToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos);
Vector3 ViewportToWorldZeroZPlanePoint(const Camera& camera, Vector2 pos);

/// Orthographic or not, and the size or the angle that belongs to it.
void CopyCameraProjectionFrom(Camera& camera, const Camera& from);
/// Half the height that is seen of the plane z = 0, for every kind of camera.
void SetOrthographicSize(Camera& camera, float size);

}  // namespace Zelk::CameraExt
