#pragma once

#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// A spare camera, for a view that is only worked out or a picture that is drawn once:
///
///     Ref<Camera> camera = DummyCamera::Instance()->UseTempCamera();
///     camera->targetTexture = photo;
///     camera->Render();
class DummyCamera final : public Component, public ISingletonInitializable {
public:
    static const Type<DummyCamera> type;
    static const Ref<DummyCamera>& Instance();

    /// As if it were new, 10 m before the origin and looking there. For the caller alone until the end of the
    /// frame. It does not draw by itself, unless the caller activates its object; that lasts for this frame.
    Ref<Camera> UseTempCamera();

    /// Switches off whatever makes a camera's picture beautiful and slow.
    static void OffSettings(Camera& camera);

private:
    void InitializeInstance() override;

    Ref<Camera> _cam;
};

}  // namespace Zelk
