#include "game/layout/watching/PhotograperViewState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/watching/PhotographerWalk.h"
#include "game/railway/Structure.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

static bool IsPhotographer(const Ref<PlacedModel>& model) {
    return model && model->structure && model->structure->Camera;
}

bool LayoutMode::PhotograperViewState::IsChangableState(const LayoutMode& layout) {
    return std::ranges::any_of(layout.PlacedModels(), IsPhotographer);
}

void LayoutMode::PhotograperViewState::OnInitialize() {
    CameraRowState::OnInitialize();
    PhotographerWalk::Register(*this, *Parent());
    RegisterTakePictureStateButton(*this, *Parent());

    OnEnter().Subscribe(this, [this] { Begin(); });
    OnResume().Subscribe(this, [this] {
        if (prev) PhotographerWalk::Start(*prev, restartPosition);
    });
    OnLeave().Subscribe(this, [this] {
        if (SingletonUtil::CreatableSingletonOnPlayMode()) Release();
    });
}

void LayoutMode::PhotograperViewState::Begin() {
    viewCameras.clear();
    nowCameraIndex = 0;
    for (const Ref<PlacedModel>& model : Parent()->PlacedModels())
        if (IsPhotographer(model)) viewCameras.push_back(model->structure);
    if (!viewCameras.empty()) return UpdateViewCamera();
    AsyncForget(this, [] {
        return MirokDialogManager::ShowMessageDialog(
            TextUtil::Localized("text/1人もカメラマンが設置されていません"));
    });
}

void LayoutMode::PhotograperViewState::NextCamera() {
    if (viewCameras.size() > 1) Step(1);
}

void LayoutMode::PhotograperViewState::UpdateViewCamera() {
    Release();
    prev = viewCameras[std::size_t(nowCameraIndex)];
    PhotographerWalk::SetVisible(prev, false);
    own = RememberedCamera(prev->Camera);
    restartPosition = TransformState::MakeFromWorld(prev->Camera->GetTransform());
    PhotographerWalk::Start(*prev, restartPosition);
}

void LayoutMode::PhotograperViewState::Release() {
    // Ends the walk, which has its hand on the camera.
    VirtualCameraManager::Instance()->StartNormalCamera();
    Ref<Structure> photographer = std::exchange(prev, nullptr);
    if (!photographer) return;
    own.GiveBack();
    PhotographerWalk::SetVisible(photographer, true);
}
