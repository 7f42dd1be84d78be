/*
 * Fits the object's own rectangle to the target's in each late update, and leaves it alone while
 * there is no target.
 */
#include "samples/TestFitToUI.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;

const Type<TestFitToUI> TestFitToUI::type{"TestFitToUI", Component::type, {{"target", &TestFitToUI::target}}};

void TestFitToUI::OnLateUpdate() {
    if (target) Zelk::FitTo(GetSceneObject()->TryGetComponent<RectTransform>(), target);
}
