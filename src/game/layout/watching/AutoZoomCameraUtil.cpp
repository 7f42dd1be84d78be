#include "game/layout/watching/AutoZoomCameraUtil.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Transform.h"
#include "zelk/core/numbers/RandExt.h"

using namespace Engine;
using Zelk::Xor128;
using Zelk::RandExt::Range;

void AutoZoomCameraUtil::Start(const Ref<VirtualCamera>& camera, Kind newKind) {
    End();
    cam = camera;
    kind = newKind;
    step = 0;
    firstFov = startFov = targetFov = camera->lens.fieldOfView;
    if (kind == Kind::Zoom) {
        startFov *= Range(Xor128::Instance(), 0.5f, 1.f);
        targetFov *= Range(Xor128::Instance(), 0.25f, 1.f);
    } else {
        float firstRot = camera->GetTransform()->LocalRotation().ToEuler().y;
        // To the side on which the layout is.
        float side = Dot(camera->GetTransform()->Right(), camera->GetTransform()->Position()) < 0 ? 1 : -1;
        startRot = firstRot + side * float(Range(Xor128::Instance(), -15, 15));
        targetRot = firstRot + side * float(Range(Xor128::Instance(), 30, 75));
        if (Range(Xor128::Instance(), 0, 2) == 0) std::swap(startRot, targetRot);
    }
    Apply();
}

void AutoZoomCameraUtil::Update(float seconds) {
    if (!cam) return;
    step += seconds;
    Apply();
}

void AutoZoomCameraUtil::Apply() {
    constexpr float sec = 10;
    float share = Clamp01(step / sec);
    cam->lens.fieldOfView = Mix(startFov, targetFov, share);
    if (kind != Kind::Rotate) return;  // Its aim is its own.
    const Ref<Transform>& place = cam->GetTransform();
    Vector3 turn = place->LocalRotation().ToEuler();
    place->SetLocalRotation(Quaternion::Euler({turn.x, Mix(startRot, targetRot, share), turn.z}));
}

void AutoZoomCameraUtil::End() {
    if (cam) cam->lens.fieldOfView = firstFov;
    cam = nullptr;
}
