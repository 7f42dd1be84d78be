#include "game/layout/watching/PhotograperViewWhenEditState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "game/common/elements/ButtonElement.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/PhotographerWalk.h"
#include "game/railway/Structure.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
using namespace Zelk;

void LayoutMode::PhotograperViewWhenEditState::SetCamera(const Ref<Structure>& photographer,
                                                         const TransformState& newRestartPosition) {
    structure = photographer;
    restartPosition = newRestartPosition;
}

void LayoutMode::PhotograperViewWhenEditState::OnInitialize() {
    BindActive(Parent()->backButton->GetSceneObject());
    RegisterPopTransition(Parent()->backButton->OnClick());
    PhotographerWalk::Register(*this, *Parent());
    RegisterTakePictureStateButton(*this, *Parent());

    OnEnter().Subscribe(this, [this] { Begin(); });
    OnResume().Subscribe(this, [this] {
        if (structure) PhotographerWalk::Start(*structure, restartPosition);
    });
    OnLeave().Subscribe(this, [this] {
        if (structure && SingletonUtil::CreatableSingletonOnPlayMode()) End();
    });
}

void LayoutMode::PhotograperViewWhenEditState::Begin() {
    if (!structure) return PopState();
    const Transform& figure = *structure->GetTransform();
    prevStructurePos = figure.Position();
    structure->ResetCameraTransform();
    PhotographerWalk::SetVisible(structure, false);
    PutCameraOnto(figure);
    own = RememberedCamera(structure->Camera);
    PhotographerWalk::Start(*structure, restartPosition);
}

void LayoutMode::PhotograperViewWhenEditState::End() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    manager.LandLookAroundMoveRotation();
    Vector3 foot = manager.GetLookAroundMovePosition();
    Quaternion heading = manager.GetLookAroundMoveRotationXZ();
    manager.StartNormalCamera();
    own.GiveBack();
    PhotographerWalk::SetVisible(structure, true);
    structure->GetTransform()->SetPose(foot, heading);
    PutCameraOnto(*structure->GetTransform());

    Parent()->changed = true;
    // The layout keeps these, and not how the figure stands.
    if (Ref<PlacedModel> model = structure->GetSceneObject()->TryGetComponent<PlacedModel>()) {
        model->rotation = heading.ToEuler().y;
        model->normal = Vector3::Up();
    }
}

void LayoutMode::PhotograperViewWhenEditState::PutCameraOnto(const Transform& figure) {
    float yaw = figure.Rotation().ToEuler().y;
    structure->Camera->GetTransform()->SetPose(figure.Position() + Vector3{0, structure->CameraHeight, 0},
                                               Quaternion::Euler({0, yaw, 0}));
}
