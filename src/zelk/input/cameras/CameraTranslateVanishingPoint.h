#pragma once

#include "engine/math/Matrix.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Moves the vanishing point of the camera on its object to the side, without turning it.
class CameraTranslateVanishingPoint final : public Component {
public:
    static const Type<CameraTranslateVanishingPoint> type;

    /// In metres of the near plane.
    static void SetVanishingPoint(Vector2 offset, Camera& camera);
    /// Of a viewer who looks along +z; the sides are those of the near plane.
    static Matrix4x4 PerspectiveOffCenter(float left, float right, float bottom, float top, float near,
                                          float far);

private:
    void OnLateUpdate() override;

    // Saved.
    float offsetX = 0;
};

}  // namespace Zelk
