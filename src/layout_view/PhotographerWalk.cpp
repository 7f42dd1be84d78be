#include "layout_view/PhotographerWalk.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Joystick.h"
#include "input/cameras/LookAroundMoveState.h"
#include "input/cameras/VirtualCameraManager.h"
#include "input/gamepad/InputMonitor.h"
#include "layout_mode/Structure.h"
#include "scene_objects/GameObjectExt.h"
#include "ui/buttons/UISimpleButtonExt.h"

using namespace Engine;
using namespace Zelk;

void PhotographerWalk::Register(LayoutMode::State& state, LayoutMode& layout) {
    for (const Ref<SceneObject>& control : {layout.joystick, layout.joystickCamera, layout.JumpButton})
        InputMonitor::Instance()->GamePadModeRP().Subscribe(
            &state, [token = state.BindActive(control)](bool isGamepad) { token->SetEnabled(!isGamepad); });
    state.Wrap(UISimpleButtonExt::OnClick(layout.JumpButton)).Subscribe(&state, [] {
        VirtualCameraManager::Instance()->JumpLookAroundMovePosition();
    });
    Ref<Joystick> walking = ExpectComponent<Joystick>(layout.joystick);
    Ref<Joystick> turning = ExpectComponent<Joystick>(layout.joystickCamera);
    state.OnUpdate().Subscribe(&state, [walking, turning] {
        VirtualCameraManager::Instance()->MoveLookAroundMovePosition(walking->Direction());
        VirtualCameraManager::Instance()->RotateLookAroundMovePosition(turning->Direction());
    });
}

void PhotographerWalk::Start(const Structure& photographer, const TransformState& restartPosition) {
    VirtualCameraManager::Instance()->ChangeCamera(photographer.Camera, 0);
    VirtualCameraManager::Instance()->StartLookAroundMove([&](LookAroundMoveState& state) {
        state.SetHeight(photographer.CameraHeight).SetRestartPosition(restartPosition);
    });
}

void PhotographerWalk::SetVisible(const Ref<Structure>& photographer, bool visible) {
    SetMeshRendererEnabled(photographer, visible);
    SetColliderEnabled(photographer, visible);
}
