/*
 * Keeps the list of enabled cameras, derives their matrices and converts points between world,
 * viewport and screen. World points pass through View() and Projection() into viewport fractions,
 * and PixelRect() turns those into pixels; the opposite methods undo these steps in reverse order.
 * Matrices are worked out on request from the transform and the fields, so fields can be written
 * directly, unless a projection has been set by hand. Render() draws the picture and shows it if
 * the camera has no target texture.
 */
#include "engine/rendering/Camera.h"

#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/rendering/detail/CameraPicture.h"
#include "engine/rendering/detail/StableSort.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

// Plain pointers that own nothing: OnEnable() adds a camera and OnDisable() has to take it out
// before it dies. Being local to the function, the list exists as soon as it is first asked for.
std::vector<Camera*>& List() {
    static std::vector<Camera*> enabled;
    return enabled;
}

}  // namespace

const Type<Camera> Camera::type{"Camera",
                                Component::type,
                                {
                                    {"depth", &Camera::depth},
                                    {"cullingMask", &Camera::cullingMask},
                                    {"clearMode", &Camera::clearMode},
                                    {"background", &Camera::background},
                                    {"fieldOfView", &Camera::fieldOfView},
                                    {"isOrthographic", &Camera::isOrthographic},
                                    {"orthographicSize", &Camera::orthographicSize},
                                    {"nearClip", &Camera::nearClip},
                                    {"farClip", &Camera::farClip},
                                    {"aspect", &Camera::aspect},
                                    {"viewport", &Camera::viewport},
                                    {"targetTexture", &Camera::targetTexture},
                                    {"targetDepth", &Camera::targetDepth},
                                    {"hasShadows", &Camera::hasShadows},
                                    {"hasOwnDaylight", &Camera::hasOwnDaylight},
                                    {"smoothsEdges", &Camera::smoothsEdges},
                                    {"hasPhotoFinish", &Camera::hasPhotoFinish},
                                    {"focusRange", &Camera::focusRange},
                                }};

// Takes the first match in the list's present order, which is not sorted here, and returns null if
// no enabled camera has the tag.
Ref<Camera> Camera::Main() {
    for (Camera* camera : List())
        if (camera->GetSceneObject()->Tag() == "MainCamera") return camera;
    return nullptr;
}

// Returns the live list, not a copy. Enabling or disabling a camera while walking through it
// invalidates the iterators.
const std::vector<Camera*>& Camera::Enabled() {
    // Depths are written directly, so their order is looked at here. It hardly ever has changed.
    Detail::SortStably(List(), &Camera::depth);
    return List();
}

// A camera that is enabled again goes to the end, and the stable sort then leaves it behind others
// of equal depth.
void Camera::OnEnable() { List().push_back(this); }
void Camera::OnDisable() { std::erase(List(), this); }

Vector2 Camera::TargetSize() const {
    if (targetTexture) return {float(targetTexture->Width()), float(targetTexture->Height())};
    return ScreenPicture::Size();
}

// The viewport holds fractions of the target: {0.5, 0, 0.5, 1} on a 1920 x 1080 screen gives {960,
// 0, 960, 1080}. Without a texture the device's screen size counts, not the ScreenPicture size
// that TargetSize() returns.
Rect Camera::PixelRect() const {
    Vector2 size = TargetSize();
    if (!targetTexture) {
        PixelSize screen = Device::Current().ScreenSize();
        size = {float(screen.width), float(screen.height)};
    }
    return {viewport.x * size.x, viewport.y * size.y, viewport.width * size.x, viewport.height * size.y};
}

// A positive field overrides the shape of the area. An empty area gives 1, which avoids a division
// by zero.
float Camera::Aspect() const {
    if (aspect > 0) return aspect;
    Rect area = PixelRect();
    return area.width > 0 && area.height > 0 ? area.width / area.height : 1;
}

