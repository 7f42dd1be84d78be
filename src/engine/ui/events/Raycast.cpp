// What lies under a point of the screen.
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/WorldRaycaster.h"

namespace Engine {
namespace {

Ray RayThrough(Vector2 screenPoint, const Ref<Camera>& camera) {
    constexpr float beforeTheScreen = 10000;
    return camera ? camera->ScreenToRay(screenPoint)
                  : Ray{{screenPoint.x, screenPoint.y, -beforeTheScreen}, Vector3::Forward()};
}

/// Decides almost all cases, in a few nanoseconds.
bool Hits(const Ray& ray, const RectTransform& rect) {
    const Matrix4x4& toWorld = rect.LocalToWorld();
    Vector3 right = toWorld.columns[0].Xyz(), up = toWorld.columns[1].Xyz();
    Vector3 normal = Cross(right, up);
    float slope = Dot(normal, ray.direction);
    if (slope == 0) return false;
    Vector3 origin = toWorld.columns[3].Xyz();
    float distance = Dot(normal, origin - ray.origin) / slope;
    Vector3 point = ray.At(distance) - origin;
    Vector2 local =
        Vector2{Dot(Cross(point, up), normal), Dot(Cross(right, point), normal)} / SquaredLength(normal);
    return distance > 0 && rect.Rect().Contains(local);
}

bool IsOnScreen(const Camera& camera, Vector2 point) {
    return camera.IsActiveAndEnabled() && !camera.targetTexture && camera.PixelRect().Contains(point);
}

/// Calls the function for each hit, the topmost first, until it answers false.
template <class Function>
void ForEachHit(Vector2 point, Function function) {
    // Others may ask for the order meanwhile.
    static std::vector<Canvas*> canvases;
    canvases = Canvas::InOrder();
    for (std::size_t i = canvases.size(); i-- > 0;) {
        Ref<Camera> camera = canvases[i]->EventCamera();
        if (camera && !IsOnScreen(*camera, point)) continue;
        Ray ray = RayThrough(point, camera);
        const std::vector<Graphic*>& graphics = canvases[i]->Graphics();
        for (std::size_t j = graphics.size(); j-- > 0;) {
            const Graphic& graphic = *graphics[j];
            if (!graphic.IsRaycastTarget() || graphic.IsCulled() || !Hits(ray, graphic.GetRect()) ||
                !graphic.Contains(point))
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
