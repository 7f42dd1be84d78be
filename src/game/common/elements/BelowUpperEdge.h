#pragma once

#include "zelk/ui/layers/UIRectTransformBase.h"

/// Keeps its pivot at a distance below the upper edge of the safe area, wherever its parent hangs.
class BelowUpperEdge final : public Zelk::UIRectTransformBase {
public:
    static const Engine::Type<BelowUpperEdge> type;

private:
    void OnApply() override;

    // Saved. In units of the canvas.
    float distance = 0;
};
