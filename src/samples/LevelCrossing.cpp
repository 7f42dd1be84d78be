#include "engine/audio/AudioSource.h"
#include "engine/base/Tween.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "game/railway/RoadCrossing.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/StateQuorvel.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

/// A sample: the level crossing of the diorama, whose keeper is the player. Shows how a scene is written with
/// states. Each state is a class that says what is seen, what the buttons do and what goes on meanwhile; the
/// controller has what they share.
///
/// Open lets cars pass until the player, or a train, wants it closed. Closing rings, waits for the last car
/// and lowers the barriers. Closed lets trains pass until the player opens again.
class LevelCrossing final : public StateQuorvel<LevelCrossing> {
public:
    static const Type<LevelCrossing> type;

private:
    class Open;
    class Closing;
    class Closed;

    void OnStart() override;
    void OnUpdate() override;
    Task<> Begin();

    /// Bell and lamps, until the state that asks for it is left.
    Task<> Ring();

    // Bound.
    Ref<Text> sign;
    Ref<Button> closeButton;
    Ref<Button> openButton;
    Ref<AudioSource> bell;
    Ref<RoadCrossing> crossing;

    // This run only.
    ObservableValue<bool> isTrackFree{true};
};

const Type<LevelCrossing> LevelCrossing::type{
    "LevelCrossing",
    StateQuorvelBase::type,
    {{"sign", &LevelCrossing::sign, Bind{"%Sign%Label"}},
     {"closeButton", &LevelCrossing::closeButton, Bind{"%Close"}},
     {"openButton", &LevelCrossing::openButton, Bind{"%Open"}},
     {"bell", &LevelCrossing::bell, Bind{""}},
     {"crossing", &LevelCrossing::crossing, Bind{":World%LevelCrossing"}}}};

class LevelCrossing::Open final : public State {
    void OnInitialize() override {
        BindActive(Parent()->closeButton->GetSceneObject());
        RegisterReplaceTransition<Closing>(Parent()->closeButton->OnClick());
        RegisterReplaceTransition<Closing>(Parent()->isTrackFree.Reader().Where(std::logical_not()));
        OnEnterAsync([this] { return LetCarsPass(); });
    }

    Task<> LetCarsPass() {
        TextUtil::SetTextLocalized(Parent()->sign, "text/くるまをとおします");
        Parent()->crossing->ShineLamp(RoadCrossing::noLamp);
        co_await Parent()->crossing->SwingBarriers(80);
        while (true) {
            co_await Parent()->crossing->PassCars();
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
        TextUtil::SetTextLocalized(Parent()->sign, "text/カンカンカンカン…");
        co_await WaitSecScaled(0.5f);
        co_await WaitWhile([this] { return Parent()->crossing->AreCarsPassing(); });
        co_await Parent()->crossing->SwingBarriers(0);
        ReplaceState<Closed>();
    }
};

class LevelCrossing::Closed final : public State {
    void OnInitialize() override {
        BindActive(Parent()->openButton->GetSceneObject())->BindTo(Parent()->isTrackFree);
        RegisterReplaceTransition<Open>(Parent()->openButton->OnClick());
        OnEnterAsync([this] { return Parent()->Ring(); });
        OnEnter().Subscribe(
            this, [this] { TextUtil::SetTextLocalized(Parent()->sign, "text/でんしゃをとおします"); });
    }
};

void LevelCrossing::OnStart() {
    StateQuorvel::OnStart();
    BindProperties(this);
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
    isTrackFree.Set(!crossing->IsTrainNear());
    StateQuorvel::OnUpdate();
}

Task<> LevelCrossing::Ring() {
    for (int lamp = 0;; lamp = 1 - lamp) {
        crossing->ShineLamp(lamp);
        bell->Play();
        co_await WaitSecScaled(0.5f);
    }
}
