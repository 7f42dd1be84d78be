/*
 * Passes the directions of two on-screen joysticks to the look-around camera at each update of a
 * state, and ties both controls to that state and to the gamepad mode.
 */
#include "game/common/elements/WalkingSticks.h"

#include "engine/ui/controls/Joystick.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/State.h"

using namespace Engine;
using namespace Zelk;

void WalkingSticks::Register(State& state, const Ref<SceneObject>& walking, const Ref<SceneObject>& turning) {
    BindActive(state, walking);
    BindActive(state, turning);
    // The joysticks are looked up once, here, and kept by the subscription, so both objects must
    // already carry a Joystick.
    state.OnUpdate().Subscribe(
        &state, [walks = ExpectComponent<Joystick>(walking), turns = ExpectComponent<Joystick>(turning)] {
            VirtualCameraManager::Instance()->MoveLookAroundMovePosition(walks->Direction());
            VirtualCameraManager::Instance()->RotateLookAroundMovePosition(turns->Direction());
        });
}

void WalkingSticks::BindActive(State& state, const Ref<SceneObject>& control) {
    InputMonitor::Instance()->GamePadModeRP().Subscribe(
        &state, [token = state.BindActive(control)](bool isGamepad) { token->SetEnabled(!isGamepad); });
}
