#pragma once

#include "engine/cameras/Fwd.h"
#include "engine/scene/Component.h"
#include "game/railway/RailInterp.h"

/// A railway line of a layout: a loop through its children, each of which carries a RailPoint. Two tracks run
/// along it in opposite directions, side by side or on the same line. RailSelector gives one of them.
///
/// The way is worked out once, when the rail is created or first asked for, and never changes. The rail also
/// puts up invisible boxes along itself, so that nothing else is built there.
class Rail final : public Engine::Component {
public:
    static const Engine::Type<Rail> type;

    // Tracks are 0 and 1, distances metres along the track. See IRail.
    float GetLength(int n) const { return infos[n].interp.Length(); }
    Engine::Vector3 GetPos(int n, float t);
    float GetR(int n, float t1, float t2);
    bool IsWarp(int n, float t);
    float SearchMostNearPoint(int n, Engine::Vector3 pos);
    const Engine::Ref<TrainController>& GetTrain(int n) const { return infos[n].train; }
    void SetTrain(int n, const Engine::Ref<TrainController>& train) { infos[n].train = train; }

    /// Names the points after their places in the row: "0", "1" and so on.
    void Align();

    // Saved.
    /// From 1 on. Rails are listed in this order, and every second one runs the other way.
    int number = 1;
    Engine::Ref<Engine::VirtualCamera> StartCamera;
    /// From the middle of one track to that of the other.
    float between = 3.2f;
    /// Otherwise both tracks lie on the same line, and the layout uses only the first.
    bool IsDubleTruck = true;
    bool InverseDirection = false;
    /// Of the boxes that keep buildings away, beside the tracks. 0 and less take 10 and 3.5.
    float railWidth = -1;
    float railNearWidth = -1;

private:
    struct Info {
        RailInterp interp;
        Engine::Ref<TrainController> train;
    };

    void OnCreate() override;
    void OnDestroy() override;
    void DrawGizmos();
    void Init();
    void AddStretch(const Engine::Ref<RailPoint>& from, const Engine::Ref<RailPoint>& to);
    RailInterp MakeTrack(int n) const;
    void MakeCollition(std::string_view layer, bool trigger, float width);

    // This run only.
    bool init = false;
    RailInterp baseInterp;
    Info infos[2];
    std::vector<Engine::Ref<Engine::SceneObject>> collisions;
};
