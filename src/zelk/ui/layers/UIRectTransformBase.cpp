/*
 * Lays rectangles out again when the screen changes. The manager compares raw size and safe area
 * with the last known ones at each early update, and on a difference calls Apply() on the
 * UIRectTransformBase components it finds in the scenes. Apply() then leads to the OnApply() of
 * the derived class.
 */
#include "zelk/ui/layers/UIRectTransformBase.h"

#include "engine/scene/Scene.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/ui/images/UIUpdater.h"

namespace Zelk {

const Type<UIRectTransformBase> UIRectTransformBase::type{"Zelk::UIRectTransformBase", UiComponent::type};
const Type<UIRectTransformManager> UIRectTransformManager::type{
    "Zelk::UIRectTransformManager", Object::type, {}, {.startUp = 0, .outlivesQuit = true}};

// Components skipped here catch up later, since OnEnable calls Apply() again.
void UIRectTransformBase::Apply() {
    if (IsActiveAndEnabled()) OnApply();
}

const Ref<UIRectTransformManager>& UIRectTransformManager::Instance() {
    return SingletonUtil::Require<UIRectTransformManager>();
}

UIRectTransformManager::UIRectTransformManager() {
    ApplicationUtil::OnEarlyUpdate().Subscribe(this, [this] { Update(); });
}

void UIRectTransformManager::Update() {
    Vector2 newSize = ScreenResolutionManager::RawSize().ToVector();
    Rect newArea = ScreenResolutionManager::GetSafeArea();
    bool isResized = std::exchange(size, newSize) != newSize;
    if (isResized) UIUpdater::UpdateGraphics();
    // The exchange has to stand before isResized. The other way round, a resize would skip it, the
    // old safe area would stay stored, and the next update could lay everything out a second time.
    if (std::exchange(safeArea, newArea) != newArea || isResized) UpdateUIRectTransform();
}

void UIRectTransformManager::UpdateUIRectTransform() {
    for (const Ref<UIRectTransformBase>& style : Scenes::FindAll<UIRectTransformBase>())
        if (style) style->Apply();
}

}  // namespace Zelk
