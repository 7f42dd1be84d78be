#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "rendering/materials/MaterialOrShader.h"
#include "rendering/targets/RenderTarget.h"

/// A sample: the curves of functions in shaders, and how long a million pixels of each take. A touch shows
/// the next one. Shows how a shader's keywords are switched, and how something on the graphics side is
/// measured: by waiting for a pixel of it.
class PlotTestCamera final : public Engine::Component {
public:
    static const Engine::Type<PlotTestCamera> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    Engine::Task<> ChangeKinds();
    /// In milliseconds.
    double Measure();

    // Saved.
    Zelk::MaterialOrShader mat{"Zelk/Plot"};
    Engine::Ref<Engine::Text> text1;

    // This run only.
    std::size_t testKind = 0;
    Zelk::RenderTarget rtex{"Plot"};
    Engine::Ref<Engine::Texture2D> texture;
};
