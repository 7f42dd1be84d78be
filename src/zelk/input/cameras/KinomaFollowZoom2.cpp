#include "zelk/input/cameras/KinomaFollowZoom2.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/time/FramerateManager.h"
#include "zelk/input/cameras/IKinomaFollowZoom2ScaleFactor.h"

namespace Zelk {

const Type<KinomaFollowZoom2> KinomaFollowZoom2::type{
    "Zelk::KinomaFollowZoom2",
    CameraExtension::type,
    {
        {"EnableSize", &KinomaFollowZoom2::EnableSize},
        {"Width", &KinomaFollowZoom2::Width},
        {"Height", &KinomaFollowZoom2::Height},
        {"Inside", &KinomaFollowZoom2::Inside},
        {"Scale", &KinomaFollowZoom2::Scale},
        {"Damping", &KinomaFollowZoom2::Damping},
        {"MinFOV", &KinomaFollowZoom2::MinFOV},
        {"MaxFOV", &KinomaFollowZoom2::MaxFOV},
        {"MinOrthographicSize", &KinomaFollowZoom2::MinOrthographicSize},
        {"MaxOrthographicSize", &KinomaFollowZoom2::MaxOrthographicSize},
    },
    {.onePerObject = true}};

void KinomaFollowZoom2::OnStart() {
    framerateUpdater = FramerateManager::Instance()->RegisterUpper()->BindTo(GetSceneObject());
}

void KinomaFollowZoom2::MultScale(float factor) {
    if ((factor < 1 && !isLowerLimit) || (factor > 1 && !isUpperLimit)) Scale *= factor;
}

KinomaFollowZoom2::Zoom KinomaFollowZoom2::ForSize(const CameraState& state, float dt) const {
    if (!state.lookAtPoint || dt < 0 || Damping <= 0) return {previousZoom, previousZoom};
    constexpr float least = 1e-4f;
    float distance = Distance(state.Position(), *state.lookAtPoint);
    if (distance <= least) return {0, 0};

    auto heightOf = [distance](float degrees) { return 2 * distance * std::tan(Radians(degrees / 2)); };
    auto degreesOf = [distance](float height) { return 2 * Degrees(std::atan(height / (2 * distance))); };
    float fromWidth = Scale * Width / state.lens.aspect, fromHeight = Scale * Height;
    float height = Inside ? std::min(fromWidth, fromHeight) : std::max(fromWidth, fromHeight);
    height = std::clamp(height, heightOf(MinFOV), heightOf(MaxFOV));
    float previous = heightOf(previousZoom);
    return {degreesOf(height), degreesOf(previous + Damped(height - previous, Damping, dt))};
}

KinomaFollowZoom2::Zoom KinomaFollowZoom2::ForLens(float own, float dt) const {
    if (dt < 0 || Damping <= 0) return {previousZoom, previousZoom};
    float wanted = own * Scale;
    if (!CameraBrain::Enabled().empty()) {
        const Ref<SceneObject>& output = CameraBrain::Enabled().front()->GetSceneObject();
        if (auto bent = output->TryGetComponent<IKinomaFollowZoom2ScaleFactor>())
            wanted *= bent->ScaleFactor();
    }
    return {wanted, previousZoom + Damped(wanted - previousZoom, Damping, dt)};
}

void KinomaFollowZoom2::AfterStage(const VirtualCamera& /*camera*/, CameraStage stage, CameraState& state,
                                   float dt) {
    if (stage != CameraStage::Body) return;
    CameraLens& lens = state.lens;
    float& own = lens.isOrthographic ? lens.orthographicSize : lens.fieldOfView;
    if (std::exchange(resetZoom, false) || previousZoom == 0) previousZoom = own;

    Zoom zoom = EnableSize ? ForSize(state, dt) : ForLens(own, dt);
    float least = lens.isOrthographic ? MinOrthographicSize : MinFOV;
    float most = lens.isOrthographic ? MaxOrthographicSize : MaxFOV;
    isLowerLimit = zoom.wanted <= least;
    isUpperLimit = zoom.wanted >= most;
    own = std::clamp(zoom.now, least, most);
    if (framerateUpdater) framerateUpdater->SetEnabled(std::abs(own - previousZoom) > 0.01f);
    previousZoom = own;
}

}  // namespace Zelk
