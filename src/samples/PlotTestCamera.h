#pragma once

#include <span>

#include "engine/base/Task.h"
#include "engine/graphics/Texture2D.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/rendering/materials/MaterialOrShader.h"
#include "zelk/rendering/targets/RenderTarget.h"

/// A sample: the curves of functions in shaders, and how long a million pixels of each take. A touch shows
/// the next one. Shows how a shader's keywords are switched, and how something on the graphics side is
/// measured: by waiting for a pixel of it.
class PlotTestCamera : public Engine::Component {
public:
    static const Engine::Type<PlotTestCamera> type;
    PlotTestCamera();

protected:
    /// Each has a keyword of its name.
    explicit PlotTestCamera(std::span<const char* const> testKinds) : testKinds(testKinds) {}
    /// The next one with each touch.
    virtual Engine::Task<> ChangeKinds();
    /// Makes the material show the present kind.
    virtual void Prepare();
    virtual void Measure() { Measure(text1, 1); }
    /// Draws the material as it is now, and writes how long that takes.
    void Measure(const Engine::Ref<Engine::Text>& text, int number);

    // Saved.
    Zelk::MaterialOrShader mat{"Zelk/Plot"};
    Engine::Ref<Engine::Text> text1;

    // This run only.
    std::size_t testKind = 0;

private:
    void OnStart() override;
    void OnUpdate() override;
    /// Returns when it is there.
    void Draw();

    std::span<const char* const> testKinds;
    Zelk::RenderTarget rtex{"Plot"};
    Engine::Ref<Engine::Texture2D> texture;
};
