#pragma once

#include "zelk/ui/layers/UIRectTransformBase.h"

/// Keeps its pivot at a distance from the upper right corner of the safe area, wherever its parent hangs.
class InUpperCorner final : public Zelk::UIRectTransformBase {
public:
    static const Engine::Type<InUpperCorner> type;

private:
    void OnApply() override;

    // Saved. To the left and down, in units of the canvas.
    Engine::Vector2 distance;
};
