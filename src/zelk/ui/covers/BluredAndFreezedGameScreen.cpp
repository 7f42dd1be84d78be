#include "zelk/ui/covers/BluredAndFreezedGameScreen.h"

#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<BluredAndFreezedGameScreen> BluredAndFreezedGameScreen::type{"Zelk::BluredAndFreezedGameScreen",
                                                                        Component::type};

const Ref<BluredAndFreezedGameScreen>& BluredAndFreezedGameScreen::Instance() {
    using Layer = BluredAndFreezedGameScreenCanvasManager;
    return Layer::AddSingletonManager<BluredAndFreezedGameScreen>(nullptr, Layer::MatchParent::MatchParent);
}

void BluredAndFreezedGameScreen::OnCreate() {
    colorAlphaZeroMat = New<Material>(Shader::TryFind("Zelk/UI/TexZeroAlpha"));
    shutoutMat = New<Material>(Shader::TryFind("Zelk/UI/Shutout"));
    img = GetSceneObject()->AddComponent<RawImage>();
    img->SetRaycastTarget(false);
    img->SetEnabled(false);
    copies = ScreenCopyManager::Instance()->Register(-1)->BindTo(this);
    brpc.OnEnabled().Subscribe(this, [this](bool isWanted) {
        if (isWanted) Begin();
    });
}

void BluredAndFreezedGameScreen::Begin() {
    // A request that was away for a moment finds the same picture.
    constexpr int moment = 4;
    if (counter > moment) target.Capture(1);
    img->SetTexture(target.Texture());
    img->SetEnabled(true);
}

void BluredAndFreezedGameScreen::OnUpdate() {
    counter = brpc.Enabled() ? 0 : counter + 1;
    copies->SetEnabled(brpc.Enabled() && !cam);
    if (!brpc.Enabled() && cam) {
        std::exchange(cam, nullptr)->SetEnabled(true);
        CameraHolder::Set();
    }
    if (!img->IsEnabled() || cam) return;

    // Quick where much of the game can be seen.
    float step = TimeManager::SmoothUnscaledDeltaTimef() * ((1 - alpha) * 8 + 0.1f);
    alpha = Clamp01(alpha + (brpc.Enabled() ? step : -step));
    img->SetColor(Color::White().WithAlpha(alpha));
    img->SetEnabled(alpha > 0 || brpc.Enabled());
    img->SetMaterial(alpha < 1 ? colorAlphaZeroMat : shutoutMat);
    if (alpha < 1) return;
    cam = CameraHolder::Main();
    if (cam) cam->SetEnabled(false);
    CameraHolder::Set();
}

}  // namespace Zelk
