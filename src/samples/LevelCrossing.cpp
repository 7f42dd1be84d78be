#include "samples/LevelCrossing.h"

#include <cmath>

#include "core/tasks/AsyncUtilCore.h"
#include "engine/audio/AudioSource.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "layout_view/IRail.h"
#include "layout_view/TrainCoach.h"
#include "layout_view/TrainController.h"
#include "samples/CrossingCar.h"
#include "scene_objects/BindExt.h"
#include "scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

namespace {

/// Metres of track that leave time for the last car and the barriers.
constexpr float noticeDistance = 90;

}  // namespace

const Type<LevelCrossing> LevelCrossing::type{
    "LevelCrossing",
    StateQuorvelBase::type,
    {{"sign", &LevelCrossing::sign, Bind{"%Sign%Label"}},
     {"closeButton", &LevelCrossing::closeButton, Bind{"%Close"}},
     {"openButton", &LevelCrossing::openButton, Bind{"%Open"}},
     {"bell", &LevelCrossing::bell, Bind{""}},
     {"blueCar", &LevelCrossing::blueCar, Bind{":World%Cars%Waiting"}},
     {"whiteCar", &LevelCrossing::whiteCar, Bind{":World%Cars%Visitor"}}}};

class LevelCrossing::Open final : public State {
    void OnInitialize() override {
        BindActive(Parent()->closeButton->GetSceneObject());
        RegisterReplaceTransition<Closing>(Parent()->closeButton->OnClick());
        RegisterReplaceTransition<Closing>(Parent()->isTrackFree.Reader().Where(std::logical_not()));
        OnEnterAsync([this] { return LetCarsPass(); });
    }

    Task<> LetCarsPass() {
        Parent()->sign->SetText("くるまを とおします");
        Parent()->ShineLamp(noLamp);
        co_await Parent()->SwingBarriers(80);
        while (true) {
            co_await Parent()->PassCars();
            co_await WaitSecScaled(1.5f);
        }
    }
};

class LevelCrossing::Closing final : public State {
    void OnInitialize() override {
        OnEnterAsync([this] { return Parent()->Ring(); });
        OnEnterAsync([this] { return Close(); });
    }

    Task<> Close() {
        Parent()->sign->SetText("カン カン カン カン…");
        co_await WaitSecScaled(0.5f);
        co_await Parent()->passingCars;
        co_await Parent()->SwingBarriers(0);
        ReplaceState<Closed>();
    }
};

class LevelCrossing::Closed final : public State {
    void OnInitialize() override {
        BindActive(Parent()->openButton->GetSceneObject())->BindTo(Parent()->isTrackFree);
        RegisterReplaceTransition<Open>(Parent()->openButton->OnClick());
        OnEnterAsync([this] { return Parent()->Ring(); });
        OnEnter().Subscribe(this, [this] { Parent()->sign->SetText("でんしゃを とおします"); });
    }
};

void LevelCrossing::OnStart() {
    StateQuorvel::OnStart();
    BindProperties(this);
    barriers = FindAllListPool(":World%LevelCrossing%Barrier").ToList();
    lamps[0] = FindAllListPool(":World%LevelCrossing%LampA").ToList();
    lamps[1] = FindAllListPool(":World%LevelCrossing%LampB").ToList();
    RegisterState<Open>();
    RegisterState<Closing>();
    RegisterState<Closed>();
    AsyncForget(this, [this] { return Begin(); });
}

Task<> LevelCrossing::Begin() {
    co_await InitializeAsync();
    ReplaceState<Open>();
}

void LevelCrossing::OnUpdate() {
    isTrackFree.Set(!IsTrainNear());
    StateQuorvel::OnUpdate();
}

Task<> LevelCrossing::Ring() {
    for (int lamp = 0;; lamp = 1 - lamp) {
        ShineLamp(lamp);
        bell->Play();
        co_await WaitSecScaled(0.5f);
    }
}

void LevelCrossing::ShineLamp(int which) {
    for (int i : {0, 1})
        for (const Ref<SceneObject>& lamp : lamps[i]) lamp->SetActive(i == which);
}

Tween LevelCrossing::PassCars() {
    passingCars = TweenSequence().Append(blueCar->Pass()).Join(whiteCar->Pass());
    return passingCars;
}

Tween LevelCrossing::SwingBarriers(float degrees) {
    auto swing = [this](float angle) {
        barrierAngle = angle;
        for (const Ref<SceneObject>& barrier : barriers)
            barrier->GetTransform()->SetLocalRotation(Quaternion::AngleAxis(angle, Vector3::Forward()));
    };
    barrierSwing.Kill();
    barrierSwing = Tween::To([this] { return barrierAngle; }, swing, degrees, 1.2f).SetEase(Ease::InOutSine);
    return barrierSwing.EndWith(this);
}

bool LevelCrossing::IsTrainNear() {
    if (!train) train = Scenes::TryFindFirst<TrainController>();
    if (!train || barriers.empty()) return false;
    const IRail& rail = *train->Rail();
    float crossing = rail.SearchMostNearPoint(barriers[0]->GetTransform()->Position());
    return std::ranges::any_of(train->GetTrainCoachs(), [&](const Ref<TrainCoach>& car) {
        float ahead = std::fmod(crossing - car->TrainPos + rail.Length(), rail.Length());
        return ahead < noticeDistance || ahead > rail.Length() - car->Length;
    });
}
