// Which cars a train has, and what may stand where.
#include "game/railway/TrainController.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/master_data/MTrain.h"
#include "game/railway/IRail.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainList.h"
#include "zelk/core/lookups/CachedLayerMask.h"

using namespace Engine;

namespace {

const Zelk::CachedLayerName trainLayer{"Train"};

void PutOnLayer(const Ref<TrainCoach>& t) {
    if (trainLayer.Name() >= 0) t->GetSceneObject()->SetLayerRecursively(trainLayer.Name());
}

}  // namespace

bool TrainController::Selectable(const Ref<TrainCoach>& t) const {
    // The last car cannot be selected, so a train of one car has none that can.
    return !coachs.empty() && t != coachs.back() && std::ranges::find(coachs, t) != coachs.end();
}

TrainController::Result TrainController::TestCoach(Ref<TrainCoach> t, Vector3 pos, bool move, int max) {
    unsigned result = Insert(t, pos, move, max);
    // Set after Insert, which clears it through TestRemoveCoach. MoveTogether leaves this car's
    // position alone while it is tried.
    testing = t;
    return Result(result);
}

// Puts the car into the list in every case; the flags only report what speaks against the place.
// The index comes from where the middle of the car meets the track.
unsigned TrainController::Insert(const Ref<TrainCoach>& t, Vector3 pos, bool move, int max) {
    // Takes back an earlier trial of the same car, so repeated calls while it is dragged neither
    // double it nor push the train along.
    TestRemoveCoach(t);
    t->GetTransform()->SetParent(GetTransform());
    float place = rail->SearchMostNearPoint(pos + t->GetTransform()->Forward() * (t->Length / 2));
    float length = rail->Length();
    unsigned flags = GetCount() >= max + 1 ? LimitOver : Successed;

    auto insert = [&](std::size_t index, float forward) {
        coachs.insert(coachs.begin() + std::ptrdiff_t(index), t);
        // The wanted position is the train's front. A 20 m car put at the head moves it 20 m and
        // leaves the others standing; one put in between moves it 10 m, so the cars ahead go
        // forward and those behind go back by half each.
        wantedTrainPos += forward;
        // Makes SetJointSound start the sounds anew for the changed set of cars.
        haveCoachsChanged = true;
    };
    if (coachs.empty()) {
        wantedTrainPos = place;
        insert(0, t->Length);
        return flags | (t->IsHead() ? Successed : CantHead);
    }
    if (t->TrainRecord().TrainSeriesId != GetTrainSerieseId()) flags |= BadSeries;

    // What is dropped onto a car, or within a car's length ahead of the one behind it, comes between the two.
    auto isWithin = [&](float from, float reach) {
        // The track is treated as a loop, and fmod keeps the sign: on 100 m, from 95 to 5 gives
        // -90, which becomes 10 m ahead.
        float ahead = std::fmod(place - from, length);
        return (ahead < 0 ? ahead + length : ahead) <= reach;
    };
    float front = FindHeadFront(wantedTrainPos);
    for (std::size_t i = 0; i < coachs.size(); i++) {
        float reach = coachs[i]->Length;
        float before = front;  // The rear end of the car ahead of this one.
        front = FindStand(front - reach, reach, -1) + reach;
        // With 20 m cars and the head's front at 100, a place of 110 makes a new head, while 90
        // lies on the head car and gives index 1. The two tests for later cars differ where a warp
        // stretch parts them.
        if (i == 0 ? isWithin(front, reach)
                   : isWithin(front, reach) || isWithin(before, coachs[i - 1]->Length)) {
            if (i > 0) {
                insert(i, t->Length / 2);
                return flags | (t->IsMiddle() ? Successed : CantMiddle);
            }
            if (!t->IsHead()) flags |= CantHead;
            // A car that is merely moved may displace the head without this flag.
            if (!move && coachs.front()->IsHead()) flags |= AlreadyHead;
            insert(0, t->Length);
            return flags;
        }
        front -= reach;
    }

    // Elsewhere on the track it is the shorter way round that decides.
    float ahead = std::fmod((place - wantedTrainPos) / length * 360, 360.f);
    if (ahead < 0) ahead += 360;
    if (ahead > 180) {
        insert(coachs.size(), t->Length / 2);
        return flags | CantTail;
    }
    insert(0, t->Length);
    return flags | (t->IsHead() ? Successed : CantHead);
}

