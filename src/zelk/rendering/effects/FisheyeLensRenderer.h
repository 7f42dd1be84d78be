#pragma once

#include "engine/scene/Component.h"
#include "zelk/input/cameras/IKinomaFollowZoom2ScaleFactor.h"
#include "zelk/input/touch/CameraStateData.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Bends its object's camera's picture like a fisheye lens. What the player touches is still what he sees.
class FisheyeLensRenderer final : public Component,
                                  public IPass,
                                  public IViewportPointMap,
                                  public IKinomaFollowZoom2ScaleFactor {
public:
    static const Type<FisheyeLensRenderer> type;

    void GetPasses(std::vector<RenderPassBase*>& passes) override;
    float ScaleFactor() const override { return 2; }
    /// Where the straight picture has what the bent one shows at a point.
    ViewportPoint Map(ViewportPoint point) const override;
    /// The angle, in radians, between the middle of the bent picture and its upper edge. The corners stay
    /// where they are.
    static float CalcMaxOutputFieldOfViewYRadian(const Camera& camera);

    // Saved.
    MaterialOrShader blitMat{"Hidden/Zelk/FisheyeLens"};

private:
    struct FisheyeLensPass final : RenderPassBase {
        explicit FisheyeLensPass(FisheyeLensRenderer& parent)
            : RenderPassBase(PassEvent::AfterFinish), parent(parent) {}
        void Execute(PassContext& context) override;
        FisheyeLensRenderer& parent;
        RenderTarget target{"Target"};
    };

    void OnCreate() override;

    Ref<Camera> cam;
    FisheyeLensPass fisheyeLensPass{*this};
};

}  // namespace Zelk
