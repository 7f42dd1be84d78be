/*
 * Shows what one camera sees on a card that floats by its object. The camera draws into a texture
 * from OnCreate on, and OnLateUpdate draws the card anew each time: name, picture, frame, and a
 * line to the object.
 */
#include "engine/graphics/RenderTexture.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/debug/GUIRect.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/GizmosUtil.h"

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
        // With the rotation of the main camera the card faces the viewer. Up to End, coordinates
        // are those of the card.
        gizmos.Begin(Matrix4x4::Compose(place, viewer->GetTransform()->Rotation(), Vector3::One()));
        // The extra 1 is the row for the name. A width of 4 gives a card 3.25 high and leaves 4 x
        // 2.25 for the picture, which is 16:9 like the texture.
        GUIRect card = Rect{-width / 2, 0, width, width * 9 / 16 + 1};
        Rect name = card.NextV(1), view = card.Rest();
        GizmosUtil::HandleLabel({name.Center().x, name.Center().y, 0}, GetSceneObject()->Name(), 0.9f);
        GizmosUtil::DrawTexture(picture, view.Center(), view.width);
        GizmosUtil::DrawRect(view);
        gizmos.End();
        // Begun again without the matrix, because the line joins two places in the world.
        gizmos.Begin();
        gizmos.DrawLine(GetTransform()->Position(), place);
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
