#include "zelk/input/cameras/ObliqueProection.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {

const Type<ObliqueProection> ObliqueProection::type{"Zelk::ObliqueProection",
                                                    Component::type,
                                                    {{"horizontal", &ObliqueProection::horizontal},
                                                     {"vertical", &ObliqueProection::vertical},
                                                     {"distance", &ObliqueProection::distance}},
                                                    {.needs = &Camera::type}};

void ObliqueProection::OnEnable() { orgPosition = GetTransform()->LocalPosition(); }

void ObliqueProection::OnLateUpdate() {
    Camera& camera = GetSceneObject()->GetComponent<Camera>();
    // From the lens as it is now, which others may zoom.
    camera.ResetProjection();
    Matrix4x4 projection = camera.Projection();
    projection.columns[2].x = -horizontal;
    projection.columns[2].y = -vertical;
    camera.SetProjection(projection);

    float height = std::tan(Radians(camera.fieldOfView / 2)) * distance;
    Vector2 shift{camera.Aspect() * height * horizontal, height * vertical};
    GetTransform()->SetLocalPosition(orgPosition - Vector3{shift.x, shift.y, 0});
}

}  // namespace Zelk
