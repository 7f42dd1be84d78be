#pragma once

#include <deque>
#include <vector>

#include "engine/rendering/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"

/// A place in the air to draw on. As soon as a drawn line meets itself, or the finger goes, what it goes
/// around becomes solid and falls.
class CookieTray final : public Engine::Component, public Engine::PressHandler, public Engine::DragHandler {
public:
    static const Engine::Type<CookieTray> type;

private:
    void OnPointerDown(Engine::PointerEvent& event) override;
    void OnDrag(Engine::PointerEvent& event) override;
    void OnPointerUp(Engine::PointerEvent& event) override;
    void AddPoint(Engine::Vector2 point);
    /// Does nothing with what is too small, or still crosses itself.
    void Bake(std::vector<Engine::Vector2> outline);

    // Saved.
    std::vector<Engine::Color> doughs;

    // This run only.
    std::vector<Engine::Vector2> line;  // Empty while nothing is drawn.
    std::deque<Engine::Ref<Engine::SceneObject>> cookies;
    int baked = 0;
};
