#pragma once

#include "game/puzzle/PuzzleMode.h"

namespace Zelk {
class UISimpleSlicedImage;
}

/// What lies over the kit.
class PuzzleMode::UIRoot final : public Engine::Component {
public:
    static const Engine::Type<UIRoot> type;

    /// Of the picture on the box.
    Engine::Ref<Engine::SceneObject> ScreenshotImageParent() const;

    // Bound.
    Engine::Ref<Zelk::UISimpleSlicedImage> ScreenshotImage;
    Engine::Ref<Engine::SceneObject> Buttons;  // All of the following.
    Engine::Ref<ButtonElement> ReturnButton;
    Engine::Ref<ButtonElement> RedoButton;
    Engine::Ref<ButtonElement> UndoButton;
    Engine::Ref<ButtonElement> ViewButton;
    Engine::Ref<ButtonElement> HintButton;
    Engine::Ref<ButtonElement> ZoomButton;
    Engine::Ref<ButtonElement> RotateLeftButton;
    Engine::Ref<ButtonElement> RotateRightButton;
    Engine::Ref<ButtonElement> TutorialButton;
    Engine::Ref<Engine::SceneObject> PartsInfo;
    Engine::Ref<Engine::SceneObject> PartsInfoText;
    Engine::Ref<PuzzleModePartsUI> PartsUI;
    Engine::Ref<UIResultRoot> resultView;
    // For pictures of the finished kit.
    Engine::Ref<ButtonElement> ShutterButton;
    Engine::Ref<Engine::Joystick> joystick;
    Engine::Ref<Engine::Joystick> joystickCamera;
};

/// The player's time, and the way back.
class PuzzleMode::UIResultRoot final : public Engine::Component {
public:
    static const Engine::Type<UIResultRoot> type;

    // Bound.
    Engine::Ref<ButtonElement> ReturnButton;
    Engine::Ref<Engine::SceneObject> TimeText;
};
