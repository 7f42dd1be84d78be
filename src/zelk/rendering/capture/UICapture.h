#pragma once

#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Canvas.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Makes pictures of the canvas on its object, which is then no longer on the screen: for pieces of UI that
/// stand in the scene, or are to be saved. They are as large as one rectangle of it, which has to lie in its
/// middle: what reaches beyond is cut off. A CanvasScaler would make it small there.
class UICapture final : public Component {
public:
    static const Type<UICapture> type;

    /// As it is now. Each call draws into the same texture.
    const Ref<RenderTexture>& Render();
    /// The same in ordinary memory, as a new texture.
    Ref<Texture2D> RenderToTexture2D();

private:
    void OnCreate() override;
    void OnDestroy() override { DestroyNow(buffer); }

    // Saved. What is null is found or made.
    Ref<Canvas> canvas;
    Ref<Camera> cam;
    Ref<RectTransform> target;

    // This run only.
    Ref<RenderTexture> buffer;
};

}  // namespace Zelk
