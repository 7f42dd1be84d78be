#pragma once

#include "engine/cameras/Fwd.h"
#include "game/screens/gallery/GallaryTrainView.h"

/// Inside a car: the player looks around, from one seat after the other.
class Gallary::TrainInnerViewState final : public State {
public:
    static const Engine::Type<TrainInnerViewState> type;

    /// Which car. The state before hands it over.
    struct Param {
        Engine::Ref<Engine::SceneObject> coach;
        std::vector<Engine::Ref<Engine::VirtualCamera>> cams;  // At least one.
    };

private:
    void OnInitialize() override;
    void Enter();
    /// What one sees through the windows, in place of the table on which the car is shown.
    void ShowOutside(bool isShown);
    void Step(int by);
    void LookFrom(int newIndex, float seconds);

    // Bound.
    Engine::Ref<GallaryTrainView> view;
    Engine::Ref<ButtonElement> BackButton;
    Engine::Ref<ButtonElement> ArrowL;
    Engine::Ref<ButtonElement> ArrowR;

    // May be null.
    Engine::Ref<Engine::SceneObject> outside;
    Engine::Ref<Engine::SceneObject> showroom;

    std::shared_ptr<Param> param;
    int index = 0;
};
