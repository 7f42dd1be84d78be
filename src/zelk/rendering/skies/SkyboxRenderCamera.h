#pragma once

#include "engine/scene/Component.h"
#include "zelk/rendering/passes/IPass.h"

namespace Zelk {

/// Makes a backdrop cheap: when the scene starts, everything on the layer "Freeze" is drawn once in all
/// directions, and from then on a camera behind its own one shows only this picture. What is called "BG" is
/// hidden. Sits on the main camera's object, which may turn but should stay where it is.
class SkyboxRenderCamera final : public Component {
public:
    static const Type<SkyboxRenderCamera> type;

    /// Things before the backdrop can be hidden by it. Otherwise it is always behind them.
    bool depthWrite = true;
    RenderFormat renderTextureFormat = RenderFormat::Argb32;
    /// Of each of the six pictures, in pixels.
    int textureSize = 1024;

private:
    void OnStart() override;
    void Render6Sides();
    void ShowSkybox();

    Ref<Camera> cubeCamera;
    Ref<Material> skybox;
};

}  // namespace Zelk

template <>
inline const Engine::EnumerationNames<Engine::RenderFormat> Engine::enumerationNames<Engine::RenderFormat>{
    {{"Argb32", Engine::RenderFormat::Argb32},
     {"ArgbHalf", Engine::RenderFormat::ArgbHalf},
     {"ArgbFloat", Engine::RenderFormat::ArgbFloat}}};
