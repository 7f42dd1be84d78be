#include "game/screens/options/Option.h"

#include "zelk/app/program/LanguageSetting.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/sound/AudioVolumeSettings.h"
#include "zelk/input/cameras/CameraOperationSettings.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"

using namespace Zelk;
using UISimpleButtonExt::OnClick;

const Type<Option> Option::type{
    "Option",
    Component::type,
    {{"SESlider", &Option::SESlider, Bind{"%SESlider"}},
     {"BGMSlider", &Option::BGMSlider, Bind{"%BGMSlider"}},
     {"JapaneaseToggle", &Option::JapaneaseToggle, Bind{"%JapaneaseToggle"}},
     {"EnglishToggle", &Option::EnglishToggle, Bind{"%EnglishToggle"}},
     {"CameraHorizontalToggle", &Option::CameraHorizontalToggle, Bind{"%CameraHorizontalToggle"}},
     {"CameraVerticalToggle", &Option::CameraVerticalToggle, Bind{"%CameraVerticalToggle"}},
     {"StaffrollButton", &Option::StaffrollButton, Bind{"%StaffrollButton"}},
     {"LicenseButton", &Option::LicenseButton, Bind{"%LicenseButton"}},
     {"ScreenSize", &Option::ScreenSize, Bind{"%ScreenSize"}},
     {"FullScreen", &Option::FullScreen, Bind{"%FullScreen"}}}};

void Option::OnStart() {
    BindProperties(this);
    ShowLanguage();
    ShowVolumes();
    ShowCamera();
    ScreenSize->SetActive(false);
    ListenToButtons();
    InputMonitor::Instance()->RegisterPrioritySelectable(true, BGMSlider->GetSceneObject());
    InputMonitor::Instance()->SetCursor("Pin");
    InputMonitor::Instance()->SetCursorAnim(true);
}

void Option::ShowLanguage() {
    bool isJapanese = LanguageSetting::Instance()->Language() == SystemLanguage::Japanese;
    (isJapanese ? JapaneaseToggle : EnglishToggle)->SetOnQuietly(true);
    auto choose = [this](const Ref<Toggle>& toggle, SystemLanguage language) {
        toggle->OnChanged().Subscribe(this, [language](bool isOn) {
            if (isOn) LanguageSetting::Instance()->SetLanguage(language);
        });
    };
    choose(JapaneaseToggle, SystemLanguage::Japanese);
    choose(EnglishToggle, SystemLanguage::English);
}

void Option::ShowVolumes() {
    auto show = [this](const Ref<Slider>& slider, const char* group) {
        slider->SetValueQuietly(AudioVolumeSettings::Instance()->GetVolume0To1(group));
        slider->OnChanged().Subscribe(
            this, [group](float value) { AudioVolumeSettings::Instance()->SetVolume0To1(group, value); });
    };
    show(SESlider, "SE");
    show(BGMSlider, "BGM");
}

void Option::ShowCamera() {
    CameraOperationSettings& settings = *CameraOperationSettings::Instance();
    CameraHorizontalToggle->SetOnQuietly(settings.InvertLeftAndRight());
    CameraVerticalToggle->SetOnQuietly(settings.InvertUpAndDown());
    CameraHorizontalToggle->OnChanged().Subscribe(
        this, [](bool isOn) { CameraOperationSettings::Instance()->SetInvertLeftAndRight(isOn); });
    CameraVerticalToggle->OnChanged().Subscribe(
        this, [](bool isOn) { CameraOperationSettings::Instance()->SetInvertUpAndDown(isOn); });
}

void Option::ListenToButtons() {
    constexpr const char* wayOn = "Option.WayOn";  // The one that the player has gone from here.
    SceneTransitionManager::Parameters before =
        SceneTransitionManager::Instance()->GetCurrentSceneParameter();
    auto lead = [&](const Ref<SceneObject>& button, const char* scene) {
        OnClick(button).Subscribe(this, [scene] {
            auto parameters = std::make_shared<ParameterDictionary>();
            parameters->StoreString(wayOn, scene);
            SceneTransitionManager::Instance()->SetCurrentSceneParameter(parameters, true);
            SceneTransitionManager::Instance()->PushScene(scene);
        });
        // When he comes back, a gamepad goes on from there.
        if (before && before->FetchString(wayOn) == scene)
            InputMonitor::Instance()->RegisterPrioritySelectable(true, button, 1);
    };
    lead(StaffrollButton, "Staffroll");
    lead(LicenseButton, "Licenses");
}
