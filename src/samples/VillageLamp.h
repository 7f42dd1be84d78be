#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/events/Handlers.h"
#include "zelk/json_datamap/maps/DataMapKey.h"

/// A street lamp that a touch lights or puts out. Whether it is lit is a flag of the data map, so other
/// scenes can ask for it, and it is the same when the player comes back.
class VillageLamp final : public Engine::Component, public Engine::ClickHandler {
public:
    static const Engine::Type<VillageLamp> type;

    const Zelk::DataMapKey& Flag() const { return flag; }

private:
    void OnStart() override;
    void OnPointerClick(Engine::PointerEvent& event) override;

    // Saved.
    Zelk::DataMapKey flag;
    Engine::Ref<Engine::SceneObject> light;
};
