#include "engine/ui/ScreenPoint.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

bool TryScreenToWorld(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector3& point) {
    constexpr float beforeTheScreen = 10000;
    Ray ray = camera ? camera->ScreenToRay(screenPoint)
                     : Ray{{screenPoint.x, screenPoint.y, -beforeTheScreen}, Vector3::Forward()};
    const Matrix4x4& toWorld = rect.LocalToWorld();
    Vector3 normal = Normalized(Cross(toWorld.Direction(Vector3::Right()), toWorld.Direction(Vector3::Up())));
    float distance = 0;
    if (!Plane::Through(toWorld.Position(), normal).Raycast(ray, distance)) return false;
    point = ray.At(distance);
    return true;
}

bool TryScreenToLocal(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector2& point) {
    Vector3 place;
    if (!TryScreenToWorld(rect, screenPoint, camera, place)) return false;
    point = rect.WorldToLocal().Point(place).Xy();
    return true;
}

bool IsInRect(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera) {
    Vector2 point;
    return TryScreenToLocal(rect, screenPoint, camera, point) && rect.Rect().Contains(point);
}

Vector2 WorldToScreen(Vector3 point, const Ref<Camera>& camera) {
    return camera ? camera->WorldToScreen(point).Xy() : point.Xy();
}

}  // namespace Engine
