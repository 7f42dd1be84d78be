/*
 * Converts between screen points and rectangles by way of a ray. TryMeet does the actual work, and
 * the other tests build on it: ScreenToRay supplies the ray, TryScreenToLocal joins the two, and
 * TryScreenToWorld and IsInRect use its result.
 */
#include "engine/ui/ScreenPoint.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"

namespace Engine {

Ray ScreenToRay(Vector2 screenPoint, const Ref<Camera>& camera) {
    // Without a camera, pixels are world units. The ray starts far in front, so that rectangles
    // pulled towards the viewer still lie ahead of it.
    constexpr float beforeTheScreen = 10000;
    return camera ? camera->ScreenToRay(screenPoint)
                  : Ray{{screenPoint.x, screenPoint.y, -beforeTheScreen}, Vector3::Forward()};
}

bool TryMeet(const RectTransform& rect, const Ray& ray, Vector2& point) {
    // Asked for each graphic of a screen, so it does without an inverse matrix.
    const Matrix4x4& toWorld = rect.LocalToWorld();
    Vector3 right = toWorld.columns[0].Xyz(), up = toWorld.columns[1].Xyz(), normal = Cross(right, up);
    float slope = Dot(normal, ray.direction);
    // Also catches a rectangle scaled to nothing, whose normal is zero, so neither division below
    // meets a 0.
    if (slope == 0) return false;
    float distance = Dot(normal, toWorld.Position() - ray.origin) / slope;
    if (distance < 0) return false;
    Vector3 place = ray.At(distance) - toWorld.Position();
    // Solves place = x * right + y * up. With right (2, 0, 0), up (0, 2, 0) and place (6, 4, 0),
    // the normal is (0, 0, 4), and 48 / 16 and 32 / 16 give (3, 2).
    point = Vector2{Dot(Cross(place, up), normal), Dot(Cross(right, place), normal)} / SquaredLength(normal);
    return true;
}

bool TryScreenToWorld(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector3& point) {
    Vector2 local;
    if (!TryScreenToLocal(rect, screenPoint, camera, local)) return false;
    point = rect.LocalToWorld().Point({local.x, local.y, 0});
    return true;
}

bool TryScreenToLocal(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera,
                      Vector2& point) {
    return TryMeet(rect, ScreenToRay(screenPoint, camera), point);
}

bool IsInRect(const RectTransform& rect, Vector2 screenPoint, const Ref<Camera>& camera) {
    Vector2 point;
    // The point is only set on success, so the order of the two tests matters.
    return TryScreenToLocal(rect, screenPoint, camera, point) && rect.Rect().Contains(point);
}

Vector2 WorldToScreen(Vector3 point, const Ref<Camera>& camera) {
    return camera ? camera->WorldToScreen(point).Xy() : point.Xy();
}

}  // namespace Engine
