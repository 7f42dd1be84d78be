#pragma once

#include "engine/cameras/CameraStep.h"
#include "zelk/core/tokens/ControlToken.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Zooms the virtual camera on its object: by a factor, or so that the look-at target is always seen in the
/// same size, however far away it is. The zoom glides, and the display gets all frames that it can show
/// meanwhile.
class KinomaFollowZoom2 final : public CameraExtension {
public:
    static const Type<KinomaFollowZoom2> type;

    /// Below 1 to come nearer. Does nothing beyond a limit.
    void MultScale(float factor);
    /// The next picture has the lens's own zoom as its start.
    void ResetZoom() { resetZoom = true; }
    // The zoom that is wanted has reached the nearest or the widest view. Found anew for each picture.
    bool IsLowerLimit() const { return isLowerLimit; }
    bool IsUpperLimit() const { return isUpperLimit; }
    void SetLowerLimit(bool isReached) { isLowerLimit = isReached; }
    void SetUpperLimit(bool isReached) { isUpperLimit = isReached; }

    void AfterStage(const VirtualCamera& camera, CameraStage stage, CameraState& state, float dt) override;

    // Saved.
    /// Shows Width by Height metres at the target; otherwise the lens counts.
    bool EnableSize = false;
    float Width = 2;
    float Height = 2;
    /// The picture lies inside that rectangle, rather than around it.
    bool Inside = false;
    float Scale = 1;
    /// Seconds in which it makes up 99 % of a difference.
    float Damping = 1;
    float MinFOV = 0.5f;
    float MaxFOV = 100;
    float MinOrthographicSize = 0.001f;
    float MaxOrthographicSize = 10000;

private:
    struct Zoom {
        float wanted;
        float now;
    };
    void OnStart() override;
    Zoom ForSize(const CameraState& state, float dt) const;
    Zoom ForLens(float own, float dt) const;

    // This run only. Zooms are in degrees, or metres of an orthographic picture.
    std::shared_ptr<IControlToken> framerateUpdater;
    bool resetZoom = false;
    bool isLowerLimit = false;
    bool isUpperLimit = false;
    float previousZoom = 0;
};

}  // namespace Zelk
