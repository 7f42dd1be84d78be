/*
 * Ties the fields of three groups of controls to the names of their elements, and switches the
 * controls around a selected thing by what is selected. The types are plain tables of fields; only
 * SelectedUI::Show has logic, and it needs the fields to be bound already.
 */
#include "game/layout/LayoutScreens.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Toggle.h"
#include "game/common/elements/ButtonElement.h"

using namespace Engine;

// A new control needs its field, an entry here and, if it depends on the selection, a row in
// SelectedUI::Show.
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

void SelectedUI::Show(Mode mode) const {
    // Leave does not touch the object, so whatever state it was given elsewhere stays.
    enum Change { Leave, Hide, Show };
    // The columns follow the numbers of Mode from 0 on, so a new mode needs a column in each row,
    // and its place matters.
    const struct {
        Ref<SceneObject> key;
        Change changes[3];  // By mode.
    } keys[] = {
        // A structure, a car, something from the palette
        {RotateL, {Show, Hide, Hide}},
        {RotateR, {Show, Hide, Hide}},
        {TouchArea, {Show, Show, Hide}},
        {DeleteButton->GetSceneObject(), {Show, Show, Hide}},
        {ZoomUpButton->GetSceneObject(), {Show, Hide, Hide}},
        // Only photographers have it.
        {CameraButton->GetSceneObject(), {Leave, Hide, Hide}},
        {BanMark, {Leave, Leave, Hide}},
    };
    // For a car, the second column keeps TouchArea and DeleteButton, hides the turning, zoom and
    // camera buttons, and leaves BanMark as it is. The third column hides everything.
    for (const auto& [key, changes] : keys)
        if (Change change = changes[int(mode)]; change != Leave) key->SetActive(change == Show);
}
