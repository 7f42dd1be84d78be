#include "game/screens/gallery/TrainInnerViewState.h"

#include "engine/cameras/VirtualCamera.h"
#include "game/common/elements/ButtonElement.h"
#include "zelk/input/cameras/LookAroundState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/values/IParameterDictionary.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<Gallary::TrainInnerViewState> Gallary::TrainInnerViewState::type{
    "Gallary.TrainInnerViewState",
    Zelk::State::type,
    {{"view", &TrainInnerViewState::view, Bind{"%$GallaryTrainView"}},
     {"BackButton", &TrainInnerViewState::BackButton, Bind{"%BackButton"}},
     {"ArrowL", &TrainInnerViewState::ArrowL, Bind{"%ArrowL2"}},
     {"ArrowR", &TrainInnerViewState::ArrowR, Bind{"%ArrowR2"}}}};

void Gallary::TrainInnerViewState::OnInitialize() {
    BindProperties(this, Parent()->GetSceneObject());
    BindActive(view->GetSceneObject());
    for (const Ref<ButtonElement>& button : {BackButton, ArrowL, ArrowR})
        BindActive(button->GetSceneObject());
    RegisterPopTransition(BackButton->OnClick());
    Wrap(ArrowL->OnClick()).Subscribe(this, [this] { Step(-1); });
    Wrap(ArrowR->OnClick()).Subscribe(this, [this] { Step(1); });
    InputMonitor::Instance()->RegisterPrioritySelectable(true, ArrowR->GetSceneObject());
    outside = TryFind("Stand%Outside");
    showroom = TryFind("Stand%Showroom");
    OnEnter().Subscribe(this, [this] { Enter(); });
    OnLeave().Subscribe(this, [this] {
        ShowOutside(false);
        if (SingletonUtil::CreatableSingletonOnPlayMode())
            VirtualCameraManager::Instance()->StartNormalCamera();
    });
}

void Gallary::TrainInnerViewState::Enter() {
    param = Params().Get<Param>();
    UIAnimUtil::UIAnimOut(view->switchButton);
    ShowOutside(true);
    LookFrom(0, 0);
    for (const Ref<ButtonElement>& arrow : {ArrowL, ArrowR})
        arrow->GetSceneObject()->SetActive(param->cams.size() > 1);
}

void Gallary::TrainInnerViewState::ShowOutside(bool isShown) {
    if (outside) outside->SetActive(isShown);
    if (showroom) showroom->SetActive(!isShown);
}

void Gallary::TrainInnerViewState::Step(int by) {
    int count = int(param->cams.size());
    LookFrom((index + count + by) % count, 1);
}

void Gallary::TrainInnerViewState::LookFrom(int newIndex, float seconds) {
    index = newIndex;
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    manager.ChangeCamera(param->cams[std::size_t(index)], seconds);
    manager.StartLookAround([](LookAroundState& look) { look.SetResetTransform(true); });
}
