// How a train moves, sounds and shines.
#include "game/railway/TrainController.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Transform.h"
#include "game/common/MirokAudioManager.h"
#include "game/master_data/MTrain.h"
#include "game/master_data/MTrainSeries.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"

using namespace Engine;

namespace {

// A track that is all warp stretch has no place for a train; no frame tries for ever.
constexpr int maxTries = 10000;
constexpr float fallbackSpeed = 60;

float FindTopSpeed(const TrainCoach& head) {
    try {
        return float(MTrainSeries::FromId(head.TrainRecord().TrainSeriesId).IntMaxSpeed());
    } catch (const std::exception& error) {
        Log::Error(error.what());
        return fallbackSpeed;
    }
}

}  // namespace

void TrainController::SetRunning(bool runs) {
    // A new controller counts as running, but its cars have no speed and no places yet.
    bool isMoving = running && !jumpsToPlaces && topSpeed > 0;
    if (runs && isMoving) return;
    if (!coachs.empty()) {
        const TrainCoach& head = *coachs.front();
        topSpeed = FindTopSpeed(head);
        if (isMoving) trainPos = wantedTrainPos = head.TrainPos + head.Length;
    }
    jumpsToPlaces = true;
    running = runs;
}

void TrainController::SetViewMode(bool views) {
    if (views) LayInRow();
    viewmode = views;
}

void TrainController::SetCoachMode(Vector3 pos) {
    SetCoachMode(rail->SearchMostNearPoint(pos) + TrainLength() / 2);
}

void TrainController::SetCoachMode(float pos) {
    SetRunning(false);
    wantedTrainPos = pos;
    Update();
}

void TrainController::PlaceAt(float pos) {
    SetRunning(false);
    trainPos = wantedTrainPos = pos;
    Update();
}

void TrainController::Update() {
    // Cars may have been destroyed by others, with their scene for example.
    std::erase_if(coachs, [](const Ref<TrainCoach>& coach) { return !coach; });
    if (coachs.empty()) topSpeed = 0;
    UpdateTailLamp();
    if (viewmode) return;
    if (!running) SetJointSound(false);
    if (!running || jumpsToPlaces) {
        MoveTogether();
        return;
    }
    SetJointSound(true);
    MoveAlong();
}

/// Each car runs by itself. The head car leaves out a warp stretch as soon as it would be in it; the others
/// follow when they come there.
void TrainController::MoveAlong() {
    acceleration += Time::Delta();
    float pull = Clamp01(acceleration);
    bool isMoving = Time::Delta() > 0;  // Not while the player looks at a photo.
    float advance = pull * Time::Delta() * topSpeed / 3.6f;
    float length = rail->Length();
    int tries = 0;
    TrainCoach* atWarp = nullptr;
    TrainCoach* before = nullptr;
    for (std::size_t i = 0; i < coachs.size() && tries <= maxTries; tries++) {
        TrainCoach& coach = *coachs[i];
        coach.AudioSource()->SetVolume(isMoving ? pull : 0);
        coach.TrainPos = std::fmod(coach.TrainPos + advance, length);
        float rear = coach.TrainPos, front = rear + coach.Length;
        bool isInWarp = rail->IsWarp(rear) || rail->IsWarp(front);
        if (isInWarp && !before) {
            coach.TrainPos += 0.1f;
            atWarp = &coach;
            continue;
        }
        if (isInWarp) coach.TrainPos = before->TrainPos - coach.Length;

        Vector3 position = rail->GetPos(rear);
        Quaternion rotation = Quaternion::LookRotation(rail->GetPos(front) - position) *
                              Quaternion::AngleAxis(CalcR(rear, front), Vector3::Forward());
        coach.GetTransform()->SetPose(position, rotation);
        coach.FollowTrack(*rail, rear, position, rotation);
        if (isInWarp || rail->IsWarp(front + coach.Length)) atWarp = &coach;
        before = &coach;
        i++;
    }
    if (atWarp) onWarp.Push(Ref<TrainCoach>(atWarp));
}

float TrainController::CalcR(float t1, float t2) const {
    float turn = rail->GetR(t1, t2 + 15) / 180;
    return std::clamp(std::copysign(turn * turn * 180, turn), -3.f, 3.f);
}

