#include "zelk/input/cameras/KinomaShaker.h"

#include "zelk/core/numbers/RandExt.h"
#include "zelk/core/numbers/UtilFun.h"

namespace Zelk {

const Type<KinomaShaker> KinomaShaker::type{"Zelk::KinomaShaker",
                                            CameraExtension::type,
                                            {
                                                {"magnitude", &KinomaShaker::magnitude},
                                                {"duration", &KinomaShaker::duration},
                                                {"frequency", &KinomaShaker::frequency},
                                            },
                                            {.onePerObject = true}};

void KinomaShaker::Shake(float newDuration, float newMagnitude, float newFrequency) {
    time = 0;
    duration = newDuration;
    magnitude = newMagnitude;
    frequency = newFrequency;
    constexpr float reach = 13;
    do {
        for (int axis = 0; axis < 3; axis++) randomPos[axis] = RandExt::Range(Xor128::Instance(), -1.f, 1.f);
    } while (SquaredLength(randomPos) > 1);
    randomPos *= reach;
}

void KinomaShaker::AfterStage(const VirtualCamera& /*camera*/, CameraStage stage, CameraState& state,
                              float dt) {
    if (stage != CameraStage::Aim || time >= duration) return;
    float left = 1 - time / duration;
    float strength = magnitude * left * left * left;
    for (int axis = 0; axis < 3; axis++)
        state.positionCorrection[axis] += strength * UtilFun::SNoise({randomPos[axis], time * frequency});
    time += std::max(dt, 0.f);
}

}  // namespace Zelk
