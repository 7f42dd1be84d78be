#pragma once

#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "game/railway/Fwd.h"
#include "game/railway/LayoutTime.h"

/// Lets trains run on the rails of a scene that is no layout: behind a title, or in a sample.
class DioramaTrains final : public Engine::Component {
public:
    static const Engine::Type<DioramaTrains> type;

    struct TrainSet {
        static const Engine::Type<TrainSet> type;
        int track = 10;
        /// Ids of MTrain, the head first; the tail comes by itself.
        std::vector<int> cars;
        /// Where the train begins, in metres along its track.
        float start = 0;
    };

private:
    void OnCreate() override;
    void OnStart() override;
    /// A transition that leads here shows them when they stand there.
    Engine::Task<> CoupleAll();
    Engine::Task<> Couple(TrainSet set);

    // Saved.
    std::vector<TrainSet> trains;
    LayoutTime time = LayoutTime::Daytime;

    // This run only.
    std::vector<std::shared_ptr<IRail>> tracks;
};