Matrix4x4 Camera::View() const {
    // What scales the camera's object must not scale the world.
    const Ref<Transform>& transform = GetTransform();
    return Matrix4x4::Compose(transform->Position(), transform->Rotation(), Vector3::One()).Inverse();
}

const Matrix4x4& Camera::Projection() const {
    if (hasOwnProjection) return projection;
    // The orthographic size is half the height: 5 with an aspect of 2 spans -10 to 10 across and
    // -5 to 5 up.
    float up = orthographicSize, right = up * Aspect();
    projection = isOrthographic ? Matrix4x4::Orthographic(-right, right, -up, up, nearClip, farClip)
                                : Matrix4x4::Perspective(fieldOfView, Aspect(), nearClip, farClip);
    // The result is kept in a member so that a reference can be returned. The next call may
    // overwrite what it refers to.
    return projection;
}

// From here on the lens fields and the aspect no longer affect Projection(), until
// ResetProjection() is called.
void Camera::SetProjection(const Matrix4x4& matrix) {
    projection = matrix;
    hasOwnProjection = true;
}

void Camera::ResetProjection() { hasOwnProjection = false; }

Vector3 Camera::WorldToViewport(Vector3 point) const {
    Vector3 seen = View().Point(point);
    Vector3 place = Projection().ProjectedPoint(seen);
    // Maps -1..1 to 0..1, so the middle of the view becomes 0.5. The z is the one in camera space,
    // not the projected depth, and ViewportToWorld() expects the same.
    return {(place.x + 1) / 2, (place.y + 1) / 2, seen.z};
}

Vector3 Camera::ViewportToWorld(Vector3 point) const {
    const Matrix4x4& matrix = Projection();
    // Where the projection takes a point of this distance.
    Vector4 middle = matrix * Vector4{0, 0, point.z, 1};
    // Multiplying by w undoes the perspective division in advance: x = 0.75 becomes 0.5, and with
    // w = 10 it becomes 5.
    Vector4 place{(point.x * 2 - 1) * middle.w, (point.y * 2 - 1) * middle.w, middle.z, middle.w};
    Vector4 seen = matrix.Inverse() * place;
    return View().Inverse().Point(seen.Xyz() / seen.w);
}

Vector3 Camera::WorldToScreen(Vector3 point) const {
    Vector3 place = WorldToViewport(point);
    Rect area = PixelRect();
    return {area.x + place.x * area.width, area.y + place.y * area.height, place.z};
}

Vector3 Camera::ScreenToWorld(Vector3 point) const {
    Rect area = PixelRect();
    // Undoes WorldToScreen(): in an area that starts at 960 and is 960 wide, x = 1440 gives 0.5.
    return ViewportToWorld({(point.x - area.x) / area.width, (point.y - area.y) / area.height, point.z});
}

// Takes the point at both ends of the projected depth, -1 and 1, and joins them. The ray starts on
// the near plane rather than at the camera, which also suits orthographic views, where rays run
// parallel.
Ray Camera::ViewportToRay(Vector2 point) const {
    Matrix4x4 back = Projection().Inverse(), toWorld = View().Inverse();
    Vector3 near = back.ProjectedPoint({point.x * 2 - 1, point.y * 2 - 1, -1});
    Vector3 far = back.ProjectedPoint({point.x * 2 - 1, point.y * 2 - 1, 1});
    return {toWorld.Point(near), Normalized(toWorld.Direction(far - near))};
}

Ray Camera::ScreenToRay(Vector2 point) const {
    Rect area = PixelRect();
    return ViewportToRay({(point.x - area.x) / area.width, (point.y - area.y) / area.height});
}

void Camera::Render() {
    // Lives to the end of the method, so it spans both the drawing and the showing.
    GraphicsScope restore;
    Detail::DrawPicture(*this);
    if (!targetTexture) ScreenPicture::Show(smoothsEdges && !hasPhotoFinish);
}

}  // namespace Engine
