/*
 * Creates the one TouchPanel that fills its canvas, and decides for each raycast on it whether it
 * counts. Where something clickable lies behind the panel, the panel declares itself not hit.
 */
#include "zelk/input/touch/ScreenTouchPanel.h"

#include "engine/ui/TouchArea.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/WorldRaycaster.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<ScreenTouchPanel> ScreenTouchPanel::type{"Zelk::ScreenTouchPanel", Component::type};

const Ref<TouchPanel>& ScreenTouchPanel::Instance() {
    // A reference is returned, so this null has to outlive the call.
    static const Ref<TouchPanel> none;
    const Ref<ScreenTouchPanel>& screen = SingletonUtil::Require<ScreenTouchPanel>();
    return screen ? screen->panel : none;
}

void ScreenTouchPanel::OnCreate() {
    Ref<TouchArea> area = TouchPanelCanvasManager::AddUI<TouchArea>(
        "ScreenTouchPanel", TouchPanelCanvasManager::MatchParent::MatchParent);
    panel = area->GetSceneObject()->AddComponent<TouchPanel>();
    // Things in the world that react to touches themselves lie before it.
    panel->OnRaycast().Subscribe(this, [area](const TouchPanel::TouchAndRaycastEventData& question) {
        // Without a world raycaster the second raycast is spared.
        if (WorldRaycaster::InOrder().empty()) return;
        // As a target the area could itself be the answer and hide what is behind it. It must be
        // switched on again before the handler ends.
        area->SetRaycastTarget(false);
        Ref<SceneObject> behind = EventSystem::Raycast(question.touch.GetScreenPosition()).object;
        area->SetRaycastTarget(true);
        if (ClickableUtil::GetClickableInParent(behind)) question.raycst.valid = false;
    });
}

}  // namespace Zelk
