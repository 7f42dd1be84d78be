#include "layout_mode/LayoutScreens.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Toggle.h"
#include "front_end/elements/ButtonElement.h"
#include "scene_objects/BindExt.h"

using namespace Engine;
using Zelk::Bind;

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
