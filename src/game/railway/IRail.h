#pragma once

#include "engine/base/Object.h"
#include "engine/cameras/Fwd.h"
#include "engine/math/Vector.h"
#include "game/railway/Fwd.h"

/// One track, as trains, cameras and the layout editor see it: a closed way by the metres along it. All
/// distances are good; the track goes round and round.
class IRail {
public:
    virtual ~IRail() = default;

    /// Saved layouts keep the track's train under this number.
    virtual int Number() const = 0;
    virtual float Length() const = 0;

    /// Null when no train runs here.
    virtual Engine::Ref<TrainController> Train() const = 0;
    virtual void SetTrain(const Engine::Ref<TrainController>& train) = 0;

    /// How far along the track is near that position, in steps of 5 metres.
    virtual float SearchMostNearPoint(Engine::Vector3 pos) const = 0;
    virtual Engine::Vector3 GetPos(float t) const = 0;
    /// By how many degrees the track turns at t1 on its way to t2, above 0 to the left.
    virtual float GetR(float t1, float t2) const = 0;
    /// Whether it lies on a stretch that trains leave out.
    virtual bool IsWarp(float t) const = 0;

    /// Shown while the player puts this track's train together. May be null.
    virtual Engine::Ref<Engine::VirtualCamera> StartCamera() const = 0;
};
