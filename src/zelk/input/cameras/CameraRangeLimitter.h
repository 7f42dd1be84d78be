#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/Component.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Keeps the orthographic camera on its object within a rectangle of the world. What strays out is pushed
/// back softly.
class CameraRangeLimitter final : public Component {
public:
    static const Type<CameraRangeLimitter> type;

    /// One step, which the frame then does not repeat.
    void Adjust();

private:
    void OnStart() override;
    void OnLateUpdate() override;
    void DrawGizmos();
    void LimitSize(Camera& camera) const;

    // Saved.
    float left = -80;
    float top = 80;
    float right = 80;
    float bottom = -80;
    float minSize = 5;

    // This run only.
    Rect rect;
    bool adjusted = false;
};

}  // namespace Zelk
