#pragma once

#include "zelk/app/time/FramerateTimingWatch.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/passes/IPass.h"
#include "zelk/rendering/skies/Clouds.h"
#include "zelk/rendering/skies/FlatSky.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// Paints the sky behind everything that its orthographic camera sees: day, sunset and night, with clouds
/// that the wind drives. Sits on the camera's object.
///
/// The picture is drawn 5 to 15 times a second, as the device allows, and copied in the other frames.
class Sky2DPass final : public FlatSky, public Clouds::Weather, public IPass {
public:
    static const Type<Sky2DPass> type;
    using CloudKind = Clouds::Kind;
    Sky2DPass();

    void Process(float deltaTime) override;
    /// Tells the shaders of the sky that this camera sees.
    void Apply(const Camera& camera);
    void GetPasses(std::vector<RenderPassBase*>& passes) override {
        if (IsActiveAndEnabled()) passes.push_back(&pass);
    }
    /// The part of the scale that keeps the picture's upper edge where it is when the screen is turned.
    float SkyScale() const override;

    // Saved.
    MaterialOrShader sky2DMat{"Zelk/Sky2D/Sunset"};
    MaterialOrShader sky2DPostMat{"Zelk/Sky2D/SunsetPost"};
    MaterialOrShader sky2DCloudMat{"Zelk/Sky2D/Cloud"};
    /// Rings of light around the sun.
    bool circleLine = false;

private:
    struct Pass final : RenderPassBase {
        explicit Pass(Sky2DPass& parent) : RenderPassBase(PassEvent::BeforeOpaques), parent(parent) {}
        void Execute(PassContext& context) override;
        void Draw(CommandBuffer& commands);

        Sky2DPass& parent;
        RenderTarget skyRT{"_skyRT"};
        RenderTarget cloudRT{"_cloudRT"};
        RenderTarget finalRT{"_finalRT"};
        FramerateTimingWatch timing{30};
        float prevCameraY = -1;
    };

    void OnDestroy() override;
    void DrawByLot(Xor128& random) override;

    Pass pass{*this};
};

}  // namespace Zelk
