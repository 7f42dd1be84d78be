#pragma once

#include <memory>
#include <vector>

#include "engine/math/Quaternion.h"
#include "engine/rendering/Fwd.h"
#include "engine/ui/UiComponent.h"

namespace Engine {

namespace Detail {
class CanvasPicture;
}

/// Where a canvas lies: on the screen, above all cameras, with one unit to a pixel and the origin at the
/// bottom left; before one camera, filling its view; or anywhere in the world.
enum class CanvasMode : unsigned char { Overlay, Camera, World };
template <>
inline const EnumerationNames<CanvasMode> enumerationNames<CanvasMode>{
    {{"Overlay", CanvasMode::Overlay}, {"Camera", CanvasMode::Camera}, {"World", CanvasMode::World}}};

/// Draws the graphics below it, in the order of the hierarchy: what comes later lies above. What has not
/// changed since the last frame is drawn as it was.
///
/// Its object's place and size follow the screen, unless it lies in the world; its local scale is the scale
/// factor. A canvas below another one is part of that one's picture, unless it has a sorting order of its
/// own. Switching a canvas off hides everything below it.
class Canvas final : public UiComponent {
public:
    static const Type<Canvas> type;

    /// What vertices carry for the shaders beside position, colour and the first two texture coordinates.
    enum Channels : int { Uv1 = 1, Uv2 = 2, Uv3 = 4, Normal = 8, Tangent = 16 };

    Canvas();
    ~Canvas() override;

    /// The canvases that are drawn by themselves, in drawing order; of two with the same place, the one that
    /// was enabled later is drawn later. Good until the next call.
    static const std::vector<Canvas*>& InOrder();
    /// No canvas is drawn or touched until they are shown again, also none that appears meanwhile. Then
    /// InOrder is empty.
    static void SetAllHidden(bool areHidden);
    /// Arranges and builds everything that is marked now, not at the end of the frame.
    static void UpdateAll();
    /// Something on a canvas has changed since it was drawn last.
    static bool IsAnyMarked();
    /// Only brings the lists of Graphics up to date, with what has come or gone since the last frame.
    static void UpdateGraphics();

    CanvasMode Mode() const { return mode; }
    void SetMode(CanvasMode newMode);
    /// The camera that shows a camera canvas, or through which fingers reach a canvas in the world. A camera
    /// canvas without one lies on the screen.
    const Ref<Camera>& WorldCamera() const { return camera; }
    void SetWorldCamera(const Ref<Camera>& newCamera);
    /// Between camera and canvas, in metres.
    void SetPlaneDistance(float distance);

    /// From -32768 to 32767; what lies beyond counts as the nearest.
    int SortingOrder() const;
    void SetSortingOrder(int order);
    /// For a canvas below another one: it is drawn by itself, by its own order.
    bool OverridesSorting() const { return overridesSorting; }
    void SetOverridesSorting(bool overrides);
    int ExtraChannels() const { return channels; }
    void SetExtraChannels(int newChannels) { channels = newChannels; }

    /// Pixels to a unit. See CanvasScaler, which sets it.
    float ScaleFactor() const { return scaleFactor; }

    bool IsDrawnByItself() const;
    /// The outermost canvas above, or this one.
    Canvas& Root() const;
    /// What screen points are seen through: null for a canvas on the screen.
    Ref<Camera> EventCamera() const;
    /// The graphics on it as of the last update, the topmost at the end; those of canvases that are drawn by
    /// themselves are not among them.
    const std::vector<Graphic*>& Graphics() const;

    /// Gives the canvas its place and size. Done at the beginning of each frame, before its updates, and
    /// again before it is drawn.
    void FitToScreen();

    /// For what stands on canvases: something has come, gone or moved there, or looks different altogether.
    static void MarkTreeOf(const SceneObject& object);

    Detail::CanvasPicture& Picture() const { return *picture; }

private:
    void OnEnable() override;
    void OnDisable() override;
    void OnCanvasGroupChanged() override;
    void Place(Vector3 position, Quaternion rotation, float scale, Vector2 size);

    // Saved.
    CanvasMode mode = CanvasMode::Overlay;
    Ref<Camera> camera;
    float planeDistance = 100;
    int sortingOrder = 0;
    bool overridesSorting = false;
    int channels = 0;
    float scaleFactor = 1;

    std::unique_ptr<Detail::CanvasPicture> picture;
};

}  // namespace Engine
