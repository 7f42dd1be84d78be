#pragma once

#include "engine/scene/SceneObject.h"

/// The screen with the licences of all that the game stands on: the texts "license/0" to "license/999".
class Licences final : public Engine::Component {
public:
    static const Engine::Type<Licences> type;

private:
    void OnCreate() override;
    void OnStart() override;

    // Bound.
    Engine::Ref<Engine::SceneObject> scroll;
    Engine::Ref<Engine::SceneObject> item;  // Has the first text; copies of it have the others.
};
