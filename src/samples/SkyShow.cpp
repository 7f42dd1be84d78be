#include "engine/base/Time.h"
#include "engine/lighting/Environment.h"
#include "engine/scene/Component.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "zelk/core/numbers/UtilFun.h"
#include "zelk/rendering/materials/SpecShaderManager.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/skies/Sun.h"
#include "zelk/rendering/skies/SunsetPass.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: a day at the sea that passes in a minute, under the sky around the viewer or, at the touch of a
/// button, under a flat one, or a simple one that is put together of parts in the scene's file. Shows how a
/// scene moves the sun, lets clouds come and go, and has its light follow.
class SkyShow final : public Component {
public:
    static const Type<SkyShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void ShowForm();
    void MoveClouds();
    void MoveSun();
    void ShineFrom(Vector3 sun);

    // Saved.
    float minutesPerDay = 1;
    /// As a share of the day, from midnight on.
    float time = 0.2f;
    Ref<SunsetPass> round;
    Ref<Sky2DPass> flat;
    Ref<Sun> simple;
    // The light of the world at three times of the day, and what is made of them.
    Ref<Environment> day;
    Ref<Environment> evening;
    Ref<Environment> night;
    Ref<Environment> now;
    /// Runs from left to right and begins anew.
    Ref<Transform> train;

    // Bound.
    Ref<Button> formButton;

    // This run only.
    int form = 0;  // In the order above.
    SpecShaderManager::SpecKind specBefore = SpecShaderManager::LOW;
};

const Type<SkyShow> SkyShow::type{"SkyShow",
                                  Component::type,
                                  {{"minutesPerDay", &SkyShow::minutesPerDay},
                                   {"time", &SkyShow::time},
                                   {"round", &SkyShow::round},
                                   {"flat", &SkyShow::flat},
                                   {"simple", &SkyShow::simple},
                                   {"day", &SkyShow::day},
                                   {"evening", &SkyShow::evening},
                                   {"night", &SkyShow::night},
                                   {"now", &SkyShow::now},
                                   {"train", &SkyShow::train},
                                   {"formButton", &SkyShow::formButton, Bind{":UI%Form"}}}};

namespace {

/// Between two times of the day there is one kind of clouds, which form and dissolve again.
struct Weather {
    float from;
    float until;
    Clouds::Kind kind;
    float amount;
};
constexpr Weather weathers[] = {{0.12f, 0.36f, Clouds::Kind::Circle, 0.5f},
                                {0.36f, 0.51f, Clouds::Kind::Cumulus, 0.5f},
                                {0.51f, 0.66f, Clouds::Kind::Cumulonibmus, 0.5f},
                                {0.66f, 0.90f, Clouds::Kind::Radiatus, 0.5f}};

float Step(float from, float to, float value) { return Clamp01((value - from) / (to - from)); }

EnvironmentSettings Mix(EnvironmentSettings a, const EnvironmentSettings& b, float share) {
    for (auto color : {&EnvironmentSettings::sunColor, &EnvironmentSettings::ambientSky,
                       &EnvironmentSettings::ambientEquator, &EnvironmentSettings::ambientGround,
                       &EnvironmentSettings::skyTop, &EnvironmentSettings::skyHorizon,
                       &EnvironmentSettings::sunGlow, &EnvironmentSettings::glassBright})
        a.*color = Engine::Mix(a.*color, b.*color, share);
    for (auto number : {&EnvironmentSettings::sunStrength, &EnvironmentSettings::haze,
                        &EnvironmentSettings::lampStrength, &EnvironmentSettings::emissionStrength})
        a.*number = Engine::Mix(a.*number, b.*number, share);
    return a;
}

}  // namespace

void SkyShow::OnStart() {
    BindProperties(this);
    formButton->OnClick().Subscribe(this, [this] {
        form = (form + 1) % 3;
        ShowForm();
    });
    ShowForm();
    // So that the sky is drawn often enough for a short day.
    specBefore = SpecShaderManager::Instance()->Spec();
    SpecShaderManager::Instance()->SetSpec(SpecShaderManager::HIGH);
}

void SkyShow::OnDestroy() { SpecShaderManager::Instance()->SetSpec(specBefore); }

void SkyShow::ShowForm() {
    const Ref<SceneObject> cameras[] = {round->GetSceneObject(), flat->GetSceneObject(),
                                        simple->GetSceneObject()};
    for (int i = 0; i < 3; i++) cameras[i]->SetActive(i == form);
    constexpr const char* next[] = {"text/ひらたいそら", "text/かんたんなそら", "text/まるいそら"};
    TextUtil::SetTextLocalized(formButton->GetSceneObject()->TryGetComponentInChildren<Text>(), next[form]);
}

void SkyShow::OnUpdate() {
    time = std::fmod(time + Time::Delta() / (60 * minutesPerDay), 1.f);
    MoveClouds();
    MoveSun();
    Vector3 place = train->LocalPosition();
    place.x = std::fmod(place.x + 90 + 5 * Time::Delta(), 180.f) - 90;
    train->SetLocalPosition(place);
}

void SkyShow::MoveClouds() {
    Clouds::Kind kind = Clouds::Kind::None;
    float amount = 0;
    for (const Weather& weather : weathers) {
        if (time < weather.from || time >= weather.until) continue;
        kind = weather.kind;
        float share = Step(weather.from, weather.until, time);
        amount = weather.amount * UtilFun::Smoothstep(0, 0.18f, share) * UtilFun::Smoothstep(1, 0.82f, share);
    }
    round->cloudKind = flat->cloudKind = kind;
    round->cloudAmount = flat->cloudAmount = amount;
    round->windRot = flat->windRot = 2 * pi * time;
}

void SkyShow::MoveSun() {
    // Near the horizon the sun takes its time.
    float angle = 2 * pi * time + 0.25f * std::sin(4 * pi * time);
    float up = -std::cos(angle), right = -std::sin(angle);
    simple->sunPosition = flat->sunPosition = {0.2f + 0.6f * right, up * (up > 0 ? 4.f : 3.f)};

    // It rises on the left and sets on the right. While it stands above the viewer, nobody sees its way turn.
    float aside = 14 * UtilFun::Smoothstep(0.35f, 0.65f, time) - 5;
    round->sunRatationAxis = Quaternion::Euler({0, aside, 0}) * Vector3::Right();
    round->sunPosition = Degrees(angle) * (time < 0.5f ? -1.f : 1.f);
    ShineFrom(Quaternion::Euler({0, aside, 0}) * Vector3{0, up, std::abs(right)});
}

void SkyShow::ShineFrom(Vector3 sun) {
    float height = sun.y * 4;
    EnvironmentSettings light = Mix(night->Settings(), evening->Settings(), Step(-1.2f, 0, height));
    light = Mix(light, day->Settings(), Step(0.2f, 2, height));
    // In steps of half a degree, since each has all shadows drawn anew.
    light.sunAzimuth = std::round(2 * Degrees(std::atan2(sun.x, sun.z))) / 2 + (sun.y < 0 ? 180.f : 0.f);
    light.sunHeight = std::max(std::round(2 * Degrees(std::asin(std::abs(sun.y)))) / 2, 6.f);
    if (sun.y < 0) {
        light.sunColor = night->sunColor;
        light.sunStrength = night->sunStrength;
    }
    // From the sun to the moon there is a moment without either.
    light.sunStrength *= Step(0, 0.12f, std::abs(sun.y));
    now->SetSettings(light);
}
