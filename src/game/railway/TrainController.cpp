#include "game/railway/TrainController.h"

#include "engine/base/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "game/master_data/MTrain.h"
#include "game/railway/TrainCoach.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;

const Type<TrainController> TrainController::type{"TrainController", Component::type};

namespace {

/// Below the parent, at a place of its own there.
const Ref<Transform>& PutAnchor(Ref<Transform>& anchor, const Ref<Transform>& parent, Vector3 position = {}) {
    if (!anchor) anchor = SceneObject::Create("CameraAnchor", parent)->GetTransform();
    anchor->SetParent(parent, false);
    Zelk::SetLocalIdentity(anchor);
    anchor->SetLocalPosition(position);
    return anchor;
}

}  // namespace

TrainController::Coachs TrainController::GetTrainCoachsSaving() const {
    Coachs saved = coachs;
    std::erase_if(saved, [&](const Ref<TrainCoach>& coach) { return coach == tail || coach == testing; });
    return saved;
}

int TrainController::GetTrainSerieseId() const {
    return coachs.empty() ? 0 : coachs.front()->TrainRecord().TrainSeriesId;
}

float TrainController::TrainLength() const {
    float length = 0;
    for (const Ref<TrainCoach>& coach : coachs) length += coach->Length;
    return length;
}

const Ref<Transform>& TrainController::GetTrainAtPos() {
    if (coachs.empty()) return PutAnchor(trainAtPos, GetTransform());
    return PutAnchor(trainAtPos, coachs.front()->GetTransform(), {0, 2, 0.9f * coachs.front()->Length});
}

const Ref<Transform>& TrainController::GetTrainFinalAtPos() {
    if (coachs.empty()) return PutAnchor(trainFinalAtPos, GetTransform());
    return PutAnchor(trainFinalAtPos, coachs.back()->GetTransform(), {0, 2, 0});
}

const Ref<Transform>& TrainController::GetTrainMovingAtPos() {
    if (trainMovingAtPos) return trainMovingAtPos;
    PutAnchor(trainMovingAtPos, GetTransform());
    PlaceTrainMovingAtPos();
    return trainMovingAtPos;
}

/// The wandering place goes from a little ahead of the train to its end in steps of one car, and back.
void TrainController::OnLateUpdate() {
    if (!trainMovingAtPos || coachs.size() < 2) return;
    PlaceTrainMovingAtPos();
    trainMovingAtPosIndex += trainMovingAtPosFactor * Time::Delta() * 0.2f;
}

void TrainController::PlaceTrainMovingAtPos() {
    if (coachs.size() < 2) return;
    int count = GetCount();
    if (trainMovingAtPosIndex < 0) {
        trainMovingAtPosIndex = 0;
        trainMovingAtPosFactor = 1;
    }
    int index = int(trainMovingAtPosIndex);
    if (index >= count) {
        index = count;
        trainMovingAtPosIndex = float(count);
        trainMovingAtPosFactor = -1;
    }
    auto above = [](const TrainCoach& coach) { return coach.GetTransform()->Position() + Vector3{0, 2, 0}; };
    const TrainCoach& car = *coachs[std::size_t(std::max(index - 1, 0))];
    Vector3 forward = car.GetTransform()->Forward(), nextForward = forward;
    Vector3 from = above(car), to;
    if (index == 0) {
        to = from;
        from += forward * (1.5f * car.Length);
    } else if (index == count) {
        to = from - forward * car.Length;
    } else {
        const TrainCoach& next = *coachs[std::size_t(index)];
        to = above(next);
        nextForward = next.GetTransform()->Forward();
    }
    float share = trainMovingAtPosIndex - float(index);
    trainMovingAtPos->SetPose(Mix(from, to, share),
                              Quaternion::LookRotation(Mix(forward, nextForward, share)));
}
