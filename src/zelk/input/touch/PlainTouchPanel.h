#pragma once

#include "engine/base/Function.h"
#include "engine/scene/Component.h"
#include "engine/ui/Modifiers.h"
#include "engine/ui/events/Handlers.h"

/// Says whether its graphic is touched, and how far the finger has gone in this frame. For a lever or a wheel
/// that is enough; Zelk::TouchPanel knows all fingers and what they do together.
///
/// Where `using namespace Zelk` stands, both names would be the same: include only one of them there. Scene
/// files say `::TouchPanel` for this one, and `Zelk::TouchPanel`.
class TouchPanel final : public Engine::Component,
                         public Engine::PressHandler,
                         public Engine::DragHandler,
                         public Engine::RaycastFilter {
public:
    static const Engine::Type<TouchPanel> type;

    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    bool Takes(Engine::Vector2 /*screenPoint*/,
               const Engine::Ref<Engine::Camera>& /*camera*/) const override {
        return true;
    }

    // May be empty.
    Engine::Function<void(Engine::PointerEvent&)> down, up, drag;
    bool IsTouching = false;
    /// In pixels.
    Engine::Vector2 DragValue;

private:
    void OnLateUpdate() override { DragValue = {}; }
    void OnDisable() override { IsTouching = false; }
};
