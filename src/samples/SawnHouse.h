#pragma once

#include "engine/base/Tween.h"
#include "engine/graphics/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"

/// A house that a touch saws through, where it is touched. The upper part stands beside the lower one until
/// the next touch puts it back.
class SawnHouse final : public Engine::Component, public Engine::ClickHandler {
public:
    static const Engine::Type<SawnHouse> type;

private:
    void OnPointerClick(Engine::PointerEvent& event) override;
    void Saw(Engine::Vector3 point);
    void PutBack();

    // Saved.
    Engine::Ref<Engine::Material> inside;
    Engine::Vector3 aside{9, 0, 0};  // From the lower part to the upper one.

    // This run only.
    Engine::Ref<Engine::Mesh> whole;
    Engine::Ref<Engine::Mesh> wholeFromAfar;
    Engine::Ref<Engine::SceneObject> lowerPart;
    Engine::Tween leap;
};
