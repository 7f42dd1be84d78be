#pragma once

#include <vector>

#include "game/master_data/Fwd.h"
#include "zelk/scene_objects/StateQuorvel.h"

/// The gallery of trains: the player takes a series out of the cabinet, turns its cars round, and looks into
/// them.
class Gallary final : public Zelk::StateQuorvel<Gallary> {
public:
    static const Engine::Type<Gallary> type;
    class SelectTrainCategory;
    class TrainViewState;
    class TrainInnerViewState;
    class GallaryTrainView;

private:
    void OnCreate() override;
    void OnStart() override;
    Engine::Task<> StartUp();

    std::vector<const MTrainSeries*> trainSeriesTable;  // Those in the cabinet.
};
