#pragma once

#include "engine/cameras/Fwd.h"
#include "game/screens/gallery/GallaryTrainView.h"

/// One car at a time, on its stand, which the player turns round.
class Gallary::TrainViewState final : public State {
public:
    static const Engine::Type<TrainViewState> type;

    /// The series, by its place in the cabinet. To be told before the state is entered.
    int current = 0;

private:
    void OnInitialize() override;
    void Enter();
    void Leave();
    void ShowKeys();
    void SelectCar();

    /// None for an index below 0.
    void Choose(int index);
    void Step(int by);
    Engine::Task<> Load();
    void Show(const Engine::Ref<Engine::SceneObject>& model);
    void Remove();
    void AimCamera();
    void PutOnStand();
    void LookInside();

    // Bound.
    Engine::Ref<ButtonElement> ArrowL;
    Engine::Ref<ButtonElement> ArrowR;
    Engine::Ref<ButtonElement> BackButton;
    Engine::Ref<Engine::SceneObject> TutorialButtonGallaryViewTrain;
    Engine::Ref<GallaryTrainView> view;

    Engine::Ref<Engine::VirtualCamera> outerCamera;
    Engine::Ref<Engine::SceneObject> stand;  // May be null.
    std::vector<const MTrain*> trains;       // The cars of the series.
    int selected = -1;
    std::shared_ptr<Zelk::IControlToken> preferred;  // The gamepad begins with the key of the car.
    int loadCounter = 0;                      // A model that comes after another was asked for is not shown.
    Engine::Ref<Engine::SceneObject> target;  // Holds the car by its middle. Null without one.
    std::vector<Engine::Ref<Engine::VirtualCamera>> innerCameras;
};
