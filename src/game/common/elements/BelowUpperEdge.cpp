#include "game/common/elements/BelowUpperEdge.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "zelk/app/display/ScreenResolutionManager.h"

using namespace Engine;

const Type<BelowUpperEdge> BelowUpperEdge::type{
    "BelowUpperEdge", UIRectTransformBase::type, {{"distance", &BelowUpperEdge::distance}}};

void BelowUpperEdge::OnApply() {
    Ref<Canvas> canvas = GetCanvas();
    if (!canvas) return;
    // After a new size of the screen the canvas still has its old one.
    canvas->Root().FitToScreen();
    Vector3 place = GetRect().Position();
    place.y = Zelk::ScreenResolutionManager::GetSafeArea().Max().y - distance * canvas->Root().ScaleFactor();
    GetRect().SetPosition(place);
}
