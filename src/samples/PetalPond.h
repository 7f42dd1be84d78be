#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/core/numbers/Xor128.h"
#include "zelk/geometry/fields/CPUFlowField.h"

/// A round pond whose water turns and carries petals round the stones in it. A finger stirs it.
class PetalPond final : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
public:
    static const Engine::Type<PetalPond> type;

private:
    struct Petal {
        Engine::Ref<Engine::Transform> place;
        Engine::Vector2 position = {};
        float angle = 0;  // Degrees.
        float age = 0;    // Seconds.
    };

    void OnStart() override;
    void OnUpdate() override;
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent&) override {}
    void OnDrag(Engine::PointerEvent& event) override;
    /// In the space of the water.
    Engine::Vector2 PlaceOf(const Engine::PointerEvent& event, Engine::Vector2 position) const;
    void Drop(Petal& petal);

    // Saved.
    float radius = 6;
    int count = 60;
    Engine::Ref<Engine::SceneObject> petal;   // What the others are copies of.
    Engine::Ref<Engine::SceneObject> stones;  // With a stone as each child.

    // This run only.
    std::optional<Zelk::CPUFlowField> water;
    std::vector<Petal> petals;
    Zelk::Xor128 random{7};
};
