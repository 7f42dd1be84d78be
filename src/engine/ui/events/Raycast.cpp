// What lies under a point of the screen.
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/ScreenPoint.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/WorldRaycaster.h"

namespace Engine {
namespace {

bool IsOnScreen(const Camera& camera, Vector2 point) {
    return camera.IsActiveAndEnabled() && !camera.targetTexture && camera.PixelRect().Contains(point);
}

/// Calls the function for each hit, the topmost first, until it answers false.
template <class Function>
void ForEachHit(Vector2 point, Function function) {
    // Nothing may be touched through a cover that has not been drawn yet.
    Canvas::UpdateGraphics();
    // Others may ask for the order meanwhile.
    static std::vector<Canvas*> canvases;
    canvases = Canvas::InOrder();
    for (std::size_t i = canvases.size(); i-- > 0;) {
        Ref<Camera> camera = canvases[i]->EventCamera();
        if (camera && !IsOnScreen(*camera, point)) continue;
        Ray ray = ScreenToRay(point, camera);
        const std::vector<Graphic*>& graphics = canvases[i]->Graphics();
        for (std::size_t j = graphics.size(); j-- > 0;) {
            const Graphic& graphic = *graphics[j];
            // The rectangle decides almost all cases, in a few nanoseconds.
            Vector2 local;
            if (!graphic.IsRaycastTarget() || !TryMeet(graphic.GetRect(), ray, local) ||
                !graphic.GetRect().Rect().Contains(local) || !graphic.Contains(point))
                continue;
            if (!function(PointerHit{graphic.GetSceneObject(), camera})) return;
        }
    }
    for (const WorldRaycaster* raycaster : WorldRaycaster::InOrder()) {
        Ref<Camera> camera = raycaster->GetSceneObject()->TryGetComponent<Camera>();
        if (!camera || !IsOnScreen(*camera, point)) continue;
        CastHit hits[16];
        int count = Physics::RaycastAll(camera->ScreenToRay(point), hits,
                                        {.layers = raycaster->Layers() & camera->cullingMask,
                                         .length = camera->farClip,
                                         .hitsTriggers = true});
        for (int i = 0; i < count; i++)
            if (!function(PointerHit{hits[i].collider->GetSceneObject(), camera})) return;
    }
}

}  // namespace

void EventSystem::RaycastAll(Vector2 screenPoint, std::vector<PointerHit>& hits) {
    hits.clear();
    ForEachHit(screenPoint, [&](const PointerHit& hit) {
        hits.push_back(hit);
        return true;
    });
}

PointerHit EventSystem::Raycast(Vector2 screenPoint) {
    PointerHit top;
    ForEachHit(screenPoint, [&](const PointerHit& hit) {
        top = hit;
        return false;
    });
    return top;
}

}  // namespace Engine
