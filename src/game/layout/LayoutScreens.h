#pragma once

#include "engine/base/Type.h"
#include "engine/scene/Fwd.h"
#include "engine/ui/Fwd.h"
#include "game/common/Fwd.h"

// Pieces of the layout's UI that several states use, each found below an object of that UI.

/// Stands around the model that the player has taken.
struct SelectedUI {
    static const Engine::Type<SelectedUI> type;

    /// For a structure that stands on the layout.
    void SetSelectMode() const { Show(Mode::Select); }
    /// For cars on their track: they cannot be turned.
    void SetTrainSelectMode() const { Show(Mode::TrainSelect); }
    /// For something that comes from the palette: nothing to press.
    void SetPlacingMode() const { Show(Mode::Placing); }

    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<Engine::SceneObject> RotateL;
    Engine::Ref<Engine::SceneObject> RotateR;
    Engine::Ref<Engine::SceneObject> TouchArea;
    Engine::Ref<ButtonElement> DeleteButton;
    Engine::Ref<ButtonElement> ZoomUpButton;
    /// Looks through the eyes of a photographer.
    Engine::Ref<ButtonElement> CameraButton;
    /// Says that it cannot stay where it is.
    Engine::Ref<Engine::SceneObject> BanMark;

private:
    enum class Mode { Select, TrainSelect, Placing };
    void Show(Mode mode) const;
};

/// From where one looks at the layout.
struct CameraButtonsUI {
    static const Engine::Type<CameraButtonsUI> type;

    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<ButtonElement> FarCameraButton;
    Engine::Ref<ButtonElement> AutoCameraButton;
    Engine::Ref<ButtonElement> TrainCameraButton;
    Engine::Ref<ButtonElement> CameramanCameraButton;
};

/// The times of day; one of them is on.
struct ChangeEnvUI {
    static const Engine::Type<ChangeEnvUI> type;

    Engine::Ref<Engine::SceneObject> object;
    Engine::Ref<Engine::Toggle> DayTimeToggle;
    Engine::Ref<Engine::Toggle> EveningToggle;
    Engine::Ref<Engine::Toggle> NightToggle;
};
