#pragma once

#include "engine/ui/Canvas.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Keeps its object's canvas before the main camera, or behind everything that it sees.
class ScreenSpaceCameraCanvas final : public Component {
public:
    static const Type<ScreenSpaceCameraCanvas> type;

    /// Up to 0 behind the scene, above 0 before it; see CanvasLayer::SortingOrderOf. Nothing changes while
    /// there is no main camera.
    static void SetCanvas(const Ref<Canvas>& canvas, int order);

private:
    void OnStart() override;
    void OnLateUpdate() override { SetCanvas(canvas, order); }

    int order = 1000;  // Saved.

    Ref<Canvas> canvas;
};

}  // namespace Zelk
