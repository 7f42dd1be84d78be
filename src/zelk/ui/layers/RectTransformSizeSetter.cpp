/*
 * Turns a size given in a physical or screen unit into units of the canvas and sets it as the size
 * delta of the rectangle. OnApply runs through Apply() of the base class, so the size follows
 * changes of the screen.
 */
#include "zelk/ui/layers/RectTransformSizeSetter.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"

namespace Zelk {

const Type<RectTransformSizeSetter> RectTransformSizeSetter::type{
    "Zelk::RectTransformSizeSetter",
    UIRectTransformBase::type,
    {{"screenUnit", &RectTransformSizeSetter::screenUnit},
     {"sizeDelta", &RectTransformSizeSetter::sizeDelta}}};

void RectTransformSizeSetter::OnApply() {
    // With an unknown unit the rectangle keeps the size it has.
    if (screenUnit == ScreenUnit::Unknown) return;
    float scale = 1;
    if (Ref<Canvas> canvas = GetCanvas()) {
        // A CanvasScaleAdjuster may just have chosen another scale.
        canvas->Root().FitToScreen();
        scale = canvas->Root().ScaleFactor();
    }
    // Pixels to one screen unit, divided by pixels to one canvas unit. If a centimetre has 160
    // pixels and the scale is 2, a sizeDelta of 1 by 1 becomes 80 by 80. Without a canvas the
    // scale stays 1.
    GetRect().SetSizeDelta(sizeDelta * (ScreenUnitExt::Convert(1, screenUnit, ScreenUnit::Pixel) / scale));
}

}  // namespace Zelk
