#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"

/// A sample: the scene "Texts", where all texts follow the language that the player chooses there.
class TextShow final : public Engine::Component {
public:
    static const Engine::Type<TextShow> type;

private:
    void OnStart() override;

    void More() { AddCars(1); }
    void Fewer() { AddCars(-1); }
    void AddCars(int count);
    /// Of what the station master says; behind the last one he begins again.
    void TurnPage();

    // Saved.
    Engine::Ref<Engine::SceneObject> sign;
    Engine::Ref<Engine::SceneObject> clock;
    Engine::Ref<Engine::SceneObject> visitor;
    Engine::Ref<Engine::SceneObject> speech;
    Engine::Ref<Engine::RectTransform> story;
    Engine::Ref<Engine::Slider> width;
    Engine::Ref<Engine::Toggle> japanese;
    Engine::Ref<Engine::Toggle> english;

    // This run only.
    int page = -1;
};
