#include "debug/GizmosDraw.h"
#include "debug/GizmosUtil.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// A sample: what the camera of its object sees, as a picture in the world. Shows how a texture is looked at
/// that otherwise nobody would see.
class CameraPicture final : public Component {
public:
    static const Type<CameraPicture> type;

private:
    void OnCreate() override {
        picture = New<RenderTexture>(320, 180, 24);
        GetSceneObject()->GetComponent<Camera>().targetTexture = picture;
    }
    void OnLateUpdate() override {
        Ref<Camera> viewer = Camera::Main();
        if (!viewer) return;
        Vector3 place = GetTransform()->Position() + offset;
        gizmos.Begin(Matrix4x4::Compose(place, viewer->GetTransform()->Rotation(), Vector3::One()));
        GizmosUtil::DrawTexture(picture, {}, width);
        GizmosUtil::DrawRect({-width / 2, -width * 9 / 32, width, width * 9 / 16});
        gizmos.End();
        gizmos.Begin();
        gizmos.DrawLine(GetTransform()->Position(), place - Vector3{0, width * 9 / 32, 0});
        gizmos.End();
    }

    // Saved.
    Vector3 offset{0, 3, 0};
    float width = 4;

    Ref<RenderTexture> picture;
    GizmosDraw gizmos{Color::Hex(0x5A4636)};
};
const Type<CameraPicture> CameraPicture::type{
    "CameraPicture",
    Component::type,
    {{"offset", &CameraPicture::offset}, {"width", &CameraPicture::width}},
    {.needs = &Camera::type}};

}  // namespace
