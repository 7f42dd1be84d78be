#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "zelk/geometry/fields/Brush.h"
#include "zelk/geometry/fields/FlowField.h"
#include "zelk/geometry/fields/InkField.h"
#include "zelk/geometry/fields/WaveField.h"
#include "zelk/input/Fwd.h"

/// A sample: ink on water, over the whole screen. The finger leaves ink and waves, and stirs the water, which
/// carries the ink away. Shows how the fields that flow are made, drawn into and moved on.
class TestField final : public Engine::Component {
public:
    static const Engine::Type<TestField> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Drag(const Zelk::TouchEventData& touch);

    std::optional<Zelk::FlowField> flowField;
    std::optional<Zelk::WaveField> waveField;
    std::optional<Zelk::InkField> inkField;
    Zelk::Brush waveBrush;
    Zelk::Brush flowBrush;
    Zelk::Brush inkBrush;
    float aspect = 1;
};
