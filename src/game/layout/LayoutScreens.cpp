#include "game/layout/LayoutScreens.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Toggle.h"
#include "game/common/elements/ButtonElement.h"

using namespace Engine;

const Type<SelectedUI> SelectedUI::type{"SelectedUI",
                                        {{"object", &SelectedUI::object, Bind{""}},
                                         {"RotateL", &SelectedUI::RotateL, Bind{"%RotateL"}},
                                         {"RotateR", &SelectedUI::RotateR, Bind{"%RotateR"}},
                                         {"TouchArea", &SelectedUI::TouchArea, Bind{"%TouchArea"}},
                                         {"DeleteButton", &SelectedUI::DeleteButton, Bind{"%DeleteButton"}},
                                         {"ZoomUpButton", &SelectedUI::ZoomUpButton, Bind{"%ZoomUpButton"}},
                                         {"CameraButton", &SelectedUI::CameraButton, Bind{"%CameraButton"}},
                                         {"BanMark", &SelectedUI::BanMark, Bind{"%BanMark"}}}};

const Type<CameraButtonsUI> CameraButtonsUI::type{
    "CameraButtonsUI",
    {{"object", &CameraButtonsUI::object, Bind{""}},
     {"FarCameraButton", &CameraButtonsUI::FarCameraButton, Bind{"%FarCameraButton"}},
     {"AutoCameraButton", &CameraButtonsUI::AutoCameraButton, Bind{"%AutoCameraButton"}},
     {"TrainCameraButton", &CameraButtonsUI::TrainCameraButton, Bind{"%TrainCameraButton"}},
     {"CameramanCameraButton", &CameraButtonsUI::CameramanCameraButton, Bind{"%CameramanCameraButton"}}}};

const Type<ChangeEnvUI> ChangeEnvUI::type{
    "ChangeEnvUI",
    {{"object", &ChangeEnvUI::object, Bind{""}},
     {"DayTimeToggle", &ChangeEnvUI::DayTimeToggle, Bind{"%DayTimeToggle"}},
     {"EveningToggle", &ChangeEnvUI::EveningToggle, Bind{"%EveningToggle"}},
     {"NightToggle", &ChangeEnvUI::NightToggle, Bind{"%NightToggle"}}}};

static void Show(std::initializer_list<Ref<SceneObject>> objects, bool isShown) {
    for (const Ref<SceneObject>& each : objects) each->SetActive(isShown);
}

void SelectedUI::SetSelectMode() const {
    Show({RotateL, RotateR, TouchArea, DeleteButton->GetSceneObject(), ZoomUpButton->GetSceneObject()}, true);
}

void SelectedUI::SetTrainSelectMode() const {
    Show({RotateL, RotateR, ZoomUpButton->GetSceneObject(), CameraButton->GetSceneObject()}, false);
    Show({TouchArea, DeleteButton->GetSceneObject()}, true);
}

void SelectedUI::SetPlacingMode() const {
    Show({RotateL, RotateR, TouchArea, DeleteButton->GetSceneObject(), ZoomUpButton->GetSceneObject(),
          CameraButton->GetSceneObject(), BanMark},
         false);
}
