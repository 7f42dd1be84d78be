#pragma once

#include <vector>

#include "engine/graphics/RenderTexture.h"
#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Transform.h"

namespace Engine {

/// What a camera finds its target covered with. Only the first camera of a frame must clear; the others may
/// draw over its picture.
enum class ClearMode : unsigned char { Skybox, Color, Depth, Nothing };
template <>
inline const EnumerationNames<ClearMode> enumerationNames<ClearMode>{{{"Skybox", ClearMode::Skybox},
                                                                      {"Color", ClearMode::Color},
                                                                      {"Depth", ClearMode::Depth},
                                                                      {"Nothing", ClearMode::Nothing}}};

/// What a camera shows and how. All of it can be kept and given back:
///
///     CameraSettings before = camera->Settings();
///     camera->targetTexture = photo;
///     camera->Render();
///     camera->SetSettings(before);
struct CameraSettings {
    /// Cameras of higher depth draw later, over the others.
    float depth = 0;
    /// One bit for each layer: see Layers::Mask.
    unsigned cullingMask = ~0u;
    ClearMode clearMode = ClearMode::Skybox;
    Color background = Color::Black();

    /// Vertical, in degrees.
    float fieldOfView = 40;
    bool isOrthographic = false;
    /// Half the height of what an orthographic camera sees, in metres.
    float orthographicSize = 5;
    float nearClip = 0.3f;
    float farClip = 1000;
    /// Width by height. 0 takes that of the target.
    float aspect = 0;
    /// The part of the target that the picture fills, from 0 to 1.
    Rect viewport{0, 0, 1, 1};

    /// Null means the screen, whose colour and depth all such cameras of a frame share.
    Ref<RenderTexture> targetTexture = {};
    /// The depth of another texture in place of the target's own.
    Ref<RenderTexture> targetDepth = {};

    bool hasShadows = true;
    /// Lights what it shows like a plain sunny day, whatever the time of day in the world. Shadows and lamps
    /// of the world remain where they are.
    bool hasOwnDaylight = false;
    /// On the way to the screen.
    bool smoothsEdges = true;
    /// Smooth edges, depth of field, glow and darker corners: for photos and for screens where the picture
    /// stands still.
    bool hasPhotoFinish = false;
    /// The distances between which the photo finish leaves everything sharp, in metres.
    Vector2 focusRange{0, 1000};
};

/// Looks along its object's z axis and draws what it sees, once a frame while it is enabled, or whenever
/// Render is called. Its settings may be written directly.
class Camera final : public Component, public CameraSettings {
public:
    static const Type<Camera> type;

    /// The first active and enabled one whose object has the tag "MainCamera"; null without one.
    static Ref<Camera> Main();
    /// Those that draw, in the order in which they do.
    static const std::vector<Camera*>& Enabled();

    const CameraSettings& Settings() const { return *this; }
    void SetSettings(const CameraSettings& settings) { static_cast<CameraSettings&>(*this) = settings; }

    /// Of the whole target, in pixels. On the screen, the size that ScreenPicture draws at.
    Vector2 TargetSize() const;
    /// The part that the picture fills, in screen points.
    Rect PixelRect() const;
    float Aspect() const;

    // Correct for cameras that are not enabled, too. The view looks along +z.
    Matrix4x4 View() const;
    const Matrix4x4& Projection() const;
    /// Holds until it is reset.
    void SetProjection(const Matrix4x4& matrix);
    void ResetProjection();

    // Viewport points run from 0 to 1, screen points are pixels from the bottom left; z is the distance from
    // the camera along its view, in metres.
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    /// Begins at the near plane.
    Ray ViewportToRay(Vector2 point) const;
    Ray ScreenToRay(Vector2 point) const;

    /// Draws now, with the same passes as in a frame.
    void Render();

private:
    void OnEnable() override;
    void OnDisable() override;

    // This run only.
    mutable Matrix4x4 projection;
    bool hasOwnProjection = false;
};

}  // namespace Engine
