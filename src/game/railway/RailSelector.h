#pragma once

#include "game/railway/IRail.h"

/// One of the two tracks of a rail.
class RailSelector final : public IRail {
public:
    /// `track` is 0 or 1.
    RailSelector(const Engine::Ref<Rail>& rail, int track) : rail(rail), track(track) {}

    /// Ten times the rail's number, plus the track: rail 1 has the tracks 10 and 11.
    int Number() const override;
    float Length() const override;
    Engine::Ref<TrainController> Train() const override;
    void SetTrain(const Engine::Ref<TrainController>& train) override;
    float SearchMostNearPoint(Engine::Vector3 pos) const override;
    Engine::Vector3 GetPos(float t) const override;
    float GetR(float t1, float t2) const override;
    bool IsWarp(float t) const override;
    Engine::Ref<Engine::VirtualCamera> StartCamera() const override;

private:
    Engine::Ref<Rail> rail;
    int track;
};
