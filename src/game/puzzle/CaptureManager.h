#pragma once

#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/Fwd.h"
#include "zelk/rendering/passes/GaussianBlur.h"

/// Takes pictures of single parts as a camera sees them, for the tray: the part alone, on a transparent
/// ground. The pictures live as long as their maker.
class CaptureManager {
public:
    CaptureManager() = default;
    CaptureManager(const CaptureManager&) = delete;
    ~CaptureManager();

    /// The part and 20 pixels around it. `area` tells where on the screen that is: x and y are its left and
    /// its upper edge. `transparency` is the share of pixels that show nothing; 1, and then the picture is an
    /// empty one, when nothing of the part is on the screen.
    Engine::Ref<Engine::Sprite> Capture(const Engine::Ref<Engine::Camera>& camera,
                                        const Engine::Ref<Engine::SceneObject>& part, Engine::Rect& area,
                                        float& transparency);
    /// A line around what the picture shows, in a picture of the same size.
    Engine::Ref<Engine::Sprite> CreateOutline(const Engine::Ref<Engine::Sprite>& picture);
    /// All of a texture. Both belong to the maker from now on.
    Engine::Ref<Engine::Sprite> CreateSprite(const Engine::Ref<Engine::Texture2D>& texture);

private:
    Zelk::RenderTarget screenCapture{"screenCapture"};
    std::vector<Engine::Ref<Engine::Sprite>> generated;
    Zelk::GaussianBlur blur;
};