void TrainController::TestRemoveCoach(const Ref<TrainCoach>& t) {
    testing = nullptr;
    auto found = std::ranges::find(coachs, t);
    if (found == coachs.end()) return;
    // Mirrors the shift made by Insert, so that trying a car and removing it leaves the train
    // where it was.
    wantedTrainPos -= found == coachs.begin() ? t->Length : t->Length / 2;
    coachs.erase(found);
}

Task<> TrainController::AddCoach(Ref<TrainCoach> t, Vector3 pos, bool move, int max) {
    // Must come before AddTail, which loads a tail only when the list holds exactly one car.
    Insert(t, pos, move, max);
    PutOnLayer(t);
    co_await AddTail();
}

Task<> TrainController::AddCoach(Ref<TrainCoach> t) {
    testing = nullptr;
    PutOnLayer(t);
    // When TestTail holds, the new car goes in before the last one, which so stays at the end.
    coachs.insert(TestTail() ? coachs.end() - 1 : coachs.end(), t);
    haveCoachsChanged = true;
    co_await AddTail();
}

Task<> TrainController::AddTail() {
    // A train without its tail is none, so no cancellation of the caller stops it.
    if (coachs.size() == 1)
        co_await StartTaskEndingWith(CancellationToken(), this, [this] { return LoadTail(); });
}

/// While the tail car is on its way, the train may change: what comes too late is not wanted any more.
Task<> TrainController::LoadTail() {
    // Kept across the wait, as the front of the list may be another car afterwards.
    Ref<TrainCoach> head = coachs.front();
    int autoSetId = head->TrainRecord().AutoSetId;
    Ref<SceneObject> car = autoSetId != 0 ? co_await TrainList::Instance()->Instatiate(autoSetId)
                                          : co_await TrainList::Instance()->InstatiateReversed(head->Id);
    auto isHere = [&](const Ref<TrainCoach>& coach) {
        return coach && std::ranges::find(coachs, coach) != coachs.end();
    };
    // The loaded car is dropped if the controller is gone, its head has left the train, or another
    // load has already brought a tail; otherwise the train could get two.
    if (!Exists() || !isHere(head) || isHere(tail)) {
        Destroy(car);
        co_return;
    }
    tail = car->TryGetComponent<TrainCoach>();
    // The tail answers with the head's record from here on, even when its model came from
    // AutoSetId, and RemoveCoach reports the head's id for it.
    tail->Id = head->Id;
    car->GetTransform()->SetPose(head->GetTransform()->Position(), head->GetTransform()->Rotation());
    car->GetTransform()->SetParent(GetTransform());
    PutOnLayer(tail);
    coachs.push_back(tail);
    haveCoachsChanged = true;
}

std::vector<int> TrainController::RemoveCoach(const Ref<TrainCoach>& t, bool removeTarget) {
    testing = nullptr;
    if (coachs.empty()) return {};
    Ref<TrainCoach> target = t;  // It may be one of the list's own.
    target->AudioSource()->Stop();
    // A car from the middle leaves alone and its object is not destroyed here. Taking either end
    // dissolves the whole train, and the ids of the destroyed cars are returned.
    if (target != coachs.front() && target != coachs.back()) {
        if (std::erase(coachs, target) > 0) wantedTrainPos -= target->Length / 2;
        return {target->Id};
    }
    std::vector<int> ids;
    // The list is emptied first, so no destroyed car stays in it. A target that is kept is missing
    // from the ids too.
    for (const Ref<TrainCoach>& coach : std::exchange(coachs, {})) {
        if (coach == target && !removeTarget) continue;
        ids.push_back(coach->Id);
        Destroy(coach->GetSceneObject());
    }
    return ids;
}

void TrainController::LoadState() {
    // A copy, so the remembered cars remain for another call.
    coachs = rememberedCoachs;
    std::erase(coachs, nullptr);  // Some may be gone by now.
    for (const Ref<TrainCoach>& coach : coachs) coach->GetTransform()->SetParent(GetTransform());
    testing = nullptr;
    haveCoachsChanged = true;
}
