#include "game/puzzle/PuzzleScreens.h"

#include "engine/ui/controls/Joystick.h"
#include "game/common/elements/ButtonElement.h"
#include "game/puzzle/PuzzleModePartsUI.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/images/UISimpleImages.h"

using namespace Engine;

using UIRoot = PuzzleMode::UIRoot;
using UIResultRoot = PuzzleMode::UIResultRoot;

const Type<UIRoot> UIRoot::type{
    "PuzzleMode.UIRoot",
    Component::type,
    {{"ScreenshotImage", &UIRoot::ScreenshotImage, Bind{"%Screenshot%Image"}},
     {"Buttons", &UIRoot::Buttons, Bind{"%MenuButton"}},
     {"ReturnButton", &UIRoot::ReturnButton, Bind{"%MenuButton%ReturnButton"}},
     {"RedoButton", &UIRoot::RedoButton, Bind{"%RedoButton"}},
     {"UndoButton", &UIRoot::UndoButton, Bind{"%UndoButton"}},
     {"ViewButton", &UIRoot::ViewButton, Bind{"%ViewButton"}},
     {"HintButton", &UIRoot::HintButton, Bind{"%HintButton"}},
     {"ZoomButton", &UIRoot::ZoomButton, Bind{"%ZoomButton"}},
     {"RotateLeftButton", &UIRoot::RotateLeftButton, Bind{"%RotateLeftButton"}},
     {"RotateRightButton", &UIRoot::RotateRightButton, Bind{"%RotateRightButton"}},
     {"TutorialButton", &UIRoot::TutorialButton, Bind{"%TutorialButton"}},
     {"PartsInfo", &UIRoot::PartsInfo, Bind{"%PartsInfo"}},
     {"PartsInfoText", &UIRoot::PartsInfoText, Bind{"%PartsInfo%Text"}},
     {"PartsUI", &UIRoot::PartsUI, Bind{"%PartsUI"}},
     {"resultView", &UIRoot::resultView, Bind{"%ResultView"}},
     {"ShutterButton", &UIRoot::ShutterButton, Bind{"%ShutterButton"}},
     {"joystick", &UIRoot::joystick, Bind{"%Joystick"}},
     {"joystickCamera", &UIRoot::joystickCamera, Bind{"%JoystickCamera"}}}};

const Type<UIResultRoot> UIResultRoot::type{
    "PuzzleMode.UIResultRoot",
    Component::type,
    {{"ReturnButton", &UIResultRoot::ReturnButton, Bind{"%ReturnButton"}},
     {"TimeText", &UIResultRoot::TimeText, Bind{"%ClearTime%TimeText"}}}};

Ref<SceneObject> UIRoot::ScreenshotImageParent() const { return Zelk::Parent(ScreenshotImage); }
