#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"

/// The screen for the player's settings. They are saved as he changes them.
class Option final : public Engine::Component {
public:
    static const Engine::Type<Option> type;

private:
    void OnStart() override;
    void ShowLanguage();
    void ShowVolumes();
    void ShowCamera();
    void ListenToButtons();

    // Bound.
    Engine::Ref<Engine::Slider> SESlider;
    Engine::Ref<Engine::Slider> BGMSlider;
    Engine::Ref<Engine::Toggle> JapaneaseToggle;
    Engine::Ref<Engine::Toggle> EnglishToggle;
    Engine::Ref<Engine::Toggle> CameraHorizontalToggle;
    Engine::Ref<Engine::Toggle> CameraVerticalToggle;
    Engine::Ref<Engine::SceneObject> StaffrollButton;
    Engine::Ref<Engine::SceneObject> LicenseButton;
    Engine::Ref<Engine::SceneObject> ScreenSize;  // Hidden.
    Engine::Ref<Engine::Toggle> FullScreen;
};
