#include "game/common/elements/InUpperCorner.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "zelk/app/display/ScreenResolutionManager.h"

using namespace Engine;

const Type<InUpperCorner> InUpperCorner::type{
    "InUpperCorner", UIRectTransformBase::type, {{"distance", &InUpperCorner::distance}}};

void InUpperCorner::OnApply() {
    Ref<Canvas> canvas = GetCanvas();
    if (!canvas) return;
    // After a new size of the screen the canvas still has its old one.
    canvas->Root().FitToScreen();
    Vector2 corner = Zelk::ScreenResolutionManager::GetSafeArea().Max();
    Vector2 place = corner - distance * canvas->Root().ScaleFactor();
    GetRect().SetPosition({place.x, place.y, GetRect().Position().z});
}
