#pragma once

#include "game/layout/building/PaletteState.h"
#include "zelk/scene_objects/TransformExt.h"

/// The player puts the train of one track together, from cars in the palette. Meanwhile the train stands
/// where he looks, and makes room for the car that he holds. With an empty hand he sees all of it.
class LayoutMode::ChangeTrainState final : public PaletteState {
public:
    /// To be told before the state is entered.
    void SetTargetRail(const std::shared_ptr<IRail>& rail) { targetRail = rail; }

private:
    Engine::Task<> OnInitializeAsync() override;
    Engine::Task<> LoadAhead();
    void RequireTrain();
    void StopTrain();
    /// From where the rail's camera shows all of it, in its own direction.
    Engine::Vector3 FindViewOfTrain() const;
    /// There the view glides from wherever the player has left it.
    void ShowTrain();
    void Leave();
    void DeleteTrain();

    std::string FirstCategory() const override;
    std::string GetName(int id) const override;
    bool CanTake(int id) const override;
    void Start(PartsUI& item) override;
    std::string_view Move(PartsUI& item) override;
    std::string_view TestTrain(const Engine::Ref<TrainCoach>& coach);
    /// Where its rear end would be in the player's hand.
    Engine::Vector3 RearInHand(const TrainCoach& coach) const;
    /// While it is tried. One that fits glides out of the hand into the gap that the train has made for it;
    /// any other is held over the train.
    void ShowInHand(const Engine::Ref<TrainCoach>& coach, bool fits);
    void Keep(PartsUI& item) override;
    void TakeBack(PartsUI& item) override;

    std::shared_ptr<IRail> targetRail;
    Engine::Ref<TrainController> train;
    /// Of the rail. May be null.
    Engine::Ref<Engine::VirtualCamera> camera;
    /// As it stood, in the world.
    Zelk::TransformState cameraTransformState;

    /// The middle of the car that the player carries, and from there to where he sees it.
    Engine::Vector3 heldAt, fromHand;
    Engine::Quaternion turnInHand;
};
