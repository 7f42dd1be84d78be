#include "game/layout/building/ChangeEnvState.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Toggle.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/elements/ButtonElement.h"
#include "game/railway/NowTimeSettings.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

using namespace Engine;
using namespace Zelk;

void LayoutMode::ChangeEnvState::OnInitialize() {
    const ChangeEnvUI& panel = Parent()->changeEnvUI;
    BindActive(panel.object);
    BindActive(Parent()->backButton->GetSceneObject());

    const std::pair<Ref<Toggle>, LayoutTime> times[] = {{panel.DayTimeToggle, LayoutTime::Daytime},
                                                        {panel.EveningToggle, LayoutTime::Evening},
                                                        {panel.NightToggle, LayoutTime::Night}};
    for (const auto& [toggle, time] : times) {
        OnEnable().Subscribe(this, [toggle, time] {
            if (NowTimeSettings::Instance()->Value().Get() != time) return;
            toggle->SetOn(true);
            if (InputMonitor::Instance()->IsGamePadMode()) toggle->Select();
        });
        Wrap(toggle->OnChanged()).Subscribe(this, [this, time](bool isOn) {
            if (isOn) ChangeEnvTime(time);
        });
    }

    // For a player who takes up the gamepad only now.
    InputMonitor::Instance()
        ->RegisterPrioritySelectable(true, panel.DayTimeToggle->GetSceneObject())
        ->BindTo(this);

    RegisterPopTransition(Parent()->backButton->OnClick());
    RegisterPopTransition(ScreenTouchPanel::Instance()->OnSingleUp().Where(
        [](const TouchEventData&) { return InputMonitor::Instance()->IsTouchable(); }));
}

void LayoutMode::ChangeEnvState::ChangeEnvTime(LayoutTime time) {
    if (NowTimeSettings::Instance()->Value().Get() == time) return;
    MirokAudioManager::Instance()->Play("s_push");
    Parent()->changed = true;
    AsyncForget(Parent(), [layout = Parent(), time] { return layout->ChangeTimeWithTransition(time); });
}
