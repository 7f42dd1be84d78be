#include "layout_mode/LayoutScreens.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Toggle.h"
#include "front_end/elements/ButtonElement.h"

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

void SelectedUI::SetSelectMode() const {
    for (const Ref<SceneObject>& each :
         {RotateL, RotateR, TouchArea, DeleteButton->GetSceneObject(), ZoomUpButton->GetSceneObject()})
        each->SetActive(true);
}

void SelectedUI::SetPlacingMode() const {
    for (const Ref<SceneObject>& each :
         {RotateL, RotateR, TouchArea, DeleteButton->GetSceneObject(), ZoomUpButton->GetSceneObject(),
          CameraButton->GetSceneObject(), BanMark})
        each->SetActive(false);
}
