#pragma once

#include <memory>
#include <vector>

#include "engine/base/Stream.h"
#include "engine/base/Task.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "game/railway/Fwd.h"
#include "zelk/core/pools/ListPool.h"

/// A train: its cars, the head first, and how they move along a track. Stands on an object of its own; the
/// layout makes one for each track that carries cars.
///
/// A running train goes round at its series' top speed and leaves out the warp stretches of the track. A
/// stopped one eases toward its place on the track, which is what coupling needs: the player holds a car near
/// the train, the others make room. Every train ends in a tail car that it makes by itself.
///
/// Distances are metres along the track, speeds kilometres an hour. Main thread only.
class TrainController final : public Engine::Component {
public:
    static const Engine::Type<TrainController> type;

    /// What is wrong with a place for a car: any of these together.
    enum Result : unsigned {
        Successed = 0,
        CantHead = 1,
        CantMiddle = 2,
        CantTail = 4,
        BadSeries = 8,
        AlreadyHead = 16,
        LimitOver = 32,
    };
    using Coachs = std::vector<Engine::Ref<TrainCoach>>;

    /// To be called once, before anything else.
    void Init(std::shared_ptr<IRail> track) { rail = std::move(track); }
    const std::shared_ptr<IRail>& Rail() const { return rail; }

    // Running. A started train stands for a second, then takes another one to reach its full speed.

    bool Running() const { return running; }
    void SetRunning(bool runs);
    /// Of the series; 0 before the train has run.
    float TopSpeed() const { return topSpeed; }
    /// From 0, standing, to 1, full speed; grows by 1 each second while the train runs.
    float Acceleration() const { return acceleration; }
    void SetAcceleration(float value) { acceleration = value; }
    /// The cars stand in a straight row behind the train's object, and nothing moves them.
    bool ViewMode() const { return viewmode; }
    void SetViewMode(bool views);

    /// Stops the train with its middle near that position, or its front at that distance.
    void SetCoachMode(Engine::Vector3 pos);
    void SetCoachMode(float pos);
    /// The same for a train that nobody sees yet: it does not glide there.
    void PlaceAt(float pos);

    /// Moves the train by a frame. The engine calls it in every frame; call it yourself right after putting a
    /// train together.
    void Update();

    /// A car that has come near a warp stretch, or has left one out; one at most in a frame. A camera that
    /// rides on it should look away.
    Engine::Observable<Engine::Ref<TrainCoach>> OnWarp() const { return onWarp; }

    // Places for cameras: above the first car, above the last one, and one that wanders from end to end.
    const Engine::Ref<Engine::Transform>& GetTrainAtPos();
    const Engine::Ref<Engine::Transform>& GetTrainFinalAtPos();
    const Engine::Ref<Engine::Transform>& GetTrainMovingAtPos();

    // Cars. The tail car counts, unless it says otherwise.

    const Coachs& GetTrainCoachs() const { return coachs; }
    /// Without the tail car, which is made anew when the train is loaded, and without one that is only tried.
    Coachs GetTrainCoachsSaving() const;
    /// 0 without cars.
    int GetTrainSerieseId() const;
    int GetCount() const { return int(coachs.size()); }
    float TrainLength() const;
    /// Both ends of each car where it comes to stand, while the train is stopped.
    Zelk::ListPool<Engine::Vector3>::Handle FindStandsListPool() const;
    bool TestTail() const { return !coachs.empty(); }
    /// Whether the player can take the car out: all but the tail car.
    bool Selectable(const Engine::Ref<TrainCoach>& t) const;

    /// Tries a car at the place on the train that is nearest to `pos`, and says what is wrong with it there.
    /// It is in the train until TestRemoveCoach, AddCoach or the next try, and stays where it is held. `max`
    /// is how many cars there may be beside the tail car. With `move` there may be a head car already.
    Result TestCoach(Engine::Ref<TrainCoach> t, Engine::Vector3 pos, bool move, int max);
    void TestRemoveCoach(const Engine::Ref<TrainCoach>& t);
    /// Puts a car there for good, whatever TestCoach would say. The tail car has come when the task ends; it
    /// comes also when the caller is cancelled.
    Engine::Task<> AddCoach(Engine::Ref<TrainCoach> t, Engine::Vector3 pos, bool move, int max);
    /// The same at the end, before the tail car.
    Engine::Task<> AddCoach(Engine::Ref<TrainCoach> t);
    /// Takes a car out and gives its id. A train without its head or its tail car ends: then all cars are
    /// destroyed, and all ids given. Only then, and only with `removeTarget`, is the car itself destroyed.
    std::vector<int> RemoveCoach(const Engine::Ref<TrainCoach>& t, bool removeTarget);

    /// Remembers the list of cars, and puts it back.
    void SaveState() { rememberedCoachs = coachs; }
    void LoadState();

private:
    void OnUpdate() override { Update(); }
    void OnLateUpdate() override;
    void PlaceTrainMovingAtPos();

    void MoveAlong();
    void MoveTogether();
    /// The first place outside of warp stretches for a car whose rear end is there, or so many steps on.
    float FindStand(float rear, float length, float step) const;
    /// The same for the front of the head car, which may only be moved ahead.
    float FindHeadFront(float front) const;
    void LayInRow();
    /// Degrees by which a car between those distances leans into the curve.
    float CalcR(float t1, float t2) const;
    void SetJointSound(bool plays);
    void UpdateTailLamp();

    unsigned Insert(const Engine::Ref<TrainCoach>& t, Engine::Vector3 pos, bool move, int max);
    Engine::Task<> AddTail();
    Engine::Task<> LoadTail();

    // This run only.
    std::shared_ptr<IRail> rail;
    Coachs coachs;
    Coachs rememberedCoachs;          // By SaveState.
    Engine::Ref<TrainCoach> tail;     // Null or gone before the first one has come.
    Engine::Ref<TrainCoach> testing;  // The car that is being tried.

    bool viewmode = false;
    bool running = true;
    /// The next time that the train is laid out standing, its cars jump to their places.
    bool jumpsToPlaces = true;
    float topSpeed = 0;
    float acceleration = 0;
    /// Where the front of a standing train is, and where it is on its way to.
    float trainPos = 0;
    float wantedTrainPos = 0;
    Engine::Subject<Engine::Ref<TrainCoach>> onWarp;

    bool playsJointSound = false;
    /// The cars have changed since the sound was switched for them.
    bool haveCoachsChanged = false;

    Engine::Ref<Engine::Transform> trainAtPos;
    Engine::Ref<Engine::Transform> trainFinalAtPos;
    Engine::Ref<Engine::Transform> trainMovingAtPos;
    /// In cars from the front, and which way it goes.
    float trainMovingAtPosIndex = 0;
    float trainMovingAtPosFactor = 1;
};
