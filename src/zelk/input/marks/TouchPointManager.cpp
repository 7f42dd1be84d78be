#include "zelk/input/marks/TouchPointManager.h"

#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Shader.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Graphic.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/rendering/capture/ScreenCopyManager.h"
#include "zelk/scene_objects/FindObjects.h"

namespace Zelk {

const Type<TouchPointManager> TouchPointManager::type{
    "Zelk::TouchPointManager", Object::type, {}, {.startUp = 0}};
const Type<TouchPointMirror> TouchPointMirror::type{
    "Zelk::TouchPointMirror", Component::type, {{"view", &TouchPointMirror::view}}};

const Ref<TouchPointManager>& TouchPointManager::Instance() {
    return SingletonUtil::Require<TouchPointManager>();
}

TouchPointManager::TouchPointManager() {
    ScreenTouchPanel::Instance()->OnSinglePressing().Subscribe(this, [this](const TouchEventData& touch) {
        static const PropertyId touchPos("_Zelk_TouchPos");
        touchPosRate = ScreenToRate(touch.GetScreenPosition());
        Graphics::Globals().SetVector(touchPos, {touchPosRate.x, touchPosRate.y, 0, 0});
    });
}

Vector2 TouchPointManager::ScreenToRate(Vector2 pixel) {
    return pixel / ScreenResolutionManager::RawSize().ToVector();
}

Vector2 TouchPointManager::ScreenToScreen(Vector3 worldPoint) {
    return CameraHolder::Main()->WorldToScreen(worldPoint).Xy();
}

void TouchPointMirror::OnStart() {
    constexpr float copiesPerSecond = 20;
    ScreenCopyManager::Instance()->Register(copiesPerSecond, true)->BindTo(view)->EndWith(this);
    mat = New<Material>(Shader::TryFind("Zelk/UI/ScreenTouchImage"));
    Find<Graphic>(view, "%View")->SetMaterial(mat);
}

void TouchPointMirror::OnDestroy() { Destroy(mat); }

}  // namespace Zelk
