#pragma once

#include <vector>

#include "engine/base/Stream.h"
#include "engine/cameras/CameraState.h"
#include "engine/cameras/Fwd.h"
#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"

namespace Engine {

/// How the picture goes over from one virtual camera to the next.
struct CameraBlend {
    static const Type<CameraBlend> type;

    enum class Style : unsigned char { Cut, EaseOut };

    Style style = Style::EaseOut;
    float seconds = 2;
};
template <>
inline const EnumerationNames<CameraBlend::Style> enumerationNames<CameraBlend::Style>{
    {{"Cut", CameraBlend::Style::Cut}, {"EaseOut", CameraBlend::Style::EaseOut}}};

/// Stands on a camera's object and puts it where the virtual camera of the highest priority is, with its
/// lens. It does so after all late updates, so a picture taken on a moving train does not lag behind, and in
/// real time, so it also moves while the game is stopped. It goes on while the camera itself is switched off.
class CameraBrain final : public Component {
public:
    static const Type<CameraBrain> type;

    /// Those that are active and enabled, the first one first.
    static const std::vector<CameraBrain*>& Enabled();
    /// Of what the first active brain shows; of the screen when there is none.
    static float PictureAspect();

    /// The one on the same object.
    Ref<Camera> OutputCamera() const;
    /// The virtual camera that is shown, or that the picture is on its way to. Null when no virtual camera is
    /// active.
    const Ref<VirtualCamera>& Live() const { return live; }
    bool IsBlending() const;

    struct Activated {
        Ref<VirtualCamera> incoming;
        /// Null for the first one, and when the camera before it is gone.
        Ref<VirtualCamera> outgoing;
    };
    /// When another virtual camera becomes live. The outgoing one may be switched off at once: the picture
    /// goes over from what was last shown.
    Observable<Activated> OnActivated() const { return activated; }

    /// Chooses the live one and shows its present picture, before the frame does.
    void UpdateNow();
    /// Moves all virtual cameras by a frame, then updates the brains: the frame loop's own call.
    static void UpdateAll();
    /// When all cameras stand where this frame shows them from: for what follows things in the picture. Later
    /// than the late updates.
    static Observable<> OnMoved();

    // Saved.
    CameraBlend defaultBlend;

private:
    void OnEnable() override;
    void OnDisable() override;
    void Choose();
    void Show();

    // This run only.
    Ref<VirtualCamera> live;
    Subject<Activated> activated;
    CameraState shown;
    CameraState blendFrom;
    float blended = 0;  // The part of the way that is behind it.
    double blendStart = 0;
    float blendSeconds = 0;  // 0 when there is nothing to blend.
};

}  // namespace Engine
