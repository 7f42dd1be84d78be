#pragma once

#include <vector>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/scene/Component.h"
#include "game/railway/Fwd.h"

/// Where a road crosses the railway, on the object that has the barriers (models "crossing") and the waiting
/// cars below it. The road runs along the object's z axis.
///
/// It closes in time for every train and lets the cars pass while none comes. An audio source beside it is
/// the bell, struck with the first changes of the lamps. Without `keepsItself` another component does all
/// that, with the functions below: the sample LevelCrossing is one.
class RoadCrossing final : public Engine::Component {
public:
    static const Engine::Type<RoadCrossing> type;

    /// One is on it, or so near that the last cars and the barriers just have time.
    bool IsTrainNear() const;

    /// 0 closes, 80 opens.
    Engine::Tween SwingBarriers(float degrees);
    static constexpr int noLamp = -1;
    /// The lamps of each barrier take turns: 0 and 1.
    void ShineLamp(int which);
    /// All cars at once, each to the other side, if nothing stands in the way of any. What is put there
    /// meanwhile sends them back. They go on when the caller is cancelled.
    Engine::Task<> PassCars();
    bool AreCarsPassing() const { return areCarsPassing; }

private:
    struct Track {
        Engine::Ref<Rail> rail;
        int number = 0;
        /// Where the road crosses it, in metres along the track.
        float crossing = 0;
        /// So many metres before the road ends the next stretch that trains leave out, and so long it is.
        float tunnel = 0, leftOut = 0;
    };

    void OnStart() override;
    Engine::Task<> Keep();
    Engine::Task<> Blink();
    Engine::Task<> DriveCars();
    bool AreWaysFree() const;
    /// See CrossingCar::Drive.
    Engine::Tween Drive(float share, float seconds);

    bool keepsItself = true;  // Saved.

    // This run only.
    std::vector<Track> tracks;
    std::vector<Engine::Ref<Engine::SceneObject>> barriers;
    std::vector<Engine::Ref<Engine::SceneObject>> lamps[2];
    std::vector<Engine::Ref<CrossingCar>> cars;
    float driven = 0;
    bool areCarsPassing = false;
    float barrierAngle = 0;
    Engine::Tween barrierSwing;
};
