#pragma once

#include <optional>

#include "engine/graphics/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/geometry/fields/DencityFieldPolygonGenerator.h"

/// A sample: a sandpit of ten by ten, from its lower left corner on. Under the finger the sand heaps up. How
/// much lies where is kept in a density field; what is more than a thin layer becomes a mesh.
class TestDencityField final : public Engine::Component,
                               public Engine::PressHandler,
                               public Engine::DragHandler {
public:
    static const Engine::Type<TestDencityField> type;

private:
    void OnStart() override;
    void OnPointerDown(Engine::PointerEvent& event) override { OnDrag(event); }
    void OnPointerUp(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent& event) override;
    void Show();

    // Saved.
    /// Shows the field itself, brighter where there is more.
    Engine::Ref<Engine::RawImage> rawImage;
    float height = 2;  // Of the highest heaps.

    // This run only.
    std::optional<Zelk::CPUDencityField> dencityField;
    std::optional<Zelk::DencityFieldPolygonGenerator> gene;
    Engine::Ref<Engine::Mesh> mesh;
};
