#pragma once

#include "engine/graphics/Fwd.h"
#include "samples/PlotTestCamera.h"

/// A sample: two ways to write the same in a shader, and which of them takes longer. A touch shows the next
/// pair; a new one is one more line of the table in the source.
class SpeedTestCamera final : public PlotTestCamera {
public:
    static const Engine::Type<SpeedTestCamera> type;
    SpeedTestCamera();

private:
    void Prepare() override;
    void Measure() override;

    // Saved.
    Engine::Ref<Engine::Text> text2;
    Engine::Ref<Engine::Text> way1;
    Engine::Ref<Engine::Text> way2;

    // This run only.
    Engine::Ref<Engine::Material> mat1;
    Engine::Ref<Engine::Material> mat2;
};
