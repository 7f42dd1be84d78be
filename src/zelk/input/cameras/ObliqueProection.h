#pragma once

#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Shifts the lens of the camera on its object, like that of a view camera, and the camera with it, so that
/// what is at a certain distance stays in its place.
class ObliqueProection final : public Component {
public:
    static const Type<ObliqueProection> type;

private:
    void OnEnable() override;
    void OnLateUpdate() override;

    // Saved.
    /// In halves of the picture, -1 to 1.
    float horizontal = 0;
    float vertical = 0;
    float distance = 0;

    // This run only.
    Vector3 orgPosition;
};

}  // namespace Zelk
