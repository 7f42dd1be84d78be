/*
 * Makes the screen black with a camera that draws no objects and only clears. The requests in brpc
 * switch its scene object on and off, and hide the UI at the same time.
 */
#include "zelk/app/display/BlackScreen.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/display/DummyCamera.h"
#include "zelk/rendering/capture/UIHiddenManager.h"

namespace Zelk {

const Type<BlackScreen> BlackScreen::type{"Zelk::BlackScreen", Component::type};

const Ref<BlackScreen>& BlackScreen::Instance() { return SingletonUtil::Require<BlackScreen>(); }

void BlackScreen::InitializeInstance() {
    Ref<Camera> camera = GetSceneObject()->AddComponent<Camera>();
    DummyCamera::OffSettings(*camera);
    camera->cullingMask = 0;
    camera->clearMode = ClearMode::Color;
    camera->depth = 32767;
    UIHiddenManager::Instance()->Register(true)->BindTo(brpc.OnEnabled());
    // The present state comes at once, so without a request the object goes inactive here.
    brpc.OnEnabled().Subscribe(this, [this](bool isBlack) { GetSceneObject()->SetActive(isBlack); });
}

}  // namespace Zelk
