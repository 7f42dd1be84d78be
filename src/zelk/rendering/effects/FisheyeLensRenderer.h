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
    float ScaleFactor() const override { return IsActiveAndEnabled() ? 2 : 1; }
    /// Where the straight picture has what the bent one shows at a point. The same while this is switched
    /// off.
    ViewportPoint Map(ViewportPoint point) const override;
    /// The angle, in radians, between the middle of the bent picture and its upper edge. The corners stay
    /// where they are.
    static float CalcMaxOutputFieldOfViewYRadian(const Camera& camera);

    // Between points of the picture, whose sides run from 0 to 1, and places around its middle, at first with
    // sides from -1 to 1, then in halves of its height. The aspect is that of the screen unless given.
    static Vector2 ToOrigin(Vector2 point) { return (point - Vector2{0.5f, 0.5f}) * 2; }
    static Vector2 FromOrigin(Vector2 place) { return place * 0.5f + Vector2{0.5f, 0.5f}; }
    static Vector2 MapAspect(Vector2 place, float aspect = ScreenAspect()) {
        return {place.x * aspect, place.y};
    }
    static Vector2 UnmapAspect(Vector2 place, float aspect = ScreenAspect()) {
        return {place.x / aspect, place.y};
    }

    // Saved.
    MaterialOrShader blitMat{"Hidden/Zelk/FisheyeLens"};

private:
    static float ScreenAspect();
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
