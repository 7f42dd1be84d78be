/*
 * Gives a rectangle a size in physical units by way of screen pixels, and works it out again when
 * the screen's resolution changes.
 */
#include "ui/layers/RectTransformSizeSetter.h"

#include "app/display/ScreenResolutionManager.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"

namespace Zelk {

const Type<RectTransformSizeSetter> RectTransformSizeSetter::type{
    "Zelk::RectTransformSizeSetter",
    UiComponent::type,
    {{"screenUnit", &RectTransformSizeSetter::screenUnit},
     {"sizeDelta", &RectTransformSizeSetter::sizeDelta}}};

void RectTransformSizeSetter::OnStart() {
    if (screenUnit == ScreenUnit::Unknown) return;
    ScreenResolutionManager::Instance()->ScreenResolution().Subscribe(this, [this](Size2D) { Apply(); });
}

void RectTransformSizeSetter::Apply() const {
    Ref<Canvas> canvas = GetCanvas();
    float scale = canvas ? canvas->Root().ScaleFactor() : 1;
    // The canvas multiplies by its scale, so that is divided out first: at 40 pixels per unit and
    // scale 2, each unit becomes 20.
    GetRect().SetSizeDelta(sizeDelta * (ScreenUnitExt::Convert(1, screenUnit, ScreenUnit::Pixel) / scale));
}

}  // namespace Zelk
