#include "game/layout/watching/PhotographerWalk.h"

#include "engine/scene/SceneObject.h"
#include "game/common/elements/WalkingSticks.h"
#include "game/railway/Structure.h"
#include "zelk/input/cameras/LookAroundMoveState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Engine;
using namespace Zelk;

void PhotographerWalk::Register(LayoutMode::State& state, LayoutMode& layout) {
    WalkingSticks::Register(state, layout.joystick, layout.joystickCamera);
    WalkingSticks::BindActive(state, layout.JumpButton);
    state.Wrap(UISimpleButtonExt::OnClick(layout.JumpButton)).Subscribe(&state, [] {
        VirtualCameraManager::Instance()->JumpLookAroundMovePosition();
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
