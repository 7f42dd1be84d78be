#include "zelk/input/marks/TouchMarkManager.h"

#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/rendering/capture/WithoutScreenshot.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/effects/TouchEffectInputEventManager.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<TouchMarkManager> TouchMarkManager::type{
    "Zelk::TouchMarkManager", Component::type, {}, {.startUp = 0}};

const Ref<TouchMarkManager>& TouchMarkManager::Instance() {
    return SingletonUtil::Require<TouchMarkManager>();
}

void TouchMarkManager::OnCreate() {
    if (!LibrarySettings::Instance()->marks.touchMark) return;
    using Event = TouchEffectInputEventManager::Event;
    TouchEffectInputEventManager::Instance()->OnTouch().Subscribe(
        this, [this](const Event& event) { Show(event.id, event.pos); });
}

void TouchMarkManager::Show(int finger, Vector2 pixel) {
    Item& item = dict[finger];
    if (!item.cgroup) item = CreateTouchImage();
    item.cgroup->GetSceneObject()->SetActive(true);
    item.cgroup->GetRect().SetAnchoredPosition(pixel / TopLevelCanvasManager::Instance()->ScaleFactor());
    item.end = false;
}

TouchMarkManager::Item TouchMarkManager::CreateTouchImage() const {
    using Layer = TopLevelCanvasManager;
    auto group = Layer::AddUI<CanvasGroup>("TouchMark", Layer::MatchParent::MatchParentChild,
                                           TopLevelPriority::TouchEffect);
    group->SetInteractable(false);
    group->SetBlocksRaycasts(false);
    group->SetAlpha(0);
    group->GetRect().SetAnchorMin({});
    group->GetRect().SetAnchorMax({});
    group->GetSceneObject()->AddComponent<WithoutScreenshot>();
    SetLocalIdentity(
        Instantiate(LibrarySettings::Instance()->marks.touchMark, group->GetTransform())->GetTransform());
    return {group};
}

void TouchMarkManager::OnUpdate() {
    constexpr float perSecond = 4;
    float step = perSecond * TimeManager::SmoothUnscaledDeltaTimef();
    for (auto& [finger, item] : dict) {
        if (!item.cgroup || !item.cgroup->GetSceneObject()->IsActive()) continue;
        item.alpha = Clamp01(item.alpha + (item.end ? -step : step));
        item.cgroup->SetAlpha(item.alpha);
        if (item.alpha <= 0) item.cgroup->GetSceneObject()->SetActive(false);
        item.end = true;
    }
}

void TouchMarkManager::OnDestroy() {
    for (auto& [finger, item] : dict)
        if (item.cgroup) Destroy(item.cgroup->GetSceneObject());
}

}  // namespace Zelk
