/*
 * Gives one car its lamps, its sound source and its pose on the track. Lamps and running gear are
 * searched for by object name on first use and then kept, so later calls work from these lists. In
 * curves FollowTrack bends body and bogies away from the pose they had when first looked up, and
 * StandStraight brings that pose back. TrainController sets the car's own pose and then calls one
 * of the two.
 */
#include "game/railway/TrainCoach.h"

#include "engine/audio/AudioMixer.h"
#include "engine/audio/AudioSource.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SceneObject.h"
#include "game/master_data/MTrain.h"
#include "game/railway/IRail.h"
#include "game/railway/SwitchTimeObject.h"
#include "game/railway/TrainInnerBounds.h"
#include "zelk/app/sound/AudioVolumeManager.h"
#include "zelk/debug/DebugDrawExt.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;

const Type<TrainCoach> TrainCoach::type{"TrainCoach",
                                        Component::type,
                                        {{"Length", &TrainCoach::Length},
                                         {"Id", &TrainCoach::Id},
                                         {"DrawGizmos", &TrainCoach::DrawGizmos, Zelk::OnDrawGizmos{}}}};

namespace {

void FindLamps(const Ref<SceneObject>& car, std::string_view path, std::vector<Ref<SceneObject>>& lamps) {
    for (const Ref<SceneObject>& lamp : Zelk::FindAllListPool(car, path)) lamps.push_back(lamp);
}

// A lamp with a SwitchTimeObject is switched through its display flag, because SetActive from here
// would be overridden at the next change of time. Lamps destroyed since the search are skipped.
void Shine(const std::vector<Ref<SceneObject>>& lamps, bool on) {
    for (const Ref<SceneObject>& lamp : lamps) {
        if (!lamp) continue;
        if (Ref<SwitchTimeObject> timed = lamp->TryGetComponent<SwitchTimeObject>())
            timed->SetDisplay(on);
        else
            lamp->SetActive(on);
    }
}

}  // namespace

const MTrain& TrainCoach::TrainRecord() const { return MTrain::FromId(Id); }
bool TrainCoach::IsHead() const { return TrainRecord().IsHead != 0; }
bool TrainCoach::IsMiddle() const { return TrainRecord().IsMiddle != 0; }

/// From its rear end to the front.
void TrainCoach::DrawGizmos() {
    Zelk::GizmosDraw gizmos;
    gizmos.Begin();
    Zelk::DebugDrawExt::DrawWireArrow(gizmos, GetTransform()->Position(), GetTransform()->Forward() * Length);
    gizmos.End();
}

void TrainCoach::OnEnable() {
    // Cars start dark; the controller lights the ends of the train on its updates.
    SetTailLamp(false);
    SetHeadLight(false);
}

void TrainCoach::SetTailLamp(bool shines) {
    if (!tailLamps) {
        FindLamps(GetSceneObject(), "%TailLamp", tailLamps.emplace());
        FindLamps(GetSceneObject(), "%TailLampQuad", *tailLamps);
        // Set to the opposite of what is wanted, so that the first call gets past the test below
        // and the model's lamps take a known state.
        areTailLampsOn = !shines;
    }
    // The controller calls this on each update, so an unchanged state ends here.
    if (areTailLampsOn == shines) return;
    areTailLampsOn = shines;
    Shine(*tailLamps, shines);
}

void TrainCoach::SetHeadLight(bool shines) {
    if (!headLights) FindLamps(GetSceneObject(), "%HeadLight", headLights.emplace());
    Shine(*headLights, shines);
}

const Ref<AudioSource>& TrainCoach::AudioSource() {
    if (audioSource) return audioSource;
    audioSource = GetSceneObject()->AddComponent<Engine::AudioSource>();
    audioSource->SetMixerGroup(Zelk::AudioVolumeManager::Instance()->GetAudioMixerGroup("SE3D"));
    audioSource->SetRollOff(10, 100);
    audioSource->SetSpatialBlend(1);
    return audioSource;
}

const TrainCoach::RunningGear& TrainCoach::GetRunningGear() {
    if (gear) return *gear;
    // Filled before the test for children, so a car without a body keeps an empty gear: body stays
    // null and there are no bogies, which both users check for.
    gear.emplace();
    if (GetTransform()->ChildCount() == 0) return *gear;
    gear->body = GetTransform()->Child(0);
    gear->bodyPosition = gear->body->LocalPosition();
    gear->bodyRotation = gear->body->LocalRotation();
    for (const Ref<SceneObject>& bogie : Zelk::FindAllListPool(GetSceneObject(), "%Bogie")) {
        // Measured in the car's own space, before FollowTrack first moves the body, so the
        // distances are those of the straight car.
        Vector3 place = GetTransform()->WorldToLocal().Point(bogie->GetTransform()->Position());
        gear->bogies.push_back({bogie->GetTransform(), place.z});
    }
    // FollowTrack takes the first entry as the rear bogie and the last as the front one.
    std::ranges::sort(gear->bogies, {}, &RunningGear::Bogie::along);
    return *gear;
}

// Lays the body's axis through the two track points under its outermost bogies, then turns each
// bogie along the track. With fewer than two bogies there is no such line, and the body stays as
// it is.
void TrainCoach::FollowTrack(const IRail& rail, float rear, Vector3 position, Quaternion rotation) {
    const RunningGear& parts = GetRunningGear();
    if (parts.bogies.size() < 2) return;
    Quaternion toCar = rotation.Inverse();
    // Gives the track point that many metres ahead of the car's rear end, in the car's space,
    // since the body's pose is local to the car.
    auto placeAt = [&](float along) { return toCar * (rail.GetPos(rear + along) - position); };
    float first = parts.bogies.front().along;
    Vector3 back = placeAt(first);
    Vector3 forward = Normalized(placeAt(parts.bogies.back().along) - back);
    Quaternion turn = Quaternion::LookRotation(forward);
    // Goes back from the rear bogie to where the body's rear end belongs: with that bogie at 3 m,
    // the origin is 3 m behind its track point. The saved pose is applied on top, so an offset in
    // the model is kept.
    parts.body->SetLocalPose(back - forward * first + turn * parts.bodyPosition, turn * parts.bodyRotation);
    for (const RunningGear::Bogie& bogie : parts.bogies) {
        // The track's direction over one metre around the bogie, seen from the turned body. On
        // straight track it is about (0, 0, 1), which gives 0 degrees; a sideways part x turns the
        // bogie about the up axis.
        Vector3 way = turn.Inverse() * (placeAt(bogie.along + 0.5f) - placeAt(bogie.along - 0.5f));
        float degrees = Degrees(std::atan2(way.x, way.z));
        bogie.transform->SetLocalRotation(Quaternion::AngleAxis(degrees, Vector3::Up()));
    }
}

void TrainCoach::StandStraight() {
    const RunningGear& parts = GetRunningGear();
    if (parts.body) parts.body->SetLocalPose(parts.bodyPosition, parts.bodyRotation);
    for (const RunningGear::Bogie& bogie : parts.bogies) bogie.transform->SetLocalRotation({});
}

void TrainCoach::TranslateZ(float z) {
    // Direct children are enough, as deeper objects move with their parents.
    for (Transform* child : GetTransform()->Children())
        child->SetPosition(child->Position() + Vector3{0, 0, z});
    if (Ref<BoxCollider> box = GetSceneObject()->TryGetComponent<BoxCollider>())
        box->SetCenter(box->Center() + Vector3{0, 0, z});
    if (Ref<TrainInnerBounds> inner = GetSceneObject()->TryGetComponent<TrainInnerBounds>())
        inner->TranslateZ(z);
    Length += z;
}
