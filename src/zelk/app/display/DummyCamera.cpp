/*
 * Keeps one camera on an inactive object and lends it out with fresh settings. Whatever a caller
 * activates is switched off again at the end of the frame.
 */
#include "zelk/app/display/DummyCamera.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/program/ApplicationUtil.h"

namespace Zelk {

const Type<DummyCamera> DummyCamera::type{"Zelk::DummyCamera", Component::type};

const Ref<DummyCamera>& DummyCamera::Instance() { return SingletonUtil::Require<DummyCamera>(); }

void DummyCamera::InitializeInstance() {
    _cam = GetSceneObject()->AddComponent<Camera>();
    GetSceneObject()->SetActive(false);
    ApplicationUtil::OnEndOfFrame().Subscribe(this, [this] { GetSceneObject()->SetActive(false); });
}

Ref<Camera> DummyCamera::UseTempCamera() {
    // An earlier caller's settings and projection go first; OffSettings follows, so that its
    // switches have the last word.
    _cam->SetSettings({});
    _cam->ResetProjection();
    OffSettings(*_cam);
    _cam->GetTransform()->SetPosition({0, 0, -10});
    _cam->GetTransform()->LookAt({});
    return _cam;
}

void DummyCamera::OffSettings(Camera& camera) {
    camera.hasShadows = false;
    camera.smoothsEdges = false;
    camera.hasPhotoFinish = false;
}

}  // namespace Zelk
