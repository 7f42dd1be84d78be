#include "zelk/rendering/capture/UICapture.h"

#include "engine/scene/RectTransform.h"
#include "zelk/rendering/targets/RenderTextureUtil.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

const Type<UICapture> UICapture::type{
    "Zelk::UICapture",
    Component::type,
    {{"canvas", &UICapture::canvas}, {"cam", &UICapture::cam}, {"target", &UICapture::target}},
    {.needs = &Canvas::type}};

void UICapture::OnCreate() {
    if (!canvas) canvas = ExpectComponent<Canvas>(this);
    if (!target && GetChildCount(this) > 0) target = Child(this, 0)->TryGetComponent<RectTransform>();
    if (!target) target = ExpectComponent<RectTransform>(canvas);
    auto width = int(target->Rect().width), height = int(target->Rect().height);

    if (!cam) {
        cam = SceneObject::Create("Camera", GetTransform())->AddComponent<Camera>();
        cam->clearMode = ClearMode::Color;
        cam->background = Color::Clear();
        cam->cullingMask = 1u << canvas->GetSceneObject()->Layer();
    }
    cam->SetEnabled(false);
    Transform& place = *cam->GetTransform();
    place.SetLocalPosition({0, 0, -10});
    place.SetLocalRotation({});
    place.SetLocalScale({1, 1, 1});
    cam->isOrthographic = true;
    cam->orthographicSize = 100;
    buffer = New<RenderTexture>(std::max(width, 1), std::max(height, 1));
    cam->targetTexture = buffer;
    canvas->SetWorldCamera(cam);
    canvas->SetMode(CanvasMode::Camera);
}

const Ref<RenderTexture>& UICapture::Render() {
    canvas->FitToScreen();
    Canvas::UpdateAll();
    cam->Render();
    return buffer;
}

Ref<Texture2D> UICapture::RenderToTexture2D() {
    return RenderTextureUtil::ConvertToTexture2D(Render(), PixelFormat::Rgba8);
}

}  // namespace Zelk