float TrainController::FindStand(float rear, float length, float step) const {
    auto isInWarp = [&](float at) { return rail->IsWarp(at) || rail->IsWarp(at + length); };
    if (!isInWarp(rear)) return rear;
    for (int tries = 0; isInWarp(rear) && tries < maxTries; tries++) rear += step;
    // Right at the end of the stretch: there it stays while the train comes nearer.
    float inside = rear - step;
    for (int i = 0; i < 8; i++) (isInWarp(Mix(inside, rear, 0.5f)) ? inside : rear) = Mix(inside, rear, 0.5f);
    return rear;
}

float TrainController::FindHeadFront(float front) const {
    float length = coachs.front()->Length;
    return FindStand(front - length, length, 1) + length;
}

Zelk::ListPool<Vector3>::Handle TrainController::FindStandsListPool() const {
    auto ends = Zelk::ListPool<Vector3>::Rent();
    if (coachs.empty()) return ends;
    float front = FindHeadFront(wantedTrainPos);
    for (const Ref<TrainCoach>& coach : coachs) {
        front = FindStand(front - coach->Length, coach->Length, -1);
        for (float end : {front + coach->Length, front}) ends->push_back(rail->GetPos(end));
    }
    return ends;
}

/// The cars stand one behind the other, the front of the train at its place.
void TrainController::MoveTogether() {
    acceleration = -1;
    if (coachs.empty()) {
        trainPos = wantedTrainPos;
        jumpsToPlaces = false;
        return;
    }
    float goal = FindHeadFront(wantedTrainPos);
    trainPos += (goal - trainPos) * Clamp01(Time::Delta() * 16);
    if (std::abs(goal - trainPos) > 8) jumpsToPlaces = true;

    float share = jumpsToPlaces ? 1 : Clamp01(Time::Delta() * 8);
    float front = FindHeadFront(trainPos);
    for (const Ref<TrainCoach>& each : coachs) {
        TrainCoach& coach = *each;
        front = FindStand(front - coach.Length, coach.Length, -1);
        bool isTested = testing == &coach;
        // The one that is tried stands half a car back, where it is held.
        float rear = isTested ? front - coach.Length / 2 : front;
        Transform& transform = *coach.GetTransform();
        Vector3 position = rail->GetPos(rear);
        Quaternion rotation = Quaternion::LookRotation(rail->GetPos(rear + coach.Length) - position);
        transform.SetPose(isTested ? transform.Position() : Mix(transform.Position(), position, share),
                          Slerp(transform.Rotation(), rotation, share));
        coach.FollowTrack(*rail, rear, position, rotation);
        coach.TrainPos = rear;
    }
    jumpsToPlaces = false;
}

void TrainController::LayInRow() {
    float behind = 0;
    for (const Ref<TrainCoach>& coach : coachs) {
        behind += coach->Length;
        coach->GetTransform()->SetLocalPose({0, 0, -behind}, {});
        coach->StandStraight();
    }
}

void TrainController::SetJointSound(bool plays) {
    if (coachs.empty() || (!haveCoachsChanged && plays == playsJointSound)) return;
    playsJointSound = plays;
    haveCoachsChanged = false;
    if (!plays) {
        for (const Ref<TrainCoach>& coach : coachs) coach->AudioSource()->Stop();
        return;
    }
    Ref<AudioClip> clip = MirokAudioManager::Instance()->GetClip("s_joint_low");
    // Each car meets the joints a little later than the one before.
    float start = 0;
    for (const Ref<TrainCoach>& coach : coachs) {
        const Ref<AudioSource>& source = coach->AudioSource();
        source->SetClip(clip);
        source->SetLooping(true);
        source->SetVolume(0.8f);
        source->Play(start);
        start = std::fmod(start + 0.5f, 1.6f);
    }
}

void TrainController::UpdateTailLamp() {
    if (coachs.empty()) return;
    coachs.front()->SetTailLamp(false);
    coachs.front()->SetHeadLight(true);
    coachs.back()->SetTailLamp(true);
    coachs.back()->SetHeadLight(false);
    for (std::size_t i = 1; i + 1 < coachs.size(); i++) {
        coachs[i]->SetTailLamp(false);
        coachs[i]->SetHeadLight(false);
    }
}
