#pragma once

#include "zelk/ui/layers/UIRectTransformBase.h"

namespace Zelk {

/// On a canvas whose CanvasScaler has constant mode: things there are as large as on paper, so many units to
/// a centimetre. Then it makes sure that something between the two widths and heights takes a fitting part of
/// the safe area.
class CanvasScaleAdjuster final : public UIRectTransformBase {
public:
    static const Type<CanvasScaleAdjuster> type;

private:
    void OnApply() override;

    // Saved. Widths and heights are in units, percents are parts of 1.
    float PixelPerCM = 80;  // Below 0 the display's density does not count; 0 means 80.
    float MinWidthPixel = 100;
    float MinWidthPercent = 0.05f;
    float MaxWidthPixel = 500;
    float MaxWidthPercent = 0.95f;
    float MinHeightPixel = 100;
    float MinHeightPercent = 0.05f;
    float MaxHeightPixel = 500;
    float MaxHeightPercent = 0.95f;
};

}  // namespace Zelk
